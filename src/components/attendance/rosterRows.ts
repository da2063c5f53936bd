import type { AttendanceChange, AttendanceRoster } from '@/api/attendance'
import { weekdayOf } from '@/utils/dates'
import { attendanceStatusLabel } from './attendanceStatus'

/** One line of a roster as it is being filled in. */
export interface RosterRow {
  member_id: string
  member_name: string
  status: string
  reason: string
  /** The start time on this day; empty without one. */
  slot: string
  /** Comes on this weekday; the others can be added. */
  isExpected: boolean
}

export function rosterRows({ records }: AttendanceRoster, date: string): RosterRow[] {
  const day = weekdayOf(date)
  return records.map((record) => ({
    member_id: String(record.member_id ?? ''),
    member_name: record.member_name ?? '',
    status: attendanceStatusLabel(record.status),
    reason: String(record.reason ?? ''),
    slot: record.time_slot_map?.[day] ?? '',
    isExpected: record.attendance_days?.includes(day) ?? false,
  }))
}

const korean = new Intl.Collator('ko')
export const byName = (rows: readonly RosterRow[], descending = false) =>
  rows.toSorted((a, b) => (descending ? -1 : 1) * korean.compare(a.member_name, b.member_name))

export function matching(rows: readonly RosterRow[], search: string) {
  const text = search.trim().toLowerCase()
  return rows.filter((row) => [row.member_name, row.reason].some((part) => part.toLowerCase().includes(text)))
}

/** What has to be sent of a row, and by which a change is told. */
export const entryOf = ({ member_id, status, reason }: RosterRow): AttendanceChange => ({
  member_id,
  status,
  reason: reason.trim(),
})
