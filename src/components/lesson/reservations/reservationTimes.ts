import type { ReservationDay, ReservationKey, ReservationSlot } from '@/api/lessonReservations'
import { timestampOf } from '@/utils/dates'
import { sameKey } from '@/utils/sameKey'

const HOUR = 3_600_000
type Times = Pick<ReservationSlot, 'start_time' | 'end_time'>

export const timesLabel = ({ start_time: start, end_time: end }: Times) => `${start} ~ ${end}`
export const offerLabel = (slot: ReservationSlot) =>
  [timesLabel(slot), slot.instructor_name, `잔여 ${slot.remaining}명`].filter(Boolean).join(' · ')

const startOf = ({ date, start_time: start }: ReservationSlot) => timestampOf(`${date}T${start}`)

/** Returns the time until which members can change or cancel a booking. */
export const memberDeadline = (slot: ReservationSlot, hours = 0) => startOf(slot) - hours * HOUR

/**
 * Returns the times of a date that can still be booked. `own`: the time of the booking that is moved. Staff can also make new
 * bookings for times that have begun, for members who came without one.
 */
export const offeredTimes = (
  { slots, can_manage }: Pick<ReservationDay, 'slots' | 'can_manage'>,
  date: string | null,
  now: number,
  own?: ReservationKey,
) =>
  slots.filter(
    (slot) =>
      slot.date === date &&
      slot.state !== 'cancelled' &&
      slot.remaining > 0 &&
      ((can_manage && own === undefined) || startOf(slot) > now) &&
      !sameKey(slot.id, own),
  )
