import { finite } from './count'
import { dottedDate } from './dates'

const whole = new Intl.NumberFormat('ko-KR')

/** Returns a rate between 0 and 100. Missing and invalid values from the server count as 0. */
export const rateOf = (value: unknown) => Math.min(100, Math.max(0, finite(value)))

export const formatRate = (value: unknown) => `${rateOf(value).toFixed(1)}%`
export function formatSignedCount(value: unknown) {
  const number = Math.trunc(finite(value))
  const sign = number > 0 ? '+' : number < 0 ? '-' : ''
  return sign + whole.format(Math.abs(number))
}
/** Returns the month "2026-03" as "26.03". */
export function formatMonthLabel(month: unknown) {
  const text = String(month ?? '')
  const [year, number] = text.split('-')
  return number ? `${year!.slice(-2)}.${number}` : text || '-'
}
/** Returns "2026.03.01 ~ 2026.03.31 · " to show before a figure, or '' if the server doesn't name the period. */
export const formatPeriod = (first?: string, last?: string) =>
  first ? `${dottedDate(first)} ~ ${dottedDate(last)} ·\u00a0` : ''
