/*
 * Holds sample reservation times and their bookings, and works out how many places are left.
 * Bookings are built after the slots, because each takes its cancellation deadline from its slot.
 * Free places aren't stored: shownSlot counts the bookings on every read, so a booking or
 * cancellation shows up without touching the slot.
 */
import type { ReservationBooking, ReservationSlot } from '../../src/api/lessonReservations'
import type { Call } from '../core/server'
import { table } from '../core/store'
import { employees } from './employees'

/**
 * The omitted name, counts and revision come from shownSlot; the ids are declared again below as
 * numbers.
 */
export interface SlotRow extends Omit<
  ReservationSlot,
  'id' | 'instructor_name' | 'booked_count' | 'remaining' | 'revision'
> {
  id: number
  lesson_id: number
  instructor_id: number | null
  revision?: number
}
export interface BookingRow extends Pick<ReservationBooking, 'status' | 'count_state'> {
  id: number
  slot_id: number
  member_id: number
  cancel_until: string | null
  revision?: number
}

/**
 * In milliseconds, to match Date.parse. Slot times are read as UTC+9: a 07:00 start with 3 hours'
 * notice gives 04:00 there, which is 19:00 UTC on the day before.
 */
const HOUR = 3_600_000
/** Returns the time until which members may change a booking. */
export const deadlineOf = ({ date, start_time }: Pick<SlotRow, 'date' | 'start_time'>, hours: number) =>
  new Date(Date.parse(`${date}T${start_time}:00+09:00`) - hours * HOUR).toISOString()

/**
 * Times for reservations. Yesterday's are over; later ones include a full one, a cancelled one and some without an instructor.
 */
export const slots = table<SlotRow>('reservation slots', (make) => {
  // Takes the start as a whole hour and ends 50 minutes later. Unless overridden, a slot has one
  // place and instructor 1.
  const time = (id: number, day: number, start: number, more: Partial<SlotRow> = {}): SlotRow => ({
    id,
    lesson_id: 12,
    date: make.day(day),
    start_time: `${String(start).padStart(2, '0')}:00`,
    end_time: `${String(start).padStart(2, '0')}:50`,
    instructor_id: 1,
    capacity: 1,
    state: 'open',
    revision: 1,
    ...more,
  })
  // Ids are written out because the bookings below refer to them.
  return [
    time(1, -1, 16, { capacity: 3 }),
    time(2, 0, 7, { capacity: 2 }),
    time(3, 0, 20, { capacity: 4, instructor_id: 6 }),
    time(4, 0, 23, { instructor_id: null, capacity: 2 }),
    time(5, 1, 15),
    time(6, 1, 16, { capacity: 6, instructor_id: 6 }),
    time(7, 1, 17, { state: 'cancelled' }),
    time(8, 1, 19, { instructor_id: null }),
    time(9, 2, 15),
    time(10, 2, 16, { capacity: 2 }),
    time(11, 7, 10, { capacity: 10 }),
    time(12, -1, 9, { lesson_id: 13, capacity: 8 }),
    time(13, 0, 9, { lesson_id: 13, capacity: 8 }),
    time(14, 1, 9, { lesson_id: 13, capacity: 8 }),
  ]
})

export const bookings = table<BookingRow>('reservation bookings', (make) => {
  const times = make.rows(slots)
  // Odd member ids hold a count and even ones don't, unless the row says otherwise. The default
  // deadline is three hours before the start.
  const booking = (slot_id: number, member_id: number, more: Partial<BookingRow> = {}) => ({
    slot_id,
    member_id,
    status: 'booked' as const,
    count_state: member_id % 2 ? ('held' as const) : ('none' as const),
    cancel_until: deadlineOf(times.get(slot_id), 3),
    revision: 1,
    ...more,
  })
  // Has to come before the list, since each booking looks up its slot.
  if (!times.rows.length) return []
  return [
    booking(1, 15, { status: 'attended', count_state: 'consumed' }),
    booking(1, 12, { status: 'missed' }),
    booking(1, 9, { status: 'missed', count_state: 'released' }),
    booking(2, 22),
    booking(3, 15),
    booking(3, 25),
    booking(5, 15),
    // Bookings whose deadline for a cancellation has passed.
    booking(6, 12, { cancel_until: `${make.day(-1)}T07:00:00Z` }),
    booking(6, 25, { cancel_until: `${make.day(-1)}T07:00:00Z` }),
    booking(6, 5),
    booking(7, 37, { status: 'cancelled', count_state: 'released' }),
    booking(8, 19, { status: 'cancelled', count_state: 'released', cancel_until: null }),
    booking(12, 15, { status: 'attended', count_state: 'none' }),
    booking(14, 12),
    booking(14, 30),
  ].map((row, index) => ({ ...row, id: index + 1 }))
})

/**
 * Missed and attended bookings still use a place; cancelling is what frees it.
 */
const isTaken = ({ status }: BookingRow) => status !== 'cancelled'
export const bookedFor = (call: Call, slot: SlotRow) =>
  call.rows(bookings).rows.filter((row) => row.slot_id === slot.id && isTaken(row))

/** Returns a time as the client reads it, with its free places and the instructor's current name. */
export const shownSlot =
  (call: Call) =>
  ({ lesson_id: _lesson, instructor_id, revision = 1, ...row }: SlotRow): ReservationSlot => {
    // Slot 6 has 6 places and 3 bookings, so 3 remain. Slot 8 has one cancelled booking and keeps
    // its single place free.
    const booked_count = bookedFor(call, call.rows(slots).get(row.id)).length
    const instructor = call.rows(employees).rows.find(({ id }) => id === instructor_id)
    return {
      ...row,
      revision,
      instructor_name: instructor?.name ?? '',
      booked_count,
      remaining: row.capacity - booked_count,
    }
  }
