import type { Makeup, MakeupLesson } from '@/api/lessonMakeups'
import type { LessonKey } from '@/api/lessons'

/** What the dialog of a make-up class edits; keys are texts, as selects compare them. */
interface MakeupForm {
  /** The absence. */
  source_id: string
  target_lesson_id: string
  date: string | null
  start_time: string | null
  end_time: string | null
  instructor_id: string
  due_date: string | null
  note: string
  attendance_status: string
  reason: string
}
type Person = MakeupLesson['instructors'][number]

export const makeupForm = (record: Makeup | undefined, lesson: LessonKey): MakeupForm => ({
  source_id: '',
  target_lesson_id: String(record?.target_lesson_id ?? lesson),
  date: record?.date || null,
  start_time: record?.start_time ?? '',
  end_time: record?.end_time ?? '',
  instructor_id: String(record?.instructor_id ?? ''),
  due_date: record?.due_date || null,
  note: record?.note ?? '',
  attendance_status: record?.attendance_status || '출석',
  reason: '',
})

const momentOf = (time: string) => Date.parse(`1970-01-01T${time}Z`)
/** Whoever moves the start means the whole class: it lasts as long as before, and has no end where that would be tomorrow. */
export function withStart(
  { start_time: before, end_time: end }: Pick<MakeupForm, 'start_time' | 'end_time'>,
  start_time: string | null | undefined,
) {
  if (!start_time || !before || !end || end <= before) return { start_time: start_time ?? '' }
  const [day, time] = new Date(momentOf(start_time) + momentOf(end) - momentOf(before))
    .toISOString()
    .split('T')
  return { start_time, end_time: day === '1970-01-01' ? time!.slice(0, 'HH:mm'.length) : '' }
}

const assigned = (name: unknown) => `${name} (기존 배정)`

/** Where the class may take place; its present lesson also when new ones can't be placed there any more. */
export function lessonChoices(lessons: MakeupLesson[], record?: Makeup): MakeupLesson[] {
  const isOffered = !record || lessons.some(({ id }) => String(id) === String(record.target_lesson_id))
  if (isOffered) return lessons
  const { target_lesson_id: id, target_lesson_title: title } = record
  return [...lessons, { id, title: assigned(title), instructors: [] }]
}

/** Who may be in charge in the chosen lesson. */
export function instructorChoices(lessons: MakeupLesson[], lesson: string, record?: Makeup): Person[] {
  const people = lessons.find(({ id }) => String(id) === lesson)?.instructors ?? []
  const own = String(record?.target_lesson_id) === lesson && record?.instructor_id
  if (!own || people.some(({ id }) => String(id) === String(own))) return people
  return [...people, { id: own, name: assigned(record.instructor_name) }]
}
