import { expect, it } from 'vitest'
import { fetchAllPages } from './fetchAllPages'

type Answer = Record<string, unknown>
const rows = (first: number, count: number) => Array.from({ length: count }, (_, i) => ({ id: first + i }))
const of =
  (count: unknown, size = 100) =>
  (page: number): Answer => ({
    count,
    results: rows((page - 1) * size, Math.min(size, Number(count) - (page - 1) * size)),
  })

async function run(answer: (page: number) => unknown, isCurrent = () => true) {
  const asked: Answer[] = []
  const fetchPage = async (params: Answer) => (asked.push(params), answer(Number(params.page)))
  const { signal } = new AbortController()
  const outcome = await fetchAllPages({
    fetchPage,
    params: { search: '김', page: 7, page_size: 20 },
    isCurrent,
    signal,
  }).then(
    (all) => all.length,
    (error: Error) => error.message,
  )
  return { outcome, asked }
}

it.each([
  ['no records', of(0), 0, 1],
  ['the most records', of(10_000), 10_000, 100],
  [
    'whole responses, with pages as text',
    (page: number) => ({ data: { ...of(101)(page), page: String(page) } }),
    101,
    2,
  ],
  [
    'one record too many',
    of(10_001),
    '한 번에 10,000건까지 다운로드할 수 있습니다. 검색이나 기간을 좁혀 주세요.',
    1,
  ],
  [
    'a server with small pages',
    of(2_001, 20),
    '조회할 페이지가 너무 많습니다. 검색이나 기간을 좁혀 주세요.',
    100,
  ],
  ['a plain list', () => rows(0, 250), 250, 1],
  [
    'a page of a list that nobody counted',
    () => ({ results: rows(0, 100) }),
    '목록 응답을 확인하지 못했습니다. 다시 시도해 주세요.',
    1,
  ],
  ['a count as text', of('5'), '목록 응답을 확인하지 못했습니다. 다시 시도해 주세요.', 1],
  [
    'another count',
    (page: number) => of(200 + page)(page),
    '다운로드 중 목록이 변경되었습니다. 다시 시도해 주세요.',
    2,
  ],
  [
    'another page',
    (page: number) => ({ ...of(300)(page), page: 1 }),
    '목록 페이지가 변경되었습니다. 다시 시도해 주세요.',
    2,
  ],
  [
    'a record that comes again',
    (page: number) => ({ count: 200, results: rows(page === 1 ? 0 : 99, 100) }),
    '다운로드 중 목록이 변경되었습니다. 다시 시도해 주세요.',
    2,
  ],
  [
    'an empty page too early',
    (page: number) => ({ count: 200, results: page === 1 ? rows(0, 100) : [] }),
    '전체 목록을 확인하지 못했습니다. 다시 시도해 주세요.',
    2,
  ],
])('reads a list with %s', async (_case, answer, expected, requests) => {
  const { outcome, asked } = await run(answer)
  expect([outcome, asked.length]).toEqual([expected, requests])
  expect(asked.at(-1)).toEqual({ search: '김', page: requests, page_size: 100 })
})

it('stops when the list changes while it is loading', async () => {
  let isSame = true
  const { outcome, asked } = await run(
    (page) => ((isSame = page < 2), of(500)(page)),
    () => isSame,
  )
  expect([outcome, asked.length]).toEqual([
    '조회 조건이 변경되어 다운로드를 중단했습니다. 다시 실행해 주세요.',
    2,
  ])
})
