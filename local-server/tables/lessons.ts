/*
 * Holds the sample lessons and the rules for reading and changing them. Rows keep tags and
 * instructors as ids, and their days and times in several layouts, which the helpers here turn
 * into one form for callers. Converting a row for the client looks up current names, builds the
 * time slots and works out whether sign-up is open at the server's current time. Changes to
 * make-up classes and reservations go through a check for outdated input before they are written
 * into the row.
 */
import { isOffDate } from '../../src/api/lessonWeek'
import type { Lesson, LessonOperationChanges, LessonOperationSettings } from '../../src/api/lessons'
import { fail } from '../core/errors'
import type { Call } from '../core/server'
import { table } from '../core/store'
import { employees } from './employees'
import { tagDetails } from './tags'

export interface LessonRow extends Omit<Lesson, 'tags' | 'instructors' | 'timeslots'> {
  tag_ids: number[]
  instructor_ids: number[]
  /**
   * Stored without can_manage, so code that sends these settings to a client has to add it.
   */
  operations: Omit<LessonOperationSettings, 'can_manage'>
  /** Extensions that the lesson shows. */
  tools: string[]
}

/**
 * A function and not a constant, because changeOperations edits these objects in place. With a
 * shared object, switching on reservations for one lesson would switch them on for others.
 */
export const newOperations = (): LessonRow['operations'] => ({
  makeup: { enabled: false, available: true, has_history: false },
  reservation: { enabled: false, available: true, has_history: false, cancel_hours: 24, revision: 1 },
})
/**
 * The given fields are spread last, so they replace whole defaults: an empty instructor_ids
 * removes the default instructor, and a given operations object has to be complete, which is what
 * running is for.
 */
const lesson = (id: number, title: string, more: Partial<LessonRow> = {}): LessonRow => ({
  id,
  title,
  memo: '',
  tag_ids: [],
  instructor_ids: [1],
  state: 'published',
  schedule_mode: 'weekly',
  dates: [],
  start_day: null,
  end_day: null,
  slot_end_times: {},
  operations: newOperations(),
  tools: [],
  ...more,
})
/**
 * Sign-up defaults, to be spread first in a lesson so that its own fields win: lesson 8 switches
 * to a capacity for each time, and lesson 14 also sets capacity to null. The spread is shallow, so
 * lessons 7 and 9 start with the same slot_capacities object. Lessons that don't spread this have
 * no registration_enabled and count as not open.
 */
const signUp: Partial<LessonRow> = {
  registration_enabled: true,
  approval_mode: 'auto',
  capacity_mode: 'lesson',
  capacity: 12,
  slot_capacities: {},
  allow_waitlist: true,
  audience: 'all',
  target_lesson_ids: [],
  opens_at: null,
  closes_at: null,
  cancel_until: null,
}
/**
 * Fills partial changes up to complete settings. Lesson 12 sets its own cancel_hours of 3 but
 * keeps available and revision 1 from the defaults. The parameters are typed as plain objects, so
 * the compiler doesn't report a misspelt key.
 */
const running = (changes: { makeup?: object; reservation?: object }): LessonRow['operations'] => {
  const { makeup, reservation } = newOperations()
  return { makeup: { ...makeup, ...changes.makeup }, reservation: { ...reservation, ...changes.reservation } }
}

/**
 * First lessons with several times, in older data formats and without days; then one in every state of sign-up, reservations and
 * make-up classes.
 */
export const lessons = table<LessonRow>('lessons', (make) => [
  lesson(1, '유아부', {
    lesson_days: ['월', '수', '금'],
    lesson_times: ['15:00', '16:00'],
    slot_end_times: { '15:00': '15:50', '16:00': '16:50' },
    tag_ids: [1],
    tools: ['assignments', 'lesson-notes'],
    memo: '실내화와 물통을 챙겨 주세요.',
  }),
  lesson(2, '초등부', {
    lesson_days: '월, 화, 수, 목, 금',
    time_slots: [{ time: '17:00:00' }, { time: '18:00:00' }],
    end_time: null,
    tag_ids: [1],
    instructor_ids: [1, 2],
    start_day: make.day(-200),
    tools: ['assignments', 'grade-management', 'evaluation-sheets', 'lesson-notes', 'member-reports'],
    operations: running({ makeup: { enabled: true, has_history: true } }),
  }),
  lesson(3, '품새반', {
    lesson_days: ['화', '목'],
    time_slots: ['19:00'],
    end_time: '20:00',
    tag_ids: [2],
    operations: running({ makeup: { enabled: true } }),
  }),
  lesson(4, '주말 시범단 준비반 (격주 토요일, 대회 참가 예정자만)', {
    lesson_days: ['토'],
    lesson_times: [],
    tag_ids: [1, 2],
    instructor_ids: [4, 6],
  }),
  lesson(5, '성인 특강', { lesson_days: [], lesson_times: [], instructor_ids: [] }),
  lesson(6, '방학 집중 과정', {
    ...signUp,
    state: 'draft',
    schedule_mode: 'dates',
    dates: [7, 9, 11, 14, 16, 18].map((day) => make.day(day)),
    start_day: make.day(7),
    end_day: make.day(18),
    lesson_times: ['10:00'],
    slot_end_times: { '10:00': '12:00' },
    tag_ids: [2],
  }),
  lesson(7, '저녁 성인반', {
    ...signUp,
    lesson_days: '월,수',
    lesson_times: ['20:30'],
    slot_end_times: { '20:30': '21:30' },
    has_registrations: true,
    capacity: 16,
    memo: '도복은 첫날 도장에서 맞춰 드립니다.\n체험 수업은 신청 없이 오셔도 됩니다.',
  }),
  lesson(8, '새 학기 겨루기반', {
    ...signUp,
    lesson_days: '화,금',
    lesson_times: ['16:00', '19:00'],
    capacity_mode: 'time_slot',
    slot_capacities: { '16:00': 10, '19:00': 8 },
    opens_at: `${make.day(6)}T00:00:00Z`,
    closes_at: `${make.day(20)}T09:00:00Z`,
    start_day: make.day(25),
    end_day: make.day(115),
  }),
  lesson(9, '주니어 선수반', {
    ...signUp,
    state: 'closed',
    approval_mode: 'manual',
    lesson_days: '월,화,수,목,금,토',
    lesson_times: ['18:30'],
    has_registrations: true,
    tag_ids: [2],
    instructor_ids: [1, 4],
    tools: ['portfolios', 'exam-builder'],
  }),
  lesson(10, '지난 학기 승급 준비반', {
    ...signUp,
    state: 'completed',
    lesson_days: '토',
    lesson_times: ['11:00'],
    has_registrations: true,
    start_day: make.day(-120),
    end_day: make.day(-30),
  }),
  lesson(11, '대회 원정 훈련', {
    ...signUp,
    state: 'cancelled',
    schedule_mode: 'dates',
    dates: [make.day(-3)],
    start_day: make.day(-3),
    end_day: make.day(-3),
    lesson_times: [],
    has_registrations: true,
  }),
  lesson(12, '개인 레슨', {
    lesson_days: '',
    lesson_times: [],
    operations: running({ reservation: { enabled: true, has_history: true, cancel_hours: 3 } }),
  }),
  lesson(13, '기구 운동', {
    lesson_days: '일',
    lesson_times: ['09:00'],
    operations: running({ reservation: { has_history: true }, makeup: { available: false } }),
  }),
  lesson(14, '토요 품새 교실', {
    ...signUp,
    approval_mode: 'manual',
    lesson_days: '토',
    lesson_times: ['10:00', '11:30'],
    slot_end_times: { '10:00': '11:00', '11:30': '12:30' },
    capacity_mode: 'time_slot',
    capacity: null,
    slot_capacities: { '10:00': 3, '11:30': 10 },
    audience: 'lessons',
    target_lesson_ids: [2, 3],
    opens_at: `${make.day(-8)}T00:00:00Z`,
    closes_at: `${make.day(12)}T09:00:00Z`,
    cancel_until: `${make.day(14)}T09:00:00Z`,
    start_day: make.day(15),
    has_registrations: true,
    tag_ids: [2],
    memo: '첫 시간에는 도복 없이 편한 옷으로 오세요.',
  }),
])

/** Returns the weekday letters of a lesson, which may be stored as a text or a list. */
export const weekOf = ({ lesson_days }: Partial<LessonRow>): string[] =>
  String(lesson_days ?? '').match(/[월화수목금토일]/g) ?? []

/**
 * Whether a lesson is held on a date: the date is within its period and, if it is held on single dates,
 * one of them.
 */
export const isHeldBy = (lesson: LessonRow, day: string) =>
  (!lesson.start_day || day >= lesson.start_day) &&
  (!lesson.end_day || day <= lesson.end_day) &&
  !isOffDate(lesson, day)

/**
 * Returns a function that converts a lesson to the client's format, with the current names of tags and
 * employees.
 */
export const shownLesson = (call: Call) => (row: LessonRow) => {
  // Takes the stored-only fields out of values, so that the spread below can't send them to the
  // client. A new internal field of LessonRow has to be added here too.
  const { tag_ids, instructor_ids, operations, tools, ...values } = row
  const { makeup, reservation } = operations
  // Instructors come in the order of the employees table, not of instructor_ids, and an id without
  // an employee is left out. Time slots are built from lesson_times alone: lessons 2 and 3, which
  // use time_slots, get undefined. The 11:30 of lesson 14 becomes id 1401 with time 11:30:00, end
  // 12:30 and capacity 10. A lesson may have at most 100 times, or its slot ids would run into
  // those of the next lesson.
  return {
    ...values,
    tags: tagDetails(call, 'lesson', tag_ids),
    instructors: call
      .rows(employees)
      .rows.filter(({ id }) => instructor_ids.includes(id))
      .map(({ id, name }) => ({ id, name })),
    timeslots: row.lesson_times?.map((time, index) => ({
      id: row.id * 100 + index,
      time: `${time}:00`,
      end_time: row.slot_end_times?.[time] ?? row.end_time ?? null,
      capacity: row.slot_capacities?.[time] ?? null,
      remaining_places: row.slot_capacities?.[time] ?? null,
    })),
    registration_open: isOpen(call, row),
    makeup_enabled: makeup.enabled,
    reservation_enabled: reservation.enabled,
    reservation_available: reservation.available,
    has_reservation_history: reservation.has_history,
  }
}

/**
 * Decides from the state and the sign-up period only; free places and the audience play no part.
 * Lesson 7 is open because a null limit doesn't restrict, lesson 8 isn't until its opening time
 * six days ahead, and lesson 9 isn't because its state is closed.
 */
function isOpen(call: Call, { state, registration_enabled, opens_at, closes_at }: LessonRow) {
  // Uses the world's clock and not Date.now, so the result follows the time that the server works
  // with. The limits are compared with it as text, so they have to be stored as UTC times in ISO
  // format, as in the samples.
  const now = call.world.now.toISOString()
  return (
    state === 'published' &&
    !!registration_enabled &&
    (!opens_at || opens_at <= now) &&
    (!closes_at || closes_at > now)
  )
}

/** Changes a lesson's settings. Refuses if the client didn't have their latest state. */
export function changeOperations({ operations }: LessonRow, changes: LessonOperationChanges = {}) {
  // Either part may be missing, and a missing part is neither checked nor changed.
  const { makeup, reservation } = changes
  // The two parts detect outdated input differently. Make-up classes have no revision, so the
  // client sends the value it saw before, while reservations compare the revision number. The
  // comparison is strict: a revision sent as text would count as outdated.
  const isStale =
    (makeup && makeup.previous !== operations.makeup.enabled) ||
    (reservation && reservation.revision !== operations.reservation.revision)
  // Both parts are checked before either is written, so a refused request leaves the row as it was
  // even if only one part was outdated. This relies on fail not returning.
  if (isStale) fail(409, '다른 곳에서 수업 운영 설정이 변경되었습니다.')
  if (makeup) operations.makeup.enabled = makeup.enabled
  if (reservation) {
    const { enabled, cancel_hours, revision } = reservation
    // Raises the revision from, say, 1 to 2, so a second client that still sends 1 is refused.
    // Available and has_history keep their values. Both enabled and cancel_hours are always
    // written, so a client has to send both even if it changes one.
    Object.assign(operations.reservation, { enabled, cancel_hours, revision: Number(revision) + 1 })
  }
}
