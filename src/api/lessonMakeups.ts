import type { LessonKey } from './lessons'
import type { MemberKey } from './members'
import { request } from './request'

export type MakeupKey = number | string
export type MakeupStatus = 'pending' | 'scheduled' | 'completed' | 'missed' | 'cancelled'
export type MakeupAction = 'save' | 'attendance' | 'cancel' | 'reopen'

/** When and where a make-up class takes place. Dates are "YYYY-MM-DD", times "HH:mm"; what isn't set yet is empty. */
interface MakeupTime {
  date?: string | null
  start_time?: string | null
  end_time?: string | null
  target_lesson_title: string
}
/** A class given later to a member for one recorded absence, in the same lesson or in another. */
export interface Makeup extends MakeupTime {
  id: MakeupKey
  status: MakeupStatus
  /** The day of the absence. */
  source_date: string
  source_lesson_title: string
  member_name: string
  target_lesson_id: LessonKey
  instructor_id?: number | string | null
  instructor_name?: string | null
  /** Last day for the make-up class. Empty: no limit. */
  due_date?: string | null
  note?: string
  /** Attendance in the make-up class. The record of the absence doesn't change. */
  attendance_status?: string | null
  revision: number | string
  /** Whether the account may reschedule, reopen and cancel it. */
  can_change_schedule?: boolean
  /** Set only if a single make-up class is loaded. Paged. */
  history?: MakeupHistory
}
export interface MakeupHistory {
  results: MakeupHistoryEntry[]
  /** Present when there is an earlier or a later page. */
  previous?: unknown
  next?: unknown
}
export interface MakeupHistoryEntry {
  id: number | string
  action: string
  actor: string
  created_at: string
  detail: { after?: MakeupTime & { status: string }; reason?: string }
}

export interface MakeupOptions {
  /** Whether new make-up classes can be created. */
  enabled: boolean
  /** Lessons in which a make-up class can take place. */
  lessons: MakeupLesson[]
}
export interface MakeupLesson {
  id: LessonKey
  title: string
  instructors: { id: number | string; name: string }[]
}
/** An absence that may still get a make-up class. */
export interface MakeupAbsence {
  id: number | string
  date: string
  member_name: string
}
interface MakeupPage<Row> {
  results: Row[]
  count: number
}

interface MakeupSchedule {
  target_lesson_id: number
  date: string | null
  start_time: string | null
  end_time: string | null
  instructor_id: number | string | null
  due_date: string | null
  note: string
}
/**
 * Request body of a change. `revision` is the one that the user has seen. `source_id` is the id of the
 * absence, for a new make-up class.
 */
export interface MakeupWrite extends Partial<MakeupSchedule> {
  action: MakeupAction
  operation_id: string
  revision?: number | string
  source_id?: number
  attendance_status?: string
  reason?: string
}

export const MAKEUP_PAGE_SIZE = 30
const MAKEUP_STATUSES: Record<MakeupStatus, string> = {
  pending: '일정 미정',
  scheduled: '예정',
  completed: '완료',
  missed: '보강 결석',
  cancelled: '취소',
}
/** Filters of the list of a lesson's make-up classes. */
export const MAKEUP_PANEL_FILTERS = {
  active: '미완료',
  all: '전체',
  overdue: '기한 지남',
  ...MAKEUP_STATUSES,
} as const
export type MakeupFilter = keyof typeof MAKEUP_PANEL_FILTERS
const ACTIONS: Record<MakeupAction, string> = {
  save: '일정 저장',
  attendance: '출결 기록',
  cancel: '보강 취소',
  reopen: '다시 진행',
}
export const makeupStatusLabel = (status: string) => MAKEUP_STATUSES[status as MakeupStatus] ?? status
export const makeupActionLabel = (action: string) => ACTIONS[action as MakeupAction] ?? action

const path = (lesson: LessonKey) => `/lesson/${encodeURIComponent(lesson)}/makeups/`
const recordPath = (lesson: LessonKey, id: MakeupKey) => `${path(lesson)}${encodeURIComponent(id)}/`

export const lessonMakeupsApi = {
  list: (
    center: string,
    lesson: LessonKey,
    params: { page: number; q: string; status: MakeupFilter },
    signal?: AbortSignal,
  ) => request.get<MakeupPage<Makeup>>(center, path(lesson), { params, signal }),
  options: (center: string, lesson: LessonKey, signal?: AbortSignal) =>
    request.get<MakeupOptions>(center, `${path(lesson)}options/`, { signal }),
  absences: (
    center: string,
    lesson: LessonKey,
    params: { page: number; q: string; member_id?: MemberKey; date?: string },
    signal?: AbortSignal,
  ) => request.get<MakeupPage<MakeupAbsence>>(center, `${path(lesson)}absences/`, { params, signal }),
  detail: (center: string, lesson: LessonKey, id: MakeupKey, historyPage = 1, signal?: AbortSignal) =>
    request.get<Makeup>(center, recordPath(lesson, id), { params: { page: historyPage }, signal }),
  /** Creates a make-up class if `id` is undefined. */
  save: (center: string, lesson: LessonKey, id: MakeupKey | undefined, body: MakeupWrite) =>
    id === undefined
      ? request.post<Makeup>(center, path(lesson), body)
      : request.patch<Makeup>(center, recordPath(lesson, id), body),
}
