import type { MonthlyStatistics } from '../../src/api/statistics'

/** Returns the month of a date, and the twelve months up to it, as statistics show them. */
export function coveredMonths(today: string) {
  const [year, month] = today.split('-').map(Number) as [number, number]
  /** Returns a date, `months` after the current month. Day 0 is the last day of the month before. */
  const day = (months: number, date = 1) =>
    new Date(Date.UTC(year, month - 1 + months, date)).toISOString().slice(0, 10)
  return {
    months: Array.from({ length: 12 }, (_, index) => day(index - 11).slice(0, 7)),
    period: { month_start: day(0), month_end: day(1, 0), trend_start: day(-11), trend_end: today },
  }
}

/**
 * Returns the statistics of a month and of the twelve months up to it. `count` returns the figures of a
 * period.
 */
export function monthlyReport(
  today: string,
  month: string,
  count: (from: string, to: string) => Record<string, number>,
): MonthlyStatistics {
  const isRunning = today.startsWith(month)
  const { months, period } = coveredMonths(`${month}-01`)
  const end = isRunning ? today : period.month_end
  const previousLast = coveredMonths(`${months.at(-2)}-01`).period.month_end
  const sameDay = months.at(-2) + end.slice('YYYY-MM'.length)
  return {
    period: {
      month,
      start: period.month_start,
      end,
      trend_start: period.trend_start,
      as_of: today,
      previous_start: `${months.at(-2)}-01`,
      previous_end: isRunning && sameDay < previousLast ? sameDay : previousLast,
    },
    summary: count(period.month_start, end),
    trend: months.map((label) => ({
      month: label,
      ...count(`${label}-01`, label === month ? end : `${label}-31`),
    })),
  }
}
