import { WEEKDAYS } from '@/utils/dates'
import { formatMinutes } from './times'

type Id = number | string
/** In minutes from midnight. */
export type OpenHours = [opening: number, closing: number]
export interface SpaceFacility {
  id: Id
  name: string
  /** Interval in minutes, from the opening time, at which bookings can start and end. */
  step: 15 | 30 | 60
  /** Default length of a booking in minutes. */
  duration: number
  /** Minutes reserved for cleaning after each booking. */
  buffer: number
  description: string
  active: boolean
  revision: number
  /** By weekday, "0" is Monday; `null` if the room is closed. */
  hours: Record<string, OpenHours | null>
  changes?: BookingChange[]
}

export type BookingKind = 'booking' | 'block'
export type BookingState = 'upcoming' | 'ongoing' | 'ended' | 'cancelled'
export type BookerKind = 'custom' | 'member' | 'staff'
/** The room and time of a booking. Times are minutes from midnight; 1440 is the end of the day. */
interface Slot {
  facility_name: string
  date: string
  start: number
  end: number
  all_day: boolean
}
export interface BookingOccurrence extends Slot {
  id: Id
  state: BookingState
}
export interface BookingEntry extends BookingOccurrence {
  facility_id: Id
  /** End of the booking, including the time for cleaning. */
  occupied_end: number
  kind: BookingKind
  cancelled: boolean
  /** The person or purpose of a booking, or the reason why the room is blocked. */
  name: string
  person_kind: BookerKind
  person_id: Id
  note: string
  revision: number
  series: Id | null
  series_revision: number
  /** All dates of the series. Set only if a single entry was loaded. */
  occurrences?: BookingOccurrence[]
  changes?: BookingChange[]
}

export interface BookingSnapshot extends Partial<Slot> {
  name?: string
  note?: string
  occupied_end?: number
}
export interface BookingChange {
  action: string
  actor_name: string
  created_at: string
  before?: BookingSnapshot | null
  after?: BookingSnapshot | null
}
export interface BookingConflict {
  date: string
  reason: string
}
/** Returns the conflicting bookings from a refused request. */
export const conflictsIn = (refusal: Record<string, unknown>): BookingConflict[] =>
  Array.isArray(refusal.conflicts) ? refusal.conflicts : []

export interface BookingCalendarDay {
  /** All rooms of the centre, including those out of use. */
  rooms: SpaceFacility[]
  results: BookingEntry[]
  /** The centre's current time: "YYYY-MM-DDTHH:MM:SS". */
  now: string
}
export interface BookingSaveResult {
  count: number
  results: BookingEntry[]
}
export interface BookingSettings {
  permissions: { view: boolean; transact: boolean }
  is_admin: boolean
  today: string
  now: string
}

export const BOOKING_STATE_LABELS: Record<BookingState, string> = {
  upcoming: '예정',
  ongoing: '이용 중',
  ended: '종료',
  cancelled: '취소',
}
const BOOKING_CHANGE_LABELS: Record<string, string> = {
  create: '등록',
  edit: '변경',
  cancel: '취소',
  rules: '정리시간 변경',
  facility_create: '공간 등록',
  facility_edit: '공간 변경',
}
export const bookingChangeLabel = (action: string) => BOOKING_CHANGE_LABELS[action] ?? '변경'

export const bookingStateText = ({ kind, cancelled, state }: BookingEntry) =>
  kind === 'block' && !cancelled ? '사용 불가' : BOOKING_STATE_LABELS[state]

export const bookingTimeText = ({ all_day, start = 0, end = 0 }: Partial<Slot>) =>
  all_day ? '하루 전체' : `${formatMinutes(start)}–${formatMinutes(end)}`

export const facilityHoursSummary = ({ hours }: Pick<SpaceFacility, 'hours'>) =>
  WEEKDAYS.flatMap((day, at) => {
    const open = hours[at]
    return open ? `${day} ${open.map(formatMinutes).join('–')}` : []
  }).join(' · ')

/** Returns the default hours: Monday to Saturday, 9:00 to 21:00. */
export const defaultFacilityHours = (): SpaceFacility['hours'] =>
  Object.fromEntries(WEEKDAYS.map((_, at) => [at, at < 6 ? [540, 1260] : null]))

/** Question before a form is closed whose request got no response. */
export const ASK_UNKNOWN_RESULT = {
  title: '결과를 확인하지 않고 닫을까요?',
  message: '요청은 이미 처리되었을 수 있습니다. 다시 등록하기 전에 목록·내역을 확인해 주세요.',
  cancelText: '계속 확인',
  confirmText: '닫기',
}
