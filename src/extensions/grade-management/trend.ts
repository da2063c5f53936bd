import { sameValue } from '@/utils/sameValue'
import type { GradeHistoryRow, GradeResult, GradeSubject } from './records'

export const TREND_VALUE_LABELS = { score: '원점수', rate: '득점률 (%)', grade: '등급' } as const
export type TrendValue = keyof typeof TREND_VALUE_LABELS

/** The results of one series of exams, newest first. The newest one is the reference for the others. */
export const resultsOfFamily = (rows: GradeHistoryRow[], family: string) =>
  rows
    .map(({ result }) => result)
    .filter((result) => result.family === family)
    .toSorted((one, other) => (other.date + other.title).localeCompare(one.date + one.title))

/** Returns the series of exams from which the list has at least two results, as options of a select. */
export function trendFamilies(rows: GradeHistoryRow[]) {
  const families = new Set(rows.flatMap(({ result }) => result.family || []))
  return [...families].flatMap((value) => {
    const results = resultsOfFamily(rows, value)
    const { title, date, details } = results.at(-1)!
    return results.length > 1 ? [{ value, label: `${title} · ${details.scope || date}` }] : []
  })
}

export const trendValuesOf = ({ mode }: GradeSubject): TrendValue[] =>
  mode === 'grade' ? ['grade'] : mode === 'both' ? ['score', 'rate', 'grade'] : ['score', 'rate']

/** Returns one point for each result, oldest first. Its value is `null` if the result can't be compared with the newest one. */
export function trendPoints(results: GradeResult[], subject: GradeSubject, value: TrendValue) {
  const [reference] = results
  return results.toReversed().map((result) => ({
    date: result.date,
    value:
      reference && isComparable(result, reference, subject, value) ? valueOf(result, subject, value) : null,
  }))
}

function isComparable(result: GradeResult, reference: GradeResult, subject: GradeSubject, value: TrendValue) {
  const own = result.subjects.find(({ id }) => id === subject.id)
  return (
    !!own &&
    result.state === 'confirmed' &&
    result.answers[subject.id]?.status === 'scored' &&
    result.kind === reference.kind &&
    sameValue(result.details, reference.details) &&
    sameValue(rulesOf(own, value), rulesOf(subject, value))
  )
}
/** Returns the settings of a subject that two results must share to be comparable. Rates don't depend on the full score. */
function rulesOf({ name, max, ...rules }: GradeSubject, value: TrendValue) {
  return value === 'rate' ? rules : { ...rules, max }
}

function valueOf(result: GradeResult, subject: GradeSubject, value: TrendValue) {
  const { score, grade } = result.answers[subject.id]!
  if (value === 'grade') {
    const place = subject.grades.indexOf(grade)
    return place < 0 ? null : place
  }
  const max = Number(result.subjects.find(({ id }) => id === subject.id)!.max)
  const number = value === 'rate' ? (Number(score) / max) * 100 : Number(score)
  return score === null || score === '' || !Number.isFinite(number) ? null : Math.round(number * 100) / 100
}
