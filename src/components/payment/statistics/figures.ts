import type { PaymentComparison, PaymentStatistics } from '@/api/payments'
import { dottedDate } from '@/utils/dates'
import { countOf, formatCount } from '@/utils/count'
import { formatWon } from '@/utils/won'

export const timesText = (count: unknown) => `${formatCount(count)}건`
export const wonText = (amount: unknown) => formatWon(Math.round(Number(amount) || 0))
const signed = (value: number, text: string) => (value > 0 ? `+${text}` : text)

/** Formats an amount for an axis with little space: "1.5억", "3만", "9,500". */
export function axisAmount(won: number) {
  if (won >= 100_000_000) return `${(won / 100_000_000).toFixed(1)}억`
  if (won >= 10_000) return `${formatCount(Math.round(won / 10_000))}만`
  return formatCount(won)
}

export const formatDateRange = (start?: string, end?: string) => `${dottedDate(start)} ~ ${dottedDate(end)}`
export const periodText = ({ period_start: start, period_end: end }: PaymentStatistics) =>
  start && end ? formatDateRange(start, end) : '최근 12개월'

/** Compares this month with the same days of the last one. */
export function comparePayments(comparison: PaymentComparison | null | undefined) {
  if (!comparison) return undefined
  const previous = Number(comparison.previous_total) || 0
  const difference = (Number(comparison.current_total) || 0) - previous
  const rate = (difference / Math.abs(previous)) * 100
  const days = formatDateRange(comparison.previous_start, comparison.previous_end)
  return {
    difference: signed(difference, wonText(difference)),
    note: `${days} · ${previous ? `${rate >= 0 ? '+' : ''}${rate.toFixed(1)}%` : '전월 0원 · 증감률 없음'}`,
    color: difference < 0 ? 'text-error' : 'text-success',
  }
}

const COLORS = ['#3b82f6', '#10b981', '#f59e0b', '#8b5cf6', '#ec4899', '#64748b']

/** Returns the shares of all payments, the largest first. Each keeps its colour wherever it stands. */
export function sharesOf(labels: string[] = [], values: number[] = []) {
  const counts = labels.map((_, index) => countOf(values[index]))
  const total = counts.reduce((sum, count) => sum + count, 0)
  return labels
    .map((label, index) => ({
      label,
      count: counts[index]!,
      rate: total ? (counts[index]! / total) * 100 : 0,
      color: COLORS[index % COLORS.length]!,
    }))
    .toSorted((one, other) => other.count - one.count)
}
