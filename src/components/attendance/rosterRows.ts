import { hasHours, type AttendanceRoster, type AttendanceRosterRow } from '@/api/attendance'
import { isOffDate, withoutRemovedTimes } from '@/api/lessonWeek'
import type { Lesson } from '@/api/lessons'
import { formatCount } from '@/utils/count'
import { seoulMinute, todayInSeoul, weekdayOf } from '@/utils/dates'
import { groupByReason } from '@/utils/rowsByReason'
import { attendanceStatusLabel } from './attendanceStatus'

/** A row of the roster form. */
export interface RosterRow {
  /** Unique ID of the row, also for rows without a member ID. */
  id: string
  member_id: string
  member_name: string
  status: string
  reason: string
  /** Time of departure; null if the member hasn't left. */
  leave_time: string | null
  /** Start time on this day; empty if there is none. */
  slot: string
  /** The server hides the note from this user. It is sent only if it was edited. */
  hidesNote: boolean
  /** The member attends on this weekday or has a record for this day. Others can be added. */
  isExpected: boolean
  /** What the server holds. `status` and `reason` may have been edited since. */
  stored: Entry
  /** What the last save sent if it got no response. Its edits are sent again, as the server may not have them. */
  unanswered?: { entry: Entry; edits: Set<keyof Entry> }
  /** The status before "전체 출석". Pressing it again restores it. */
  beforeAll?: string
  /** Marked by "전체 출석", with members of the same start time or also of others. Unset once the user decides about this one. */
  markedWith?: 'sameTime' | 'otherTimes'
}
/** The part of a row that is saved. */
export type Entry = Pick<RosterRow, 'member_id' | 'status' | 'reason'>

export const memberKeyOf = ({ member_id, member, id }: AttendanceRosterRow) =>
  String(member_id ?? member?.id ?? id ?? '').trim()

/**
 * Returns the rows of a day. Past days keep their members after the lesson has moved, as attendance may still have to be
 * recorded.
 */
export function rosterRows({ records }: AttendanceRoster, date: string, lesson?: Lesson): RosterRow[] {
  const day = weekdayOf(date)
  // Reserved days and times aren't part of the lesson's schedule.
  const isReserved = lesson?.reservation_enabled || lesson?.has_reservation_history
  const present = date >= todayInSeoul() && !isReserved ? lesson : undefined
  const isOff = !!present && isOffDate(present, date)
  return records.map((record, index) => {
    const { attendance_days: days, time_slot_map: hours } = present
      ? withoutRemovedTimes(record, present)
      : record
    const key = memberKeyOf(record)
    const status = attendanceStatusLabel(record.status)
    const reason = String(record.reason ?? '')
    return {
      id: key || `attendance-row-${index}`,
      member_id: key,
      member_name: record.member_name ?? record.member?.name ?? record.name ?? '',
      status,
      reason,
      stored: entryOf({ member_id: key, status, reason }),
      hidesNote: record.reason === undefined ? status !== '미선택' : reason.includes('*'),
      leave_time: hasHours(status) ? normalizeLeaveTime(record.leave_time) : null,
      slot: hours?.[day] ?? '',
      isExpected: (!isOff && days?.includes(day)) || status !== '미선택',
    }
  })
}

const NO_TIME = ['', '-', '—', 'null', 'none', '00:00', '00:00:00']
const NO_MOMENT = /^0000-00-00([t ]00:00:00z?)?$/
/** Returns a departure time, or null for the values by which servers mean that there is none. */
export function normalizeLeaveTime(value: unknown): string | null {
  const text = String(value ?? '').trim()
  const plain = text.toLowerCase()
  return NO_TIME.includes(plain) || NO_MOMENT.test(plain) ? null : text
}

const korean = new Intl.Collator('ko')
export const byName = (rows: readonly RosterRow[], descending = false) =>
  rows.toSorted((a, b) => (descending ? -1 : 1) * korean.compare(a.member_name, b.member_name))

/** Returns the rows whose name or other text contains the search text. */
export function matching(rows: readonly RosterRow[], search: string, other: 'reason' | 'status' = 'reason') {
  const text = search.trim().toLowerCase()
  return rows.filter((row) => [row.member_name, row[other]].some((part) => part.toLowerCase().includes(text)))
}

/** Returns the start times of these rows, earliest first. */
export const timesOf = (rows: readonly RosterRow[]) =>
  [...new Set(rows.flatMap(({ slot }) => slot || []))].toSorted()

/** Returns whether a row's lesson today begins more than `minutes` from now. */
export const beginsAfter = ({ slot }: RosterRow, date: string, minutes: number) =>
  !!slot &&
  date === todayInSeoul() &&
  `${date}T${slot}` > seoulMinute(new Date(Date.now() + minutes * 60_000))

/** Counts the members by start time: "18:00 14명, 19:00 2명". */
export const groupText = (rows: readonly RosterRow[]) =>
  groupByReason(rows, ({ slot }) => slot)
    .map(({ why, rows: group }) => `${why} ${formatCount(group.length)}명`)
    .toSorted()
    .join(', ')

export const entryOf = ({ member_id, status, reason }: Entry): Entry => ({
  member_id,
  status,
  reason: reason.trim(),
})
