import { expect, it } from 'vitest'
import { createGradeScore, createGradeSubject } from './grades'
import type { GradeHistoryRow, GradeResult, GradeScore, GradeSubject } from './records'
import { resultsOfFamily, trendFamilies, trendPoints, type TrendValue } from './trend'

const SUBJECT: GradeSubject = { ...createGradeSubject(), id: '1', name: '영어', mode: 'both', max: '50' }
const result = (
  day: number,
  score: Partial<GradeScore>,
  more: Partial<GradeResult> = {},
  subject: Partial<GradeSubject> = {},
) => ({
  title: `${day}회`,
  date: `2026-12-0${day}`,
  kind: 'academy' as const,
  name: '정하린',
  member_number: '1',
  details: { scope: '중급' },
  subjects: [{ ...SUBJECT, ...subject }],
  answers: { '1': { ...createGradeScore(), status: 'scored' as const, ...score } },
  comment: '',
  state: 'confirmed' as const,
  family: 'a',
  ...more,
})
const row = (one: GradeResult): GradeHistoryRow => ({
  id: one.date,
  revision: 1,
  result: one,
  comparison: [],
})

const ROWS = [
  result(9, { score: '45', grade: 'A' }),
  result(8, { score: '0', grade: 'C' }, {}, { name: 'English' }),
  result(7, { score: '80', grade: 'B' }, {}, { max: '100' }),
  result(6, { score: '30' }, { state: 'draft' }),
  result(5, { status: 'absent', score: null }),
  result(4, { score: '40', grade: 'A' }, { details: { scope: '초급' } }),
  result(3, { score: '', grade: 'E' }),
].map(row)

it.each<[TrendValue, (number | null)[]]>([
  ['score', [null, null, null, null, null, 0, 45]],
  ['rate', [null, null, null, null, 80, 0, 90]],
  ['grade', [null, null, null, null, null, 2, 0]],
])('compares results by %s only if their basis matches, oldest first', (value, expected) => {
  const points = trendPoints(resultsOfFamily(ROWS, 'a'), SUBJECT, value)
  expect(points.map((point) => point.value)).toEqual(expected)
  expect(points.at(-1)!.date).toBe('2026-12-09')
  // The order of the list doesn't matter.
  expect(trendPoints(resultsOfFamily(ROWS.toReversed(), 'a'), SUBJECT, value)).toEqual(points)
})

it('offers series with several exams', () => {
  const single = row(result(2, {}, { family: 'b' }))
  const without = [row(result(1, {}, { family: undefined })), row(result(2, {}, { family: undefined }))]
  expect(trendFamilies([single, ...ROWS, ...without])).toEqual([{ value: 'a', label: '3회 · 중급' }])
})
