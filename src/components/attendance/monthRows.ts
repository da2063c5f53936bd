import { hasHours, type AttendanceCalendarRow } from '@/api/attendance'
import type { AttendanceState } from '@/api/attendanceStates'
import type { TableColumn } from '@/core/tableTypes'
import { todayInSeoul } from '@/utils/dates'
import { clockTime } from './attendanceMonth'
import { attendanceStatusLabel } from './attendanceStatus'

const COUNTS = {
  출석: 'present_count',
  지각: 'late_count',
  조퇴: 'early_leave_count',
  결석: 'absent_count',
} as const satisfies Record<AttendanceState, string>
type Count = (typeof COUNTS)[AttendanceState]
export const COUNTED = Object.entries(COUNTS).map(([status, count]) => [count, status] as const)

type Answered = Required<Omit<AttendanceCalendarRow, 'member_number'>>
/** One member's month as the table shows it. */
export interface MonthRow extends Answered, Record<Count, number> {
  id: string
  member_id: string
  member_number: string
}
/** One member on one date. */
interface MonthCell {
  date: string
  /** Empty if there is no entry. */
  status: string
  time: string
  leaveTime: string
  reservation: string
}

/** A member's month, as the table and the cards draw it. */
export interface MonthRowProps {
  row: MonthRow
  name: string
  dates: readonly string[]
  hasSummary: boolean
  selectable: boolean
  selected: boolean
  canEdit: (row: MonthRow, date: string) => boolean
}

export function monthRow(answer: AttendanceCalendarRow, index = 0): MonthRow {
  const key = String(answer.member_id ?? answer.id ?? `row-${index}`)
  const records = answer.records ?? {}
  const statuses = Object.values(records).map(attendanceStatusLabel)
  const counts = COUNTED.map(([key, status]) => [key, statuses.filter((one) => one === status).length])
  return {
    id: String(answer.id ?? key),
    member_id: key,
    member_name: answer.member_name ?? '',
    member_number: String(answer.member_number ?? ''),
    records,
    attendance_times: answer.attendance_times ?? {},
    leave_times: answer.leave_times ?? {},
    reasons: answer.reasons ?? {},
    reservation_dates: answer.reservation_dates ?? {},
    ...(Object.fromEntries(counts) as Record<Count, number>),
  }
}

export function monthCell(row: MonthRow, date: string): MonthCell {
  const status = attendanceStatusLabel(row.records[date])
  const hourOf = (times: MonthRow['leave_times']) => (hasHours(status) ? clockTime(times[date]) : '')
  return {
    date,
    status: status === '미선택' ? '' : status,
    time: hourOf(row.attendance_times),
    leaveTime: hourOf(row.leave_times),
    reservation: row.reservation_dates[date] ?? '',
  }
}

/** Returns whether a date applies to a member. If the date needs a reservation, it applies only to those who have one or came. */
export const hasDate = (row: MonthRow, date: string, reservationOnly: ReadonlySet<string>) =>
  !reservationOnly.has(date) || Boolean(monthCell(row, date).status || row.reservation_dates[date])

/** Returns the status with its time: "출석 17:02", "결석". Empty without an entry. */
const entryText = ({ status, time }: MonthCell) => status && [status, time].filter(Boolean).join(' ')

/** Returns the lines of a table cell. */
export function tableLines(cell: MonthCell) {
  const entry = entryText(cell)
  const { reservation, leaveTime } = cell
  return lines(entry || (reservation ? '예약' : '-'), !entry && reservation, leaveTime && `하원 ${leaveTime}`)
}
/** Returns the lines of a cell on a card, which has less space. */
export function cardLines(cell: MonthCell) {
  const { status, time, leaveTime, reservation } = cell
  const plain = status || (reservation ? '예약' : '-')
  return lines(
    status && time && entryText(cell),
    leaveTime && `하원 ${leaveTime}`,
    !time && !leaveTime && plain,
  )
}
const lines = (...parts: (string | false)[]) =>
  parts.filter((part) => part !== false && part !== '') as string[]

function exportedCell(row: MonthRow, date: string) {
  const cell = monthCell(row, date)
  const reason = row.reasons[date]
  return [entryText(cell) || '-', cell.leaveTime && `하원 ${cell.leaveTime}`, reason && `(${reason})`]
    .filter(Boolean)
    .join(' / ')
}

export const SORT_COLUMNS: TableColumn<MonthRow>[] = [
  { accessorKey: 'member_name', header: '이름', sortable: true },
  ...COUNTED.map(([accessorKey, header]) => ({ accessorKey, header, sortable: true })),
]
export const exportColumns = (dates: readonly string[]): TableColumn<MonthRow>[] => [
  ...SORT_COLUMNS,
  ...dates.map((date) => ({
    accessorKey: date,
    header: date,
    exportValue: (row: MonthRow) => exportedCell(row, date),
  })),
]

/** Returns the last twelve months. Choosing the oldest adds the year before it, so that people reach every month. */
export function monthChoices(chosen: string) {
  const [year, month] = todayInSeoul().split('-').map(Number) as [number, number]
  const monthsAgo = (count: number) =>
    new Date(Date.UTC(year, month - 1 - count, 1)).toISOString().slice(0, 'YYYY-MM'.length)
  let length = 12
  while (chosen <= monthsAgo(length - 1)) length += 12
  const months = Array.from({ length }, (_, index) => monthsAgo(index))
  return [...new Set([...months, chosen])]
    .toSorted()
    .map((value) => ({ value, label: value.replace('-', '.') }))
}
