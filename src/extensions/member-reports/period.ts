import { applyCurrentMemberTitle } from '@/utils/memberTerminology'

/** Returns the first and last day of a calendar month and the title of its reports. `offset` counts the months from `today`. */
export function reportMonthPeriod(today: string, offset = 0) {
  const [year, month] = today.split('-').map(Number) as [number, number]
  const day = (months: number, date: number) => new Date(Date.UTC(year, month - 1 + months, date))
  const first = day(offset, 1)
  return {
    title: applyCurrentMemberTitle(`${first.getUTCMonth() + 1}월 회원 리포트`),
    start: first.toISOString().slice(0, 10),
    end: day(offset + 1, 0)
      .toISOString()
      .slice(0, 10),
  }
}
