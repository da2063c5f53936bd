import { sendEvent } from '@/core/events'
import type { LessonKey } from './lessons'
import type { MemberKey } from './members'
import { request } from './request'

export type ReservationKey = number | string
type Revision = number | string
type Person<Key> = { id: Key; name: string }

/** One lesson's day: its bookable times, and the bookings that the account may see. */
export interface ReservationDay {
  lesson: { title: string }
  /** Whether new bookings, changes of time and new times are accepted. */
  enabled: boolean
  can_manage: boolean
  can_attend: boolean
  /** Hours before the start until which members may change or cancel. */
  cancel_hours?: number
  /** Members for whom the account may book. */
  members: Person<MemberKey>[]
  /** Employees who can be assigned to a new time. */
  instructors: Person<number | string>[]
  slots: ReservationSlot[]
  bookings: ReservationBooking[]
}

interface TimeOfDay {
  /** "YYYY-MM-DD" */
  date: string
  /** "HH:mm", also for `end_time`. */
  start_time: string
  end_time: string
  instructor_name?: string
}

export interface ReservationSlot extends TimeOfDay {
  id: ReservationKey
  capacity: number
  booked_count: number
  remaining: number
  /** "cancelled". With any other value the time is open. */
  state: string
  revision: Revision
}

export interface ReservationBooking extends TimeOfDay {
  id: ReservationKey
  slot_id: ReservationKey
  member_id: MemberKey
  member_name: string
  status: BookingStatus
  count_state: CountPass
  /** Time until which members may change or cancel the booking. Fixed when it is made. */
  cancel_until?: string | null
  /** Whether the member or guardian may still change or cancel the booking. */
  can_cancel: boolean
  revision: Revision
}

type BookingStatus = 'booked' | 'attended' | 'missed' | 'cancelled'
/** State of the visit that a booking uses up, if the member has paid for a number of visits. */
type CountPass = 'held' | 'consumed' | 'released' | 'none'

export const bookingStatusLabels: Record<string, string> = {
  booked: '예약',
  attended: '출석',
  missed: '미출석',
  cancelled: '취소',
} satisfies Record<BookingStatus, string>
export const countPassLabels: Record<string, string> = {
  held: '횟수 1회 확보',
  consumed: '횟수 1회 사용',
  released: '확보한 횟수 반환',
  none: '',
} satisfies Record<CountPass, string>

/** The server carries out a repeated operation only once. It recognises it only if the fields are in the same order. */
interface Operation {
  operation_id: string
}
interface NewBooking extends Operation {
  member_id: MemberKey
  slot_id: ReservationKey
}
interface BookingMove extends Operation {
  action: 'reschedule'
  revision: Revision
  slot_id: ReservationKey
  /** Reason for a change after the member's deadline; otherwise empty. */
  reason: string
}
interface Cancellation extends Operation {
  action: 'cancel'
  revision: Revision
  /** Reason given by an employee; empty if the member cancels. */
  reason: string
}
interface NewSlot extends Operation {
  date: string
  start_time: string
  end_time: string
  /** Empty: no instructor. */
  instructor_id: number | string
  capacity: number
}

const path = (lesson: LessonKey, rest = '') => `/lesson/${encodeURIComponent(lesson)}/reservations/${rest}`
const record = (id: ReservationKey) => `${encodeURIComponent(id)}/`

export const lessonReservationsApi = {
  settings: (center: string, lesson: LessonKey, signal?: AbortSignal) =>
    request.get<unknown>(center, path(lesson, 'settings/'), { signal }),
  saveSettings: (center: string, lesson: LessonKey, body: object) =>
    announced(center, request.patch<unknown>(center, path(lesson, 'settings/'), body)),
  /** Returns the day with its times sorted by start. */
  async list(center: string, lesson: LessonKey, date: string, signal?: AbortSignal) {
    const day = await request.get<ReservationDay>(center, path(lesson), { params: { date }, signal })
    return { ...day, slots: day.slots.toSorted((a, b) => a.start_time.localeCompare(b.start_time)) }
  },
  /** Returns a family's bookings on these days, sorted by time. The server returns one day per request. */
  async booked(center: string, lesson: LessonKey, days: string[], signal?: AbortSignal) {
    const answers = await Promise.all(
      days.map((day) => lessonReservationsApi.list(center, lesson, day, signal)),
    )
    return answers.flatMap(({ lesson: { title }, bookings }) =>
      bookings
        .filter(({ status }) => status === 'booked')
        .sort((a, b) => a.start_time.localeCompare(b.start_time))
        .map((booking) => ({ ...booking, title })),
    )
  },
  book: (center: string, lesson: LessonKey, body: NewBooking) =>
    announced(center, request.post<unknown>(center, path(lesson), body)),
  change: (center: string, lesson: LessonKey, booking: ReservationKey, body: BookingMove | Cancellation) =>
    announced(center, request.patch<unknown>(center, path(lesson, record(booking)), body)),
  createSlot: (center: string, lesson: LessonKey, body: NewSlot) =>
    announced(center, request.post<unknown>(center, path(lesson, 'slots/'), body)),
  cancelSlot: (center: string, lesson: LessonKey, slot: ReservationKey, body: Cancellation) =>
    announced(center, request.patch<unknown>(center, path(lesson, `slots/${record(slot)}`), body)),
}

/** Updates the members' menu after a successful write, because it depends on their reservations. */
async function announced<Answer>(center: string, write: Promise<Answer>) {
  const answer = await write
  sendEvent('member-navigation-changed', { code: center })
  return answer
}
