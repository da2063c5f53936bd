/** The days and the twelve months that monthly statistics cover, up to a business date. */
export function coveredMonths(today: string) {
  const [year, month] = today.split('-').map(Number) as [number, number]
  /** Months before this one are negative; day 0 is the last of the month before. */
  const day = (months: number, date = 1) =>
    new Date(Date.UTC(year, month - 1 + months, date)).toISOString().slice(0, 10)
  return {
    months: Array.from({ length: 12 }, (_, index) => day(index - 11).slice(0, 7)),
    period: { month_start: day(0), month_end: day(1, 0), trend_start: day(-11), trend_end: today },
  }
}
