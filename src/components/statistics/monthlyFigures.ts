import type { MonthlyStatistics } from '@/api/statistics'

const grouped = new Intl.NumberFormat('ko-KR')
/** Converts a figure from the server to a number. Missing ones are NaN, so that they aren't shown as 0. */
const figureOf = (value: unknown) => (value === null || value === '' ? NaN : Number(value))

export function formatStatisticValue(value: unknown) {
  const figure = figureOf(value)
  return Number.isFinite(figure) ? grouped.format(figure) : '—'
}

/** The earliest month: the server also loads the month before, and its calendar begins with year 1. */
const EARLIEST = '0002-01'
/** Whether the month can be requested. Texts such as "2026-03" compare in order of time. */
export const isReportMonth = (month: string, latest: string) =>
  /^\d{4}-(0[1-9]|1[0-2])$/.test(month) && month >= EARLIEST && month <= latest

type Period = MonthlyStatistics['period']
/** Returns "3월 · 오늘까지" for the current month, "3월 · 월 전체" for others. */
export function coverageText({ month, as_of }: Period) {
  const isRunning = as_of?.slice(0, month.length) === month
  return `${Number(month.slice(-2))}월 · ${isRunning ? '오늘까지' : '월 전체'}`
}

/** Compares the payments with those of the previous month, up to the same day. */
export function paymentComparison({ period, summary }: MonthlyStatistics) {
  const [total, previous] = [figureOf(summary.total), figureOf(summary.previous_total)]
  const difference = total - previous
  return {
    period: `전월 ${period.previous_start} ~ ${period.previous_end}`,
    difference: `${difference > 0 ? '+' : ''}${formatStatisticValue(difference)}원`,
    percent: percentText(difference, previous),
  }
}

function percentText(difference: number, previous: number) {
  if (previous === 0) return '전월 0원 · 증감률 없음'
  if (!Number.isFinite(difference)) return '—'
  // Refunds can make the previous total negative: the sign must be that of the difference.
  const percent = (difference / Math.abs(previous)) * 100
  return `${difference >= 0 ? '+' : ''}${percent.toFixed(1)}%`
}
