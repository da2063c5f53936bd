import { seoulTime } from '@/utils/dates'
import { applyCurrentMemberTitle } from '@/utils/memberTerminology'

/** The calendar month `offset` months from that of `today`, as the period and title of its reports. */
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

/** Whether something of the period can have happened since its records were gathered: the day they were is only partly in them. */
export const isGatheredEarly = (collectedAt: string, end: string, today: string) => {
  const day = seoulTime(collectedAt).slice(0, 'YYYY-MM-DD'.length)
  return day <= end && day < today
}
