import { request, type RequestOptions } from '@/api/request'
import type { PersonSearchPage } from '@/utils/personSearch'
import type {
  BookerKind,
  BookingCalendarDay,
  BookingEntry,
  BookingKind,
  BookingSaveResult,
  BookingSettings,
  SpaceFacility,
} from './records'

const PREFIX = '/space-booking/'
type Id = number | string
const pathOf = (collection: 'bookings' | 'facilities', id?: Id) =>
  `${PREFIX}${collection}/${id === undefined ? '' : `${encodeURIComponent(id)}/`}`

/** `following`: this entry and the later ones of its series. */
export type BookingScope = 'one' | 'following'
interface SeenBooking {
  revision: number
  series_revision: number
  scope: BookingScope
}
interface BookingValues {
  facility_id: Id
  date: string
  start: number
  end: number
  kind: BookingKind
  all_day: boolean
  person_kind: BookerKind
  person_id: Id
  name: string
  note: string
  /** Weekdays on which the booking repeats; Monday is 0. */
  repeat_days: number[]
  repeat_until: string | null
  exclude_dates: string[]
}
export type BookingBody = BookingValues | (BookingValues & SeenBooking) | ({ action: 'cancel' } & SeenBooking)
export type FacilityBody = Omit<SpaceFacility, 'id' | 'changes'>

const save = <Answer>(code: string, path: string, body: object, isChange: boolean) =>
  request[isChange ? 'patch' : 'post']<Answer>(code, path, body)

/** The forms add a `request_id` to the body when they save, by which the server recognises a repeated request. */
export const spaceBookingApi = {
  settings: (code: string, signal?: AbortSignal) =>
    request.get<BookingSettings>(code, `${PREFIX}settings/`, { signal }),
  calendar: (code: string, params: { date: string; facility?: Id }, options?: RequestOptions) =>
    request.get<BookingCalendarDay>(code, `${PREFIX}calendar/`, { params, ...options }),
  bookings: (code: string, params: object, signal?: AbortSignal) =>
    request.get<{ results: BookingEntry[]; count: number; page: number }>(code, pathOf('bookings'), {
      params,
      signal,
    }),
  booking: (code: string, id: Id) => request.get<BookingEntry>(code, pathOf('bookings', id)),
  /** Creates a booking if `id` is undefined. */
  saveBooking: (code: string, id: Id | undefined, body: BookingBody) =>
    save<BookingSaveResult>(code, pathOf('bookings', id), body, id !== undefined),
  people: (code: string, params: object, signal?: AbortSignal) =>
    request.get<PersonSearchPage>(code, `${PREFIX}people/`, { params, signal }),
  facility: (code: string, id: Id, signal?: AbortSignal) =>
    request.get<SpaceFacility>(code, pathOf('facilities', id), { signal }),
  saveFacility: (code: string, id: Id | undefined, body: FacilityBody) =>
    save<SpaceFacility>(code, pathOf('facilities', id), body, id !== undefined),
}
