import type {
  LessonApplicationLog,
  LessonApplicationView,
  LessonRegistration,
  RegistrationAction,
  RegistrationStatus,
} from '../../src/api/lessonApplications'
import type { Call, Subsystem } from '../core/server'
import { accounts } from '../tables/accounts'
import { canAccess, seesAsMember } from '../tables/centers'
import { lessons, shownLesson, type LessonRow } from '../tables/lessons'
import { attends, enrolment, linkedMembers, members } from '../tables/members'
import { payments } from '../tables/payments'
import { holdsPlace, registrationLogs, registrations, type RegistrationRow } from '../tables/registrations'

const nameOf = (call: Call, member: number) =>
  call.rows(members).rows.find(({ id }) => id === member)?.name ?? ''

/** Returns a lesson's sign-ups, newest first. */
const signUpsFor = (call: Call) =>
  call
    .rows(registrations)
    .rows.filter(({ lesson_id }) => String(lesson_id) === call.id)
    .toReversed()

/**
 * Returns the hour of a sign-up. For members who have a place, that is the hour in the roster, because the
 * lesson may have moved since.
 */
function hourOf(call: Call, signUp: RegistrationRow) {
  const { lesson_id, member_id, time } = signUp
  const member = time && holdsPlace(signUp) && call.rows(members).rows.find(({ id }) => id === member_id)
  const entry = member && member.lesson_schedules.find((one) => Number(one.lesson_id) === lesson_id)
  return (entry && entry.attendance_days.map((day) => entry.time_slot_map[day]).find(Boolean)) || time
}

/** Returns the last payment for the lesson. Some sample sign-ups show another payment of their member instead. */
function paymentFor(call: Call, { lesson_id, member_id, has_payment }: RegistrationRow) {
  const own = call.rows(payments).rows.filter(({ member }) => member === member_id)
  return own.findLast((row) => row.lesson_id === lesson_id) ?? (has_payment ? own[0] : undefined)
}

const shown =
  (call: Call) =>
  (signUp: RegistrationRow): LessonRegistration => {
    const { lesson_id, time: _time, has_payment: _has, ...row } = signUp
    const time = hourOf(call, signUp)
    const [first] = (row.source !== 'existing' && call.rows(lessons).get(lesson_id).lesson_times) || []
    const payment = paymentFor(call, signUp)
    return {
      ...row,
      member_name: nameOf(call, row.member_id),
      time_label: time ?? first ?? '',
      ...(payment && { payment_detail_id: payment.id, payment_status: 'paid' }),
    }
  }

function applicationView(call: Call): LessonApplicationView {
  const row = call.rows(lessons).get(call.id)
  const found = signUpsFor(call)
  const count = (status: RegistrationStatus, time?: string) =>
    found.filter((one) => one.status === status && (!time || hourOf(call, one) === time)).length
  const left = (places: number, time?: string) => Math.max(0, places - count('confirmed', time))
  const everyone = call.rows(members).rows
  const own = linkedMembers(call)
  const isMember = seesAsMember(call)
  const isAsked = (member: (typeof everyone)[number]) =>
    !(member.status === '이용종료' && (member.end_day ?? '') < call.world.today) &&
    (row.audience !== 'lessons' || row.target_lesson_ids?.some((lesson) => attends(lesson)(member)))
  const lesson = shownLesson(call)(row)
  return {
    ...lesson,
    timeslots: lesson.timeslots?.map((slot) => ({
      ...slot,
      remaining_places: slot.capacity && left(slot.capacity, slot.time.slice(0, 5)),
    })),
    registration_enabled: !!row.registration_enabled,
    can_attend: !isMember,
    can_manage: !isMember && canAccess(call, 'lessons', 'manage'),
    my_registrations: found.filter((one) => own.some(({ id }) => id === one.member_id)).map(shown(call)),
    eligible_member_ids: (isMember ? own : everyone).filter(isAsked).map(({ id }) => id),
    confirmed_count: count('confirmed'),
    waitlisted_count: count('waitlisted'),
    pending_count: count('pending'),
    remaining_places: row.capacity ? left(row.capacity) : null,
  }
}

/** Changes a sign-up's status. A confirmed lesson is added to the member's week, a cancelled one removed. */
function setStatus(call: Call, row: RegistrationRow, status: RegistrationStatus) {
  const member = call.rows(members).get(row.member_id)
  const others = member.lesson_schedules.filter(({ lesson_id }) => String(lesson_id) !== call.id)
  if (status === 'confirmed')
    member.lesson_schedules = [...others, enrolment(call.rows(lessons).get(call.id), row.time)]
  if (status === 'cancelled') member.lesson_schedules = others
  row.status = status
}

function note(call: Call, action: string, detail: LessonApplicationLog['detail'], member_id?: number) {
  call.rows(registrationLogs).add({
    lesson_id: Number(call.id),
    action,
    detail,
    member_id,
    created_at: call.world.now.toISOString(),
    actor_name: call.world.rows(accounts).get(call.user).user_name,
  })
}

const OUTCOMES: Record<RegistrationAction, RegistrationStatus> = {
  approve: 'confirmed',
  promote: 'confirmed',
  reject: 'cancelled',
  approve_cancel: 'cancelled',
  cancel: 'cancelled',
}

function firstStatus({ approval_mode }: LessonRow, isFull: boolean, by_staff: boolean): RegistrationStatus {
  if (isFull) return 'waitlisted'
  return approval_mode === 'manual' && !by_staff ? 'pending' : 'confirmed'
}

const routes: Subsystem = (on) => {
  on('GET /lesson/{id}/applications/', applicationView)
  on('GET /lesson/{id}/applications/registrations/', (call) => signUpsFor(call).map(shown(call)))
  on('GET /lesson/{id}/applications/logs/', (call) =>
    call
      .rows(registrationLogs)
      .rows.filter(({ lesson_id }) => String(lesson_id) === call.id)
      .map(({ id: _id, lesson_id: _lesson, member_id, detail, ...entry }) => ({
        ...entry,
        detail: { ...detail, ...(member_id && { member_name: nameOf(call, member_id) }) },
      })),
  )
  on('POST /lesson/{id}/applications/state/', (call) => {
    const row = call.rows(lessons).get(call.id)
    note(call, 'state_changed', { before: row.state, after: call.body.state })
    row.state = call.body.state
  })
  on('POST /lesson/{id}/applications/register/', (call) => {
    const { member_id, time_slot_id } = call.body
    const row = call.rows(lessons).get(call.id)
    const { timeslots, remaining_places, capacity_mode } = applicationView(call)
    const slot = timeslots?.find(({ id }) => id === time_slot_id)
    const by_staff = !seesAsMember(call)
    const left = capacity_mode === 'time_slot' ? slot?.remaining_places : remaining_places
    const signUp = call.rows(registrations).add({
      lesson_id: row.id,
      member_id,
      time: slot?.time.slice(0, 5),
      status: 'pending',
      source: by_staff ? 'staff' : 'member',
      applicant_name: call.world.rows(accounts).get(call.user).user_name,
      created_at: call.world.now.toISOString(),
    })
    setStatus(call, signUp, firstStatus(row, left === 0, by_staff))
    row.has_registrations = true
    note(call, 'registered', { status: signUp.status, by_staff }, member_id)
  })
  on('POST /lesson/{id}/applications/registrations/{registration}/action/', (call) => {
    const { action, reason } = call.body as { action: RegistrationAction; reason: string }
    const row = call.rows(registrations).get(call.param('registration'))
    const before = row.status
    const isLeftOpen = action === 'cancel' && paymentFor(call, row)
    setStatus(call, row, isLeftOpen ? 'cancel_requested' : OUTCOMES[action])
    if (reason) row.cancel_reason = reason
    note(call, action, { before, after: row.status, ...(reason && { reason }) }, row.member_id)
  })
}
export default routes
