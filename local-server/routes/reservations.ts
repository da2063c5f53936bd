import { isAbsent, isAttending } from '../../src/api/attendanceStates'
import type { ReservationBooking, ReservationDay } from '../../src/api/lessonReservations'
import type { MemberKey } from '../../src/api/members'
import { fail } from '../core/errors'
import type { Call, Subsystem } from '../core/server'
import { attendance } from '../tables/attendance'
import { canAccess, seesAsMember } from '../tables/centers'
import { currentStaff } from '../tables/employees'
import { lessons } from '../tables/lessons'
import { members, membersOf } from '../tables/members'
import { lastPass } from '../tables/payments'
import {
  bookedFor,
  bookings,
  deadlineOf,
  shownSlot,
  slots,
  type BookingRow,
  type SlotRow,
} from '../tables/reservations'

const routes: Subsystem = (on) => {
  on('GET /lesson/{id}/reservations/', (call): ReservationDay => {
    const lesson = call.rows(lessons).get(call.id)
    const { enabled, cancel_hours } = lesson.operations.reservation
    const isMember = seesAsMember(call)
    const known = membersOf(call, lesson.id).filter(
      ({ linked_users }) => !isMember || linked_users?.some(({ id }) => id === call.user),
    )
    const day = call
      .rows(slots)
      .rows.filter((row) => row.lesson_id === lesson.id && row.date === call.query.get('date'))
    return {
      lesson: { title: lesson.title },
      enabled,
      can_manage: !isMember && canAccess(call, 'lessons', 'manage'),
      can_attend: !isMember && canAccess(call, 'attendance', 'manage'),
      cancel_hours: cancel_hours ?? undefined,
      members: known.filter(({ status }) => status === '이용중').map(({ id, name }) => ({ id, name })),
      instructors: currentStaff(call)
        .filter(({ id }) => lesson.instructor_ids.includes(id))
        .map(({ id, name }) => ({ id, name })),
      slots: day.map(shownSlot(call)),
      bookings: call
        .rows(bookings)
        .rows.filter(
          (row) => day.some(({ id }) => id === row.slot_id) && known.some(({ id }) => id === row.member_id),
        )
        .map(shownBooking(call)),
    }
  })

  on('POST /lesson/{id}/reservations/', (call) => {
    const member = Number(call.body.member_id)
    const slot = freeSlot(call, member)
    const row = call.rows(bookings).add({
      slot_id: slot.id,
      member_id: member,
      status: 'booked',
      count_state: takeUse(call, member) ? 'held' : 'none',
      cancel_until: deadline(call, slot),
    })
    return shownBooking(call)(row)
  })
  on('PATCH /lesson/{id}/reservations/{booking}/', (call) => {
    const row = current(call.rows(bookings).get(call.param('booking')), call)
    if (call.body.action === 'cancel') release(call, row)
    else {
      const slot = freeSlot(call, row.member_id, row)
      Object.assign(row, { slot_id: slot.id, cancel_until: deadline(call, slot) })
    }
    return shownBooking(call)(row)
  })

  on('POST /lesson/{id}/reservations/slots/', (call) => {
    const { date, start_time, end_time, instructor_id, capacity } = call.body
    const row = call.rows(slots).add({
      lesson_id: Number(call.id),
      date,
      start_time,
      end_time,
      instructor_id: Number(instructor_id) || null,
      capacity,
      state: 'open',
    })
    return shownSlot(call)(row)
  })
  on('PATCH /lesson/{id}/reservations/slots/{slot}/', (call) => {
    const row = current(call.rows(slots).get(call.param('slot')), call)
    for (const booking of bookedFor(call, row)) release(call, booking)
    row.state = 'cancelled'
    return shownSlot(call)(row)
  })
}

/**
 * Returns a booking as the client receives it. Whether it was attended or missed depends on the recorded
 * attendance.
 */
const shownBooking =
  (call: Call) =>
  ({ revision = 1, ...row }: BookingRow): ReservationBooking => {
    const slot = call.rows(slots).get(row.slot_id)
    const { date, start_time, end_time, instructor_name } = shownSlot(call)(slot)
    const entry = call
      .rows(attendance)
      .rows.find(
        (one) => one.date === date && one.member_id === row.member_id && one.lesson_id === slot.lesson_id,
      )
    const outcome = row.status === 'booked' && outcomeOf(entry?.status)
    return {
      ...row,
      ...(outcome && { status: outcome.status }),
      ...(outcome && row.count_state === 'held' && { count_state: outcome.count_state }),
      revision,
      date,
      start_time,
      end_time,
      instructor_name,
      member_name: call.rows(members).get(row.member_id).name,
      can_cancel:
        row.status === 'booked' && !!row.cancel_until && row.cancel_until > call.world.now.toISOString(),
    }
  }
function outcomeOf(status?: string) {
  if (isAttending(status)) return { status: 'attended', count_state: 'consumed' } as const
  return isAbsent(status) && ({ status: 'missed', count_state: 'released' } as const)
}

/**
 * Gives a booking's visit back to the member's pass after an absence, and takes it again if the absence is
 * corrected.
 */
export function settleUse(call: Call, { member_id, date, status }: AttendanceMark) {
  const isOfDay = (slot: SlotRow) => String(slot.lesson_id) === call.id && slot.date === date
  const row = call
    .rows(slots)
    .rows.filter(isOfDay)
    .flatMap((slot) => bookedFor(call, slot))
    .find((one) => one.status === 'booked' && String(one.member_id) === String(member_id))
  const pass = row && lastPass(call, row.member_id, call.id)
  if (!pass) return
  const isBack = row.count_state === 'released'
  if (row.count_state === 'none' || isBack === isAbsent(status)) return
  pass.remaining_count = (pass.remaining_count ?? 0) + (isBack ? -1 : 1)
  row.count_state = isBack ? 'held' : 'released'
}
interface AttendanceMark {
  member_id: MemberKey
  date: string
  status?: string
}

/** Returns the row for a change. Answers 409 if it has changed since the client loaded it. */
function current<Row extends BookingRow | SlotRow>(row: Row, { body }: Call) {
  if (row.revision !== body.revision) fail(409, '다른 곳에서 예약이 변경되었습니다.')
  row.revision = row.revision! + 1
  return row
}

/**
 * Returns the requested time. Refuses if it is full, or if the member has another booking for the lesson
 * on that day.
 */
function freeSlot(call: Call, member: number, moved?: BookingRow) {
  const slot = call.rows(slots).get(call.body.slot_id)
  const isFull = bookedFor(call, slot).length >= slot.capacity
  if (isFull || slot.state === 'cancelled') fail(409, '방금 다른 예약으로 자리가 찼습니다.')
  const sameDay = call
    .rows(slots)
    .rows.filter((row) => row.lesson_id === slot.lesson_id && row.date === slot.date)
  const others = sameDay.flatMap((row) => bookedFor(call, row)).filter((row) => row !== moved)
  if (others.some((row) => row.member_id === member)) fail(400, '같은 수업은 하루 한 번 예약할 수 있습니다.')
  return slot
}

const deadline = (call: Call, slot: SlotRow) =>
  deadlineOf(slot, call.rows(lessons).get(call.id).operations.reservation.cancel_hours ?? 24)

function takeUse(call: Call, member: number) {
  const pass = lastPass(call, member, call.id)
  if (pass?.remaining_count) return pass.remaining_count--
  return 0
}

function release(call: Call, row: BookingRow) {
  const isHeld = row.count_state === 'held'
  const pass = isHeld && lastPass(call, row.member_id, call.id)
  if (pass) pass.remaining_count = (pass.remaining_count ?? 0) + 1
  row.status = 'cancelled'
  row.count_state = isHeld ? 'released' : 'none'
  row.revision = row.revision! + 1
}
export default routes
