import { timeSlotLabel } from '@/api/lessonApplicationHelpers'
import { timesOfLesson } from '@/api/lessonWeek'
import type { Lesson } from '@/api/lessons'
import type { Tag } from '@/api/tags'
import { WEEKDAYS } from '@/utils/dates'

/** A lesson with its texts for display, sorting and search. */
export interface LessonRow extends Lesson {
  tags: Tag[]
  /** Start times, with the end time if there is one. */
  lesson_times: string[]
  /** The days as stored, including values that aren't weekdays. */
  days: string[]
  instructor_names: string[]
  display_instructor_detail: string
  display_day_summary: string
  display_day_detail: string
  display_time_summary: string
  display_tag_detail: string
  display_period: string
  info: string
}

export function lessonRow(lesson: Lesson): LessonRow {
  const { lesson_days, timeslots, instructors, start_day: first, end_day: last } = lesson
  const tags = lesson.tags ?? []
  const times = timeslots?.length ? timeslots.map(timeSlotLabel) : timesOfLesson(lesson)
  const parts = typeof lesson_days === 'string' ? lesson_days.split(',') : (lesson_days ?? [])
  const days = parts.map((day) => day.trim()).filter(Boolean)
  const names = (instructors ?? []).map(({ name }) => name?.trim() ?? '').filter(Boolean)
  return {
    ...lesson,
    tags,
    lesson_times: times,
    days,
    instructor_names: names,
    display_instructor_detail: listed('담당자', names),
    display_day_summary: days.join('·'),
    display_day_detail: listed('수업 요일', days),
    display_time_summary: times.join(' / '),
    display_tag_detail: listed(
      '태그',
      tags.map(({ name }) => name),
    ),
    display_period: first || last ? `${first ?? ''} ~ ${last ?? ''}`.trim() : '',
    info: [lesson.title, lesson.memo].filter(Boolean).join(' '),
  }
}

const listed = (label: string, names: string[]) => (names.length ? `${label}: ${names.join(', ')}` : '')

/** Weekdays on which any of the lessons is held. */
export function heldDays(lessons: LessonRow[]) {
  const held = new Set(lessons.flatMap(({ days }) => days))
  return WEEKDAYS.filter((day) => held.has(day))
}

/** Removes duplicates by ID. */
const distinct = <Item extends { id: number | string }>(items: Item[]) => [
  ...new Map(items.map((item) => [String(item.id), item])).values(),
]
export const tagsOfLessons = (lessons: LessonRow[]) => distinct(lessons.flatMap(({ tags }) => tags))

const korean = new Intl.Collator('ko')
/** Returns the instructors of the lessons, sorted by name. The first name found for a person is used. */
export function instructorsOfLessons(lessons: LessonRow[]) {
  const named = lessons
    .flatMap(({ instructors }) => instructors ?? [])
    .map(({ id, name }) => ({ id, name: name?.trim() ?? '' }))
    .filter(({ id, name }) => String(id ?? '') && name)
  return distinct(named.toReversed()).sort((a, b) => korean.compare(a.name, b.name))
}
