import type { ReservationDay, ReservationKey, ReservationSlot } from '@/api/lessonReservations'
import { momentOf } from '@/utils/dates'
import { sameKey } from '@/utils/sameKey'

const HOUR = 3_600_000
type Times = Pick<ReservationSlot, 'start_time' | 'end_time'>

export const timesLabel = ({ start_time: start, end_time: end }: Times) => `${start} ~ ${end}`
export const offerLabel = (slot: ReservationSlot) =>
  [timesLabel(slot), slot.instructor_name, `잔여 ${slot.remaining}명`].filter(Boolean).join(' · ')

const startOf = ({ date, start_time: start }: ReservationSlot) => momentOf(`${date}T${start}`)

/** Until when members may change or cancel a booking of that time, made now. */
export const memberDeadline = (slot: ReservationSlot, hours = 0) => startOf(slot) - hours * HOUR

/**
 * The times of a date that can still be booked; a booking is never moved to its own. Staff also book times that have begun, for members
 * who came without a booking.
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
      (can_manage || startOf(slot) > now) &&
      !sameKey(slot.id, own),
  )
