import type { LessonApplicationOptions } from '../../src/api/lessonApplications'
import type {
  LessonBody,
  LessonFeatureChanges,
  LessonOperationSettings,
  LessonToolSelection,
} from '../../src/api/lessons'
import type { MemberNavigation } from '../../src/core/center/memberNavigation'
import { extensions } from '../../src/utils/extensions'
import { check, fail } from '../core/errors'
import type { Call, Subsystem } from '../core/server'
import { Table } from '../core/store'
import { canAccess, isAdmin, isBound, seesAsMember } from '../tables/centers'
import { employeeOf, employees } from '../tables/employees'
import {
  changeOperations,
  lessons,
  newOperations,
  shownLesson,
  weekOf,
  type LessonRow,
} from '../tables/lessons'
import { attends, linkedMembers, members, membersOf, shownMember } from '../tables/members'
import { holdsPlace, registrations } from '../tables/registrations'
import { isToolOn, toolUsage } from '../tables/tools'
import { lessonCandidates } from './lessonEnrollment'

const RULES = { title: { required: true, max: 100 } }

/** Tells whether members see the lesson: they can sign up for it or reserve it, or have done so before. */
const isOffered = ({ state, registration_enabled, has_registrations, operations }: LessonRow) =>
  state !== 'draft' &&
  !!(
    registration_enabled ||
    has_registrations ||
    operations.reservation.enabled ||
    operations.reservation.has_history
  )

/** Converts a sent lesson to stored fields. Missing fields stay unchanged. */
function kept(body: Partial<LessonBody>, before?: LessonRow): Partial<LessonRow> {
  const {
    tag_ids,
    instructor_ids,
    time_slots,
    publish_registration,
    operation_settings: _operations,
    confirm_schedule_change: _confirmed,
    center_code: _center,
    ...values
  } = body
  const isOpenAllDay = String(time_slots) === '00:00,23:59'
  const isPrivate = !before?.registration_enabled || before.state === 'draft'
  return {
    ...values,
    ...(tag_ids && { tag_ids: tag_ids.map(Number) }),
    ...(instructor_ids && { instructor_ids: instructor_ids.map(Number) }),
    ...(time_slots && { time_slots: undefined, lesson_times: isOpenAllDay ? [] : time_slots }),
    ...(values.registration_enabled && isPrivate && { state: publish_registration ? 'published' : 'draft' }),
  }
}

/**
 * Returns a lesson's schedule for comparison. Days may be stored as a text or a list, and a missing end time may be empty or
 * absent.
 */
const scheduleOf = ({
  schedule_mode,
  lesson_days,
  dates,
  lesson_times,
  slot_end_times,
}: Partial<LessonRow>) =>
  JSON.stringify([
    schedule_mode,
    weekOf({ lesson_days }),
    dates ?? [],
    lesson_times ?? [],
    Object.entries(slot_end_times ?? {}).filter(([, end]) => end),
  ])

/** Refuses a new schedule until the user has confirmed that it affects people who have signed up. */
function refuseSilentMove(row: LessonRow, body: Partial<LessonBody>) {
  const isMoved = 'schedule_mode' in body && scheduleOf(row) !== scheduleOf({ ...row, ...kept(body, row) })
  if (isMoved && row.has_registrations && !body.confirm_schedule_change)
    fail(400, {
      confirm_schedule_change: [
        '신청자가 있는 수업입니다. 일정을 바꾸면 신청자의 출석 대상 날짜도 함께 바뀝니다.',
      ],
    })
}

/**
 * Gives the new days of a moved lesson to the people who have signed up for it. If their hour no longer
 * exists and there are several others, they keep it: only the centre knows which one fits.
 */
function moveSignUps(call: Call, before: LessonRow, now: LessonRow) {
  const [oldDays, days] = [weekOf(before), weekOf(now)]
  const times = now.lesson_times ?? []
  const signedUp = call.rows(registrations).rows.filter((row) => row.lesson_id === now.id && holdsPlace(row))
  for (const { member_id } of signedUp) {
    const member = call.rows(members).get(member_id)
    member.lesson_schedules = member.lesson_schedules.map((entry) => {
      const { attendance_days: own, time_slot_map: hours } = entry
      const isWholeWeek = own.length === oldDays.length && own.every((day) => oldDays.includes(day))
      if (Number(entry.lesson_id) !== now.id || !own.length || !isWholeWeek) return entry
      const hourOn = (day: string) => (times.length === 1 ? times[0]! : (hours[day] ?? hours[own[0]!] ?? ''))
      const time_slot_map = Object.fromEntries(days.map((day) => [day, hourOn(day)]))
      return { ...entry, lesson_days: days, lesson_times: times, attendance_days: days, time_slot_map }
    })
  }
}

const operationsOf = (
  call: Call,
  { operations }: Pick<LessonRow, 'operations'>,
): LessonOperationSettings => ({
  can_manage: canAccess(call, 'lessons', 'manage'),
  ...operations,
})

function toolSelection(call: Call): LessonToolSelection {
  const rows = call.rows(lessons).rows
  const tools = call.rows(toolUsage).rows.filter(({ tool }) => extensions[tool].lesson)
  return {
    lessons: rows.map(({ id, title }) => ({ id, title })),
    selected: Object.fromEntries(rows.map((row) => [row.id, row.tools])),
    enabled: Object.fromEntries(tools.map(({ tool, enabled }) => [tool, enabled])),
    accessible: Object.fromEntries(tools.map(({ tool }) => [tool, canAccess(call, tool)])),
    is_admin: isAdmin(call),
  }
}

/** Returns the lessons that an employee may see: all, or only those that the employee teaches. */
function lessonsFor(call: Call, resource: string) {
  const own = employeeOf(call)
  const isTaught = ({ instructor_ids }: LessonRow) => own && instructor_ids.includes(own.id)
  return call
    .rows(lessons)
    .rows.filter((row) => !isBound(call, resource) || isTaught(row))
    .map(shownLesson(call))
}

const routes: Subsystem = (on) => {
  on('GET /lesson/', (call) =>
    seesAsMember(call)
      ? call.rows(lessons).rows.filter(isOffered).map(shownLesson(call))
      : lessonsFor(call, 'lessons'),
  )
  on('GET /lesson/{id}/', (call) => shownLesson(call)(call.rows(lessons).get(call.id)))
  on('POST /lesson/create/', (call) => {
    check(call.body, RULES, true)
    const defaults = { state: 'published', tools: [], operations: newOperations() }
    const row = call.rows(lessons).add({ ...defaults, ...kept(call.body) } as LessonRow)
    changeOperations(row, call.body.operation_settings)
    return { id: row.id }
  })
  on('PUT /lesson/{id}/update/', (call) => {
    check(call.body, RULES, false)
    const row = call.rows(lessons).get(call.id)
    refuseSilentMove(row, call.body)
    changeOperations(row, call.body.operation_settings)
    const before = { ...row }
    Object.assign(row, kept(call.body, row))
    if (call.body.confirm_schedule_change) moveSignUps(call, before, row)
    return { id: row.id }
  })
  on('DELETE /lesson/{id}/delete/', (call) => call.rows(lessons).remove(call.id))

  on('GET /lesson/application-options/', (call): LessonApplicationOptions => ({
    can_manage: canAccess(call, 'lessons', 'manage'),
    members: (seesAsMember(call) ? linkedMembers(call) : call.rows(members).rows).map(({ id, name }) => ({
      id,
      name,
    })),
    instructors: call.rows(employees).rows.map(({ id, name, status }) => ({ id, name, status })),
    lessons: call.rows(lessons).rows.map(({ id, title }) => ({ id, title })),
  }))
  on('GET /lesson/{id}/members/', (call) =>
    call.query.has('candidates')
      ? lessonCandidates(call)
      : new Table(membersOf(call, call.id)).page(call.query, {
          search: ['name', 'tel', 'member_id'],
          view: shownMember(call),
        }),
  )
  on('GET /lesson/mine/', (call) => lessonsFor(call, 'lessons'))
  on('GET /lesson/attendance-options/', (call) => {
    const id = call.query.get('lesson_id')
    if (!id) return lessonsFor(call, 'attendance')
    const { title, quick_leave_min_minutes = 0 } = call.rows(lessons).get(id)
    return { title, quick_leave_min_minutes }
  })
  on('GET /lesson/member-navigation/', (call): MemberNavigation => {
    const offered = call.rows(lessons).rows.filter(isOffered)
    const attended = offered.filter((row) => linkedMembers(call).some(attends(row.id)))
    return {
      can_apply_lessons: offered.some((row) => shownLesson(call)(row).registration_open),
      has_lesson_applications: call
        .rows(registrations)
        .rows.some(({ member_id }) => linkedMembers(call).some(({ id }) => id === member_id)),
      can_reserve_lessons: attended.some((row) => row.operations.reservation.enabled),
      has_lesson_reservations: attended.some((row) => row.operations.reservation.has_history),
      can_view_assignments:
        isToolOn(call, 'assignments') &&
        linkedMembers(call).some(({ lesson_schedules }) => lesson_schedules.length),
    }
  })

  on('GET /lesson/operation-settings/', (call) => operationsOf(call, { operations: newOperations() }))
  on('GET /lesson/{id}/operation-settings/', (call) => operationsOf(call, call.rows(lessons).get(call.id)))

  on('GET /tools/lesson-tools/', (call) => {
    if (!call.query.has('members')) return toolSelection(call)
    const ids = call.query.getAll('lesson_ids[]')
    const found = call.rows(members).rows.filter((member) => ids.some((id) => attends(id)(member)))
    return { members: found.map(({ id, name }) => ({ id, name })) }
  })
  on('PATCH /tools/lesson-tools/', (call) => {
    const { lesson_id, tools, operation_settings } = call.body as LessonFeatureChanges
    const row = call.rows(lessons).get(lesson_id)
    changeOperations(row, operation_settings)
    if (tools) row.tools = tools
    for (const usage of call.rows(toolUsage).rows) if (tools?.includes(usage.tool)) usage.enabled = true
    return { ...toolSelection(call), operation_settings: operationsOf(call, row) }
  })
}
export default routes
