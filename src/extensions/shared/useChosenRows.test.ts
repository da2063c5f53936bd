import { effectScope, reactive } from 'vue'
import { expect, it, vi } from 'vitest'
import { asksForSmallerRange } from '@/core/permanentProblem'
import { useChosenRows } from './useChosenRows'

const row = (id: number, revision = 1) => ({ id, revision })
const rowsFrom = (first: number, length: number) => Array.from({ length }, (_, at) => row(first + at))

/** A list of `count` records. Requested pages arrive only when the test calls `answer`. */
function list(count: number) {
  const filters = reactive({ search: '' })
  const answers: (() => void)[] = []
  const fetchPage = vi.fn(
    ({ page }: Record<string, any>) =>
      new Promise<unknown>((done) => {
        const first = (page - 1) * 100
        answers.push(() => done({ results: rowsFrom(first + 1, Math.min(100, count - first)), count }))
      }),
  )
  const choice = effectScope().run(() =>
    useChosenRows({ fetchPage, scope: () => filters.search, all: () => ({ search: filters.search }) }),
  )!
  const answer = async (times = 1) => {
    for (let asked = 0; asked < times; asked++) {
      await vi.waitFor(() => expect(answers).not.toHaveLength(0))
      answers.shift()!()
    }
  }
  return { filters, choice, answer }
}

it('keeps a record as it was when it was selected', () => {
  const { choice } = list(0)
  const ticked = row(7)
  choice.toggle(ticked)
  ticked.revision = 2
  expect(choice.rows.value).toEqual([row(7)])
  expect(choice.isChosen(row(7, 2))).toBe(true)
})

it('selects all results of every page, or keeps the selection if there are too many', async () => {
  const most = list(500)
  const all = most.choice.chooseAll()
  await most.answer(5)
  await all
  expect(most.choice.rows.value).toHaveLength(500)

  const more = list(501)
  more.choice.toggle(row(7))
  const refused = more.choice.chooseAll()
  await more.answer()
  await refused
  expect(more.choice.rows.value).toEqual([row(7)])
  expect(more.choice.error.value).toBe('한 번에 500명까지 처리할 수 있습니다. 검색 조건을 좁혀 주세요.')
  // The error offers no retry, because the same request would fail again.
  expect(asksForSmallerRange(more.choice.error.value)).toBe(true)
})

it('leaves out a record that was unselected while all results were loading', async () => {
  const { choice, answer } = list(3)
  choice.toggle(row(2))
  const all = choice.chooseAll()
  choice.toggle(row(2))
  choice.toggle(row(3, 2))
  await answer()
  await all
  expect(choice.rows.value).toEqual([row(1), row(3, 2)])
})

it('selects nothing if the search changed while all results were loading', async () => {
  const { filters, choice, answer } = list(150)
  choice.toggle(row(7))
  const all = choice.chooseAll()
  await answer()
  filters.search = '정'
  await answer()
  await all
  expect(choice.rows.value).toEqual([])
  expect(choice.error.value).toBe('검색 조건이 변경되었습니다. 다시 선택해 주세요.')
})
