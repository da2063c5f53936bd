import { timesOfLesson } from '@/api/lessonWeek'
import type { Lesson, LessonBody, LessonKey } from '@/api/lessons'
import { editedFields } from '@/utils/edits'
import { inWeekOrder, seoulInstant, seoulMinute, weekdayOf } from '@/utils/dates'

export const MOST_DATES = 90
/** Times sent for a weekly lesson without start times. */
const OPEN_ALL_DAY = ['00:00', '23:59']

/** One time in the schedule. Empty strings mean no input. */
interface LessonTimeRow {
  start: string
  end: string
  capacity: string | number
}
/**
 * Input of the lesson form. Missing values are empty strings, so that clearing a field that was empty before counts as no
 * change.
 */
export interface LessonForm {
  title: string
  memo: string
  tags: string[]
  instructors: string[]
  schedule_mode: 'weekly' | 'dates'
  days: string[]
  dates: string[]
  start_day: string
  end_day: string
  times: LessonTimeRow[]
  registration_enabled: boolean
  approval_mode: 'auto' | 'manual'
  capacity_mode: 'lesson' | 'time_slot'
  capacity: string | number
  allow_waitlist: boolean
  audience: 'all' | 'lessons'
  targets: string[]
  /** Korean time, "YYYY-MM-DDTHH:mm". */
  opens_at: string
  closes_at: string
  cancel_until: string
}

export const blankLesson = (): LessonForm => ({
  title: '',
  memo: '',
  tags: [],
  instructors: [],
  schedule_mode: 'weekly',
  days: [],
  dates: [''],
  start_day: '',
  end_day: '',
  times: [],
  registration_enabled: false,
  approval_mode: 'auto',
  capacity_mode: 'lesson',
  capacity: '',
  allow_waitlist: true,
  audience: 'all',
  targets: [],
  opens_at: '',
  closes_at: '',
  cancel_until: '',
})

/** Returns the form's input for a stored lesson. */
export function lessonValues(lesson: Lesson): LessonForm {
  const blank = blankLesson()
  const isDated = lesson.schedule_mode === 'dates'
  const endOf = (start: string) => {
    const ends = lesson.slot_end_times ?? {}
    return ((start in ends ? ends[start] : lesson.end_time) ?? '').slice(0, 5)
  }
  return {
    title: lesson.title || '',
    memo: lesson.memo || '',
    tags: (lesson.tags ?? []).map(({ id }) => String(id)),
    instructors: (lesson.instructors ?? []).map(({ id }) => String(id)),
    schedule_mode: lesson.schedule_mode ?? blank.schedule_mode,
    // Keep the stored order: a different one would count as a changed schedule.
    days: String(lesson.lesson_days ?? '')
      .split(',')
      .map((day) => day.trim())
      .filter(Boolean),
    dates: lesson.dates?.length ? [...lesson.dates] : blank.dates,
    // Leave the period empty for a lesson on single dates: after a switch to weekdays, the lesson must not end on the last date.
    start_day: (!isDated && lesson.start_day) || '',
    end_day: (!isDated && lesson.end_day) || '',
    times: timesOfLesson(lesson).map((start) => ({
      start,
      end: endOf(start),
      capacity: lesson.slot_capacities?.[start] ?? '',
    })),
    registration_enabled: lesson.registration_enabled ?? blank.registration_enabled,
    approval_mode: lesson.approval_mode ?? blank.approval_mode,
    capacity_mode: lesson.capacity_mode ?? blank.capacity_mode,
    capacity: lesson.capacity ?? '',
    allow_waitlist: lesson.allow_waitlist ?? blank.allow_waitlist,
    audience: lesson.audience ?? blank.audience,
    targets: (lesson.target_lesson_ids ?? []).map(String),
    opens_at: seoulMinute(lesson.opens_at),
    closes_at: seoulMinute(lesson.closes_at),
    cancel_until: seoulMinute(lesson.cancel_until),
  }
}

/** Returns the first row of each start time. */
export function distinctTimes({ times }: Pick<LessonForm, 'times'>): LessonTimeRow[] {
  const starts = new Set<string>()
  return times.filter(({ start }) => start && !starts.has(start) && starts.add(start))
}

const DAY = /^\d{4}-\d\d-\d\d$/
const sortedDates = (dates: readonly string[]) => [...new Set(dates.filter((date) => DAY.test(date)))].sort()

/** Returns the weekdays and the period of the listed dates. */
export function scheduleOfDates(
  dates: readonly string[],
): Pick<LessonForm, 'days' | 'start_day' | 'end_day'> {
  const sorted = sortedDates(dates)
  const days = inWeekOrder([...new Set(sorted.map(weekdayOf))])
  return { days, start_day: sorted[0] ?? '', end_day: sorted.at(-1) ?? '' }
}

/** Returns whether capacity is set per time. Without start times it applies to the whole lesson. */
export const hasPlacesPerTime = (form: Pick<LessonForm, 'times' | 'capacity_mode'>) =>
  form.capacity_mode === 'time_slot' && form.times.some(({ start }) => start)

/** An empty value means no limit. */
export const isCapacity = (value: string | number) => value === '' || /^[1-9]\d*$/.test(String(value))

/** Returns the error messages of single fields, by field name. */
export function lessonFieldErrors(form: LessonForm) {
  const { title, start_day, end_day, registration_enabled: takesSignUps } = form
  const isBackwards = form.schedule_mode === 'weekly' && start_day && end_day && end_day < start_day
  const capacities = (hasPlacesPerTime(form) ? distinctTimes(form) : [form]).map(({ capacity }) => capacity)
  return {
    ...(!title.trim() && { title: '수업명을 입력해 주세요' }),
    ...(isBackwards && { end_day: '시작일 이후로 설정' }),
    ...(takesSignUps && !capacities.every(isCapacity) && { capacity: '1 이상의 정수로 입력해 주세요.' }),
  }
}

/** `inOperation`: the invalid field is in the section for operation settings, which may be collapsed. */
interface LessonProblem {
  text: string
  inOperation?: boolean
}
const sentTime = (start: string) => (start === '24:00' ? '23:59' : start)

/** The first reason why the lesson can't be saved, in the order in which people fill the form. */
export function lessonProblem(form: LessonForm, hasReservations: boolean): LessonProblem | undefined {
  const { registration_enabled: takesSignUps, opens_at, closes_at, times } = form
  if (form.schedule_mode === 'dates' && !(form.dates.length && form.dates.every((date) => DAY.test(date))))
    return { text: '진행 날짜를 입력해 주세요.' }
  if (form.schedule_mode === 'weekly' && !form.days.length && (!hasReservations || takesSignUps))
    return { text: '수업 요일 또는 진행 날짜를 선택해 주세요.' }
  const starts = times.flatMap(({ start }) => (start ? [sentTime(start)] : []))
  if (new Set(starts).size < starts.length) return { text: '중복된 수업 시간이 있습니다.' }
  if (takesSignUps && form.audience === 'lessons' && !form.targets.length)
    return { text: '신청 대상 수업을 선택해 주세요.', inOperation: true }
  if (takesSignUps && opens_at && closes_at && opens_at >= closes_at)
    return { text: '신청 마감은 시작 이후로 설정해 주세요.', inOperation: true }
  if (times.some(({ start, end }) => end && (!start || end <= start)))
    return { text: '종료 시간은 시작 시간 이후로 입력해 주세요.' }
  return undefined
}

/** Returns new start times without a capacity if others have one: in a collapsed section this is easily missed. */
export function newUnlimitedTimes(form: LessonForm, before: LessonForm) {
  const isLimited = ({ capacity }: LessonTimeRow) => capacity !== ''
  if (!form.registration_enabled || !hasPlacesPerTime(form)) return []
  if (![...form.times, ...before.times].some(isLimited)) return []
  const known = before.times.map(({ start }) => start)
  return distinctTimes(form)
    .filter((time) => !isLimited(time) && !known.includes(time.start))
    .map(({ start }) => start)
}

/** Returns null for an empty or invalid capacity. An invalid one can remain when sign-up, and with it the field, is switched off. */
const places = (capacity: string | number) =>
  capacity === '' || !isCapacity(capacity) ? null : Number(capacity)

/** Converts a numeric ID from a text field back to a number, as the server sends it. */
const keyOf = (text: string): LessonKey => (/^\d+$/.test(text) ? Number(text) : text)

/** Returns the request body for saving a lesson. */
export function lessonBody(
  form: LessonForm,
  { center, hasReservations, publishes }: { center: string; hasReservations: boolean; publishes: boolean },
): LessonBody {
  const rows = form.times.filter(({ start }) => start)
  const isDated = form.schedule_mode === 'dates'
  // Derive the weekdays from the dates: after merging two people's edits, they may not match.
  const { days, start_day, end_day } = isDated ? scheduleOfDates(form.dates) : form
  const isOpenAllDay = !rows.length && !isDated && !form.registration_enabled && !hasReservations
  const placesPerTime = hasPlacesPerTime(form)
  return {
    title: form.title,
    memo: form.memo,
    tag_ids: form.tags,
    instructor_ids: form.instructors,
    schedule_mode: form.schedule_mode,
    lesson_days: inWeekOrder(days).join(),
    dates: isDated ? sortedDates(form.dates) : [],
    start_day: start_day || null,
    end_day: end_day || null,
    time_slots: isOpenAllDay ? OPEN_ALL_DAY : rows.map(({ start }) => sentTime(start)),
    slot_end_times: Object.fromEntries(rows.map(({ start, end }) => [start, end || null])),
    end_time: null,
    registration_enabled: form.registration_enabled,
    approval_mode: form.approval_mode,
    capacity_mode: placesPerTime ? 'time_slot' : 'lesson',
    capacity: places(form.capacity),
    slot_capacities: placesPerTime
      ? Object.fromEntries(rows.map(({ start, capacity }) => [sentTime(start), places(capacity)]))
      : {},
    allow_waitlist: form.allow_waitlist,
    audience: form.audience,
    target_lesson_ids: form.audience === 'lessons' ? form.targets.map(keyOf) : [],
    opens_at: seoulInstant(form.opens_at),
    closes_at: seoulInstant(form.closes_at),
    cancel_until: seoulInstant(form.cancel_until),
    publish_registration: publishes,
    center_code: center,
  }
}

/** Groups of body fields, each with the record fields that they are loaded from and the form fields that edit them. */
const SOURCES: [(keyof LessonBody)[], (keyof Lesson)[], (keyof LessonForm)[]][] = [
  [['memo'], ['memo'], ['memo']],
  [['tag_ids'], ['tags'], ['tags']],
  [['instructor_ids'], ['instructors'], ['instructors']],
  [['lesson_days'], ['lesson_days'], ['schedule_mode', 'days', 'dates']],
  [['dates'], ['dates'], ['schedule_mode', 'dates']],
  [['start_day'], ['start_day'], ['schedule_mode', 'start_day', 'dates']],
  [['end_day'], ['end_day'], ['schedule_mode', 'end_day', 'dates']],
  [['time_slots'], ['lesson_times', 'time_slots'], ['times']],
  [['slot_end_times', 'end_time'], ['slot_end_times', 'end_time'], ['times']],
  [['registration_enabled', 'publish_registration'], ['registration_enabled'], ['registration_enabled']],
  [['approval_mode'], ['approval_mode'], ['approval_mode']],
  [['capacity_mode'], ['capacity_mode'], ['capacity_mode']],
  [['capacity'], ['capacity'], ['capacity']],
  [['slot_capacities'], ['slot_capacities'], ['capacity_mode']],
  [['allow_waitlist'], ['allow_waitlist'], ['allow_waitlist']],
  [
    ['audience', 'target_lesson_ids'],
    ['audience', 'target_lesson_ids'],
    ['audience', 'targets'],
  ],
  [['opens_at'], ['opens_at'], ['opens_at']],
  [['closes_at'], ['closes_at'], ['closes_at']],
  [['cancel_until'], ['cancel_until'], ['cancel_until']],
]

/** Removes fields that the server hasn't sent to this account, unless the user has edited them: they would be saved as empty. */
export function withoutHiddenFields(body: LessonBody, record: Lesson, form: LessonForm): Partial<LessonBody> {
  const edited = editedFields(form, lessonValues(record))
  if (!record.slot_capacities && form.times.some(({ capacity }) => capacity !== ''))
    edited.push('capacity_mode')
  const untold = SOURCES.filter(
    ([, told, typed]) =>
      told.every((field) => record[field] === undefined) && !typed.some((field) => edited.includes(field)),
  ).flatMap(([fields]) => fields)
  return Object.fromEntries(
    Object.entries(body).filter(([field]) => !untold.includes(field as keyof LessonBody)),
  )
}
