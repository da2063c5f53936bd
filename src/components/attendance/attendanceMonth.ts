import { hasHours, type AttendanceRecord } from '@/api/attendance'
import { importOnPress } from '@/core/navigation/openAnew'
import { dottedDate, seoulMinute } from '@/utils/dates'

export interface Month {
  year: number
  /** 1 to 12 */
  month: number
}

export const monthsLater = ({ year, month }: Month, months: number): Month => {
  const first = new Date(year, month - 1 + months, 1)
  return { year: first.getFullYear(), month: first.getMonth() + 1 }
}

const twoDigits = (value: number) => String(value).padStart(2, '0')
const dottedMonth = ({ year, month }: Month) => `${year}.${twoDigits(month)}`

/**
 * Returns the weeks of a month, starting on Sunday, with each day's record. If a day has two, the later one is used. The first
 * week starts with a gap for each day before the 1st.
 */
export function weeksOf({ year, month }: Month, records: readonly AttendanceRecord[]) {
  const byDay = new Map(records.map((record) => [dottedDate(record.date), record]))
  const gaps = new Date(year, month - 1, 1).getDay()
  const days = new Date(year, month, 0).getDate()
  const cells = Array.from({ length: gaps + days }, (_, index) => {
    const day = index + 1 - gaps
    return day > 0
      ? { day, record: byDay.get(`${dottedMonth({ year, month })}.${twoDigits(day)}`) }
      : undefined
  })
  return Array.from({ length: Math.ceil(cells.length / 7) }, (_, week) => cells.slice(week * 7, week * 7 + 7))
}

/** Returns the Korean time as "HH:mm", or an empty string for an invalid value. */
export const clockTime = (value: string | null | undefined) => seoulMinute(value).slice('YYYY-MM-DDT'.length)

/** Returns the records of one month as an xlsx file with its name. */
export async function monthWorkbook(month: Month, records: readonly AttendanceRecord[], showReason: boolean) {
  const { writeOnPage } = await importOnPress(() => import('@/utils/workbook/write'))
  const rows = records
    .filter(({ date }) => dottedDate(date).startsWith(`${dottedMonth(month)}.`))
    .map(({ date, status, time, leave_time, reason }) => [
      new Date(dottedDate(date).replaceAll('.', '-')),
      status,
      hasHours(status) ? clockTime(time) : '',
      hasHours(status) ? clockTime(leave_time) : '',
      showReason ? reason : '',
    ])
  const file = await writeOnPage({
    name: '출결기록',
    rows: [['날짜', '상태', '출석시각', '하원시각', '사유'], ...rows],
    widths: [12, 8, 10, 10, 40],
  })
  return { file, name: `출결_${month.year}-${twoDigits(month.month)}.xlsx` }
}
