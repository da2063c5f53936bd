import type { Makeup, MakeupLesson } from '@/api/lessonMakeups'
import type { LessonKey } from '@/api/lessons'

/** Input of the make-up class dialog. IDs are strings, as selects compare them. */
interface MakeupForm {
  /** ID of the absence. */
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

const timestampOf = (time: string) => Date.parse(`1970-01-01T${time}Z`)
/** Moves the end along with the start, keeping the duration. Clears the end if it would be after midnight. */
export function withStart(
  { start_time: before, end_time: end }: Pick<MakeupForm, 'start_time' | 'end_time'>,
  start_time: string | null | undefined,
) {
  if (!start_time || !before || !end || end <= before) return { start_time: start_time ?? '' }
  const [day, time] = new Date(timestampOf(start_time) + timestampOf(end) - timestampOf(before))
    .toISOString()
    .split('T')
  return { start_time, end_time: day === '1970-01-01' ? time!.slice(0, 'HH:mm'.length) : '' }
}

const assigned = (name: unknown) => `${name} (기존 배정)`

/** Returns the lessons to choose from, including the record's current lesson if it is no longer offered. */
export function lessonChoices(lessons: MakeupLesson[], record?: Makeup): MakeupLesson[] {
  const isOffered = !record || lessons.some(({ id }) => String(id) === String(record.target_lesson_id))
  if (isOffered) return lessons
  const { target_lesson_id: id, target_lesson_title: title } = record
  return [...lessons, { id, title: assigned(title), instructors: [] }]
}

/** Returns the instructors to choose from in the selected lesson, including the record's current one. */
export function instructorChoices(lessons: MakeupLesson[], lesson: string, record?: Makeup): Person[] {
  const people = lessons.find(({ id }) => String(id) === lesson)?.instructors ?? []
  const own = String(record?.target_lesson_id) === lesson && record?.instructor_id
  if (!own || people.some(({ id }) => String(id) === String(own))) return people
  return [...people, { id: own, name: assigned(record.instructor_name) }]
}
