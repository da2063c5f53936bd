import type { PagedListPage } from '@/core/tableTypes'
import { dottedDate, todayInSeoul } from '@/utils/dates'
import { listOf } from '@/utils/listOf'
import { isOffDate } from './lessonWeek'
import type { Member } from './members'
import { request } from './request'
import type { Tag } from './tags'

export type LessonKey = number | string
export type LessonState = 'draft' | 'published' | 'closed' | 'completed' | 'cancelled'

/** Whether the centre has closed the lesson for good. Only this decides what can still be done with its sign-ups. */
export const isFinished = ({ state }: { state?: string }) => state === 'completed' || state === 'cancelled'
/**
 * Whether the lesson is no longer held: it was closed, or its last day has passed. Nobody can join it, and it is left out of a
 * day's lessons.
 */
export const isOver = (lesson: Pick<Lesson, 'state' | 'end_day'>, today: string) =>
  isFinished(lesson) || (!!lesson.end_day && lesson.end_day < today)
type Period = Pick<Lesson, 'state' | 'start_day' | 'end_day' | 'schedule_mode' | 'dates'>
/**
 * Returns a message if the lesson is over by this day. A lesson that the centre has closed is over from today on: the date of
 * closing isn't known.
 */
export function endedText({ state, end_day }: Period, day: string) {
  if (end_day && end_day < day) return `${dottedDate(end_day)}에 끝난 수업입니다.`
  if (!isFinished({ state }) || day < todayInSeoul()) return ''
  return state === 'cancelled' ? '취소한 수업입니다.' : '종료한 수업입니다.'
}
/** Tells why a lesson isn't held on a day: the day lies outside of its period, or isn't one of its dates. */
export function notHeldText(lesson: Period, day: string) {
  const ended = endedText(lesson, day)
  if (ended) return ended
  if (lesson.start_day && lesson.start_day > day)
    return `${dottedDate(lesson.start_day)}에 시작하는 수업입니다.`
  return isOffDate(lesson, day) ? `${dottedDate(day)}에는 진행하지 않는 수업입니다.` : ''
}

/** Start time of a lesson, with its number of places, as the server returns it. */
export interface LessonTimeSlot {
  id?: number | string
  /** "HH:mm" or "HH:mm:ss", also for `end_time`. */
  time: string
  end_time?: string | null
  capacity?: number | null
  remaining_places?: number | null
}

/** How members and guardians sign up for a lesson. Times are ISO strings; `null`: no limit. */
interface LessonRegistrationSettings {
  registration_enabled: boolean
  /** "manual": an application waits until the centre approves it. */
  approval_mode: 'auto' | 'manual'
  /** Whether places count for the whole lesson or for each start time. */
  capacity_mode: 'lesson' | 'time_slot'
  capacity: number | null
  /** Number of places by start time. */
  slot_capacities: Record<string, number | null>
  allow_waitlist: boolean
  /** "lessons": only members of one of the target lessons. */
  audience: 'all' | 'lessons'
  target_lesson_ids: LessonKey[]
  opens_at: string | null
  closes_at: string | null
  cancel_until: string | null
}

/** Figures of the sign-ups. Lists return them in `counts`, a single lesson in its own fields. */
interface LessonCounts {
  registration_open?: boolean
  opens_at?: string | null
  confirmed_count?: number
  waitlisted_count?: number
  pending_count?: number
  remaining_places?: number | null
}

export interface Lesson extends Partial<LessonRegistrationSettings>, LessonCounts {
  id: number
  title: string
  /** Note on the lesson, which members and guardians can read. */
  memo?: string
  tags?: Tag[]
  instructors?: { id: number | string; name?: string }[]
  state?: LessonState
  /** "dates": held on the listed dates instead of weekly. */
  schedule_mode?: 'weekly' | 'dates'
  /** Weekday letters, or one text with commas between them. */
  lesson_days?: string[] | string | null
  /** "YYYY-MM-DD", also for `start_day` and `end_day`. */
  dates?: string[]
  start_day?: string | null
  end_day?: string | null
  /** Start times, "HH:mm" */
  lesson_times?: string[] | null
  /** Start times in older responses: "HH:mm" texts, or objects with "HH:mm:ss". */
  time_slots?: (string | { time: string })[] | null
  /** End time by start time. */
  slot_end_times?: Record<string, string | null>
  /** Only in older records: end of all start times that have no end of their own. */
  end_time?: string | null
  timeslots?: LessonTimeSlot[]
  makeup_enabled?: boolean
  reservation_enabled?: boolean
  reservation_available?: boolean
  has_reservation_history?: boolean
  has_registrations?: boolean
  /** Minutes after the check-in during which the kiosk accepts no departure. */
  quick_leave_min_minutes?: number
  counts?: LessonCounts
}

/** Request body of a lesson. Keys of tags and employees are text. */
export interface LessonBody extends LessonRegistrationSettings {
  title: string
  memo: string
  tag_ids: string[]
  instructor_ids: string[]
  schedule_mode: 'weekly' | 'dates'
  /** Weekday letters with commas between them. */
  lesson_days: string
  dates: string[]
  start_day: string | null
  end_day: string | null
  time_slots: string[]
  slot_end_times: Record<string, string | null>
  end_time: null
  /** Opens the sign-up of a lesson that is still a draft, for its sign-up period. */
  publish_registration: boolean
  center_code: string
  operation_settings?: LessonOperationChanges
  /** The user has confirmed the server's question about the changed schedule. */
  confirm_schedule_change?: true
}

/** Settings for the reservations and make-up classes of one lesson. */
export interface LessonOperationSettings {
  can_manage: boolean
  makeup: { enabled: boolean; available: boolean; has_history: boolean }
  reservation: {
    enabled: boolean
    available: boolean
    has_history: boolean
    /** Hours before the lesson until which a reservation can be changed or cancelled. Default: 24. */
    cancel_hours?: number | null
    revision: number | string
  }
}
export interface LessonOperationChanges {
  makeup?: { enabled: boolean; previous: boolean }
  reservation?: { enabled: boolean; cancel_hours: number; revision: number | string }
}

/** Learning tools of each lesson, and the account's permissions for them. */
export interface LessonToolSelection {
  lessons: { id: number; title: string }[]
  /** Tool ids by lesson key. */
  selected: Record<string, string[]>
  /** Whether the centre has switched on a tool, by tool id. */
  enabled: Record<string, boolean>
  /** Whether the account may open a tool, by tool id. */
  accessible: Record<string, boolean>
  is_admin: boolean
}
export interface LessonFeatureChanges {
  lesson_id: LessonKey
  tools?: string[]
  operation_settings?: LessonOperationChanges
}
export interface LessonMember {
  id: number | string
  name: string
}

const path = (id: LessonKey) => `/lesson/${encodeURIComponent(id)}/`
/** Path of a lesson's members, for `usePagedList`. */
export const lessonMembersPath = (id: LessonKey) => `${path(id)}members/`
/** Returns everybody who is enrolled in a lesson, including former members. */
export const listLessonMembers = async (center: string, id: LessonKey, signal?: AbortSignal) => {
  const params = { paged: 1, page: 1, page_size: -1 }
  return (await request.get<PagedListPage<Member>>(center, lessonMembersPath(id), { params, signal })).results
}
const operationsPath = (id?: LessonKey) => `${id === undefined ? '/lesson/' : path(id)}operation-settings/`
const TOOLS = '/tools/lesson-tools/'

export const listLessons = (center: string, signal?: AbortSignal) =>
  request.get<Lesson[]>(center, '/lesson/', { signal })
/** Returns the lessons of the signed-in employee. */
export async function listOwnLessons(center: string, signal?: AbortSignal) {
  const answer = await request.get<Lesson[] | { items?: Lesson[]; lessons?: Lesson[] }>(
    center,
    '/lesson/mine/',
    { signal },
  )
  return Array.isArray(answer) ? answer : (answer?.items ?? answer?.lessons ?? [])
}
/** Returns the lessons whose attendance the signed-in employee may see. */
export const listAttendanceLessons = async (center: string, signal?: AbortSignal) =>
  listOf<Lesson>(await request.get(center, '/lesson/attendance-options/', { signal }))
export const readLesson = (center: string, id: LessonKey, signal?: AbortSignal) =>
  request.get<Lesson>(center, path(id), { signal })
export const createLesson = (center: string, body: LessonBody) =>
  request.post<{ id: number }>(center, '/lesson/create/', body)
/** `body` may contain only the changed fields. */
export const changeLesson = (
  center: string,
  id: LessonKey,
  body: Partial<LessonBody> & { quick_leave_min_minutes?: number },
) => request.put<{ id?: number }>(center, `${path(id)}update/`, body)
export const deleteLesson = (center: string, id: LessonKey) => request.delete(center, `${path(id)}delete/`)

/** Returns the defaults for a new lesson if `id` is undefined. */
export const readLessonOperations = (center: string, id?: LessonKey, signal?: AbortSignal) =>
  request.get<LessonOperationSettings>(center, operationsPath(id), { signal })

export const readLessonTools = (center: string, signal?: AbortSignal) =>
  request.get<LessonToolSelection>(center, TOOLS, { signal })
export const listLessonToolMembers = async (center: string, lessonIds: LessonKey[], signal?: AbortSignal) =>
  listOf<LessonMember>(
    (
      await request.get<{ members?: unknown }>(center, TOOLS, {
        params: { members: 1, lesson_ids: lessonIds },
        signal,
      })
    ).members,
  )
export const changeLessonFeatures = (center: string, changes: LessonFeatureChanges) =>
  request.patch<LessonToolSelection & { operation_settings?: LessonOperationSettings }>(
    center,
    TOOLS,
    changes,
  )
