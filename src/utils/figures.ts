import { finite } from './count'
import { dottedDate } from './dates'

const whole = new Intl.NumberFormat('ko-KR')

/** Counts and rates of statistics: whatever the server leaves out or garbles reads as nothing, never as "NaN". */
export const rateOf = (value: unknown) => Math.min(100, Math.max(0, finite(value)))

export const formatRate = (value: unknown) => `${rateOf(value).toFixed(1)}%`
export function formatSignedCount(value: unknown) {
  const number = Math.trunc(finite(value))
  const sign = number > 0 ? '+' : number < 0 ? '-' : ''
  return sign + whole.format(Math.abs(number))
}
/** "2026-03" as "26.03". */
export function formatMonthLabel(month: unknown) {
  const text = String(month ?? '')
  const [year, number] = text.split('-')
  return number ? `${year!.slice(-2)}.${number}` : text || '-'
}
/** "2026.03.01 ~ 2026.03.31 · ", before what was counted in those days; empty when the server does not name them. */
export const formatPeriod = (first?: string, last?: string) =>
  first ? `${dottedDate(first)} ~ ${dottedDate(last)} ·\u00a0` : ''
