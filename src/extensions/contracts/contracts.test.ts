import { expect, it } from 'vitest'
import type { SignatureRecord } from '../shared/signature'
import {
  contractPageQuery,
  contractPdfName,
  contractStatusLabel,
  createRetryKeyKeeper,
  formatContractTime,
  isContractSignatureValid,
  validateContractPdf,
} from './helpers'

it.each([
  ['x.pdf', 0, '내용이 없는 파일입니다. PDF를 다시 선택해 주세요.'],
  ['계약.PDF', 5_242_880, ''],
  ['계약.pdf', 5_242_881, '5MB 이하의 PDF를 선택해 주세요.'],
  ['계약.pdf.hwp', 10, 'PDF 파일만 올릴 수 있습니다.'],
])('explains why %s with %i bytes can’t be uploaded', (name, size, problem) => {
  expect(validateContractPdf({ name, size })).toBe(problem)
})

const signature = (...strokes: [number, number][][]): SignatureRecord => ({
  width: 600,
  height: 200,
  strokes: strokes.map((stroke) => stroke.map(([x, y]) => ({ x, y }))),
})
const line: [number, number][] = [
  [0, 0],
  [10, 0],
]
const dots = (count: number) => Array.from({ length: count }, (): [number, number] => [5, 5])
it.each([
  ['nothing', null, false],
  ['a line of 10', signature(line), true],
  [
    'a shorter one',
    signature([
      [0, 0],
      [9.99, 0],
    ]),
    false,
  ],
  ['dots alone', signature(dots(1), [[300, 100]]), false],
  [
    'two lines that only together are long enough',
    signature(
      [
        [0, 0],
        [5, 0],
      ],
      [
        [9, 9],
        [9, 14],
      ],
    ),
    true,
  ],
  ['a point outside', signature([...line, [600.5, 0]]), false],
  ['100 strokes', signature(...Array(100).fill(line)), true],
  ['one more', signature(...Array(101).fill(line)), false],
  ['5,000 points', signature(line, dots(4998)), true],
  ['one more point', signature(line, dots(4999)), false],
  ['an empty stroke', signature(line, []), false],
])('accepts %s as a signature: %s', (_, drawn, isValid) => {
  expect(isContractSignatureValid(drawn)).toBe(isValid)
})

it('uses the same key for a repeated request, even with a different password', () => {
  const keys = createRetryKeyKeeper()
  const first = keys.forContent({ title: 'A', password: 'one' })
  expect(keys.forContent({ title: 'A', password: 'two' })).toBe(first)
  expect(keys.forContent({ title: 'B' })).not.toBe(first)
  const second = keys.forContent({ title: 'A' })
  keys.reset()
  expect(keys.forContent({ title: 'A' })).not.toBe(second)
})

it('formats statuses, times and the page in the address', () => {
  expect(['waiting', 'archived', undefined].map(contractStatusLabel)).toEqual(['서명 대기', 'archived', '—'])
  expect([null, 'soon', '2026-12-31T15:05:00Z'].map(formatContractTime)).toEqual([
    '—',
    '—',
    '2027. 1. 1. 00:05',
  ])
  expect(['1', '0', 'abc', '2.5', ['3'], '3'].map(contractPageQuery)).toEqual([
    {},
    {},
    {},
    {},
    {},
    { page: '3' },
  ])
  expect(contractPdfName({ title: '강사 계약', status: 'waiting' })).toBe('강사 계약_확인본.pdf')
})
