import type { LessonKey } from './lessons'
import type { MemberKey } from './members'
import { request } from './request'

/** When one member attends a weekly lesson. */
export interface LessonEnrollment {
  member_id: MemberKey
  /** Weekday letters; with none of them the member doesn't attend. */
  attendance_days: string[]
  /** Start time by weekday letter, "HH:mm"; empty if none is chosen. */
  time_slot_map: Record<string, string>
}
/** A member who may attend the lesson, as the server sends it. */
export interface LessonCandidate extends Partial<LessonEnrollment> {
  id?: MemberKey
  name?: string
  member_name?: string
  photo_url?: string | null
  tags_detail?: unknown
  member?: { name?: string; photo_url?: string | null } | null
}

const path = (lesson: LessonKey) => `/lesson/${encodeURIComponent(lesson)}/members/`

export async function listLessonCandidates(center: string, lesson: LessonKey, signal?: AbortSignal) {
  const answer = await request.get<LessonCandidate[]>(center, path(lesson), {
    params: { candidates: 1 },
    signal,
  })
  if (!Array.isArray(answer)) throw new Error('No list of candidates')
  return answer
}
/** Replaces the whole roster: members who are missing in it, or have no days, no longer attend. */
export const changeLessonEnrollments = (center: string, lesson: LessonKey, roster: LessonEnrollment[]) =>
  request.put(center, `${path(lesson)}schedule/`, roster)
