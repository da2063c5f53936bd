import { sendEvent } from '@/core/events'
import { answerFields, readRefusal, sentencesOf } from '@/core/refusal'
import { listOf } from '@/utils/listOf'
import type { Lesson, LessonKey, LessonState } from './lessons'
import type { MemberKey } from './members'
import { request } from './request'

export type RegistrationStatus = 'pending' | 'confirmed' | 'waitlisted' | 'cancel_requested' | 'cancelled'
export type RegistrationAction = 'approve' | 'reject' | 'promote' | 'approve_cancel' | 'cancel'

/** One member's sign-up for one lesson. */
export interface LessonRegistration {
  id: number | string
  member_id: MemberKey
  member_name: string
  status: RegistrationStatus
  /** Origin of the sign-up: the member's account, the centre, or the roster ("existing"). */
  source: 'member' | 'staff' | 'existing'
  /** The chosen time, as text from the server. */
  time_label?: string
  applicant_name?: string
  created_at: string
  /** Why it was rejected or cancelled. */
  cancel_reason?: string
  /** Payment for the sign-up. */
  payment_detail_id?: number | string | null
  payment_status?: string
}

/** A lesson with the sign-ups and permissions of the signed-in account. */
export interface LessonApplicationView extends Lesson {
  /** Whether the account may see the list of sign-ups. */
  can_attend?: boolean
  /** Whether the account may decide on sign-ups. */
  can_manage?: boolean
  my_registrations?: LessonRegistration[]
  eligible_member_ids?: MemberKey[]
}

/** Options for choosing lessons, members and instructors. */
export interface LessonApplicationOptions {
  can_manage?: boolean
  members?: { id: MemberKey; name: string }[]
  instructors?: { id: number | string; name: string; status?: string }[]
  lessons?: { id: number; title: string }[]
}

export interface LessonSchedule {
  dates?: string[]
  lesson_days?: string
  time_slots?: string[]
  slot_end_times?: Record<string, string | null>
}
/** One entry of a lesson's history. */
export interface LessonApplicationLog {
  action: string
  detail?: {
    member_name?: string
    /** Values before and after the change: states, statuses or schedules. */
    before?: string | LessonSchedule
    after?: string | LessonSchedule
    status?: string
    /** Won */
    amount?: number
    fee?: number
    reason?: string
    by_staff?: boolean
  }
  created_at: string
  actor_name?: string
}

/** Returns the message for a failed request: the server's first sentence, or `fallback`. */
export async function lessonErrorMessage(
  error: unknown,
  fallback = '요청을 처리하지 못했습니다. 다시 시도해 주세요.',
) {
  const { text } = await readRefusal(error, '')
  return text ? (sentencesOf(answerFields(error))[0] ?? text) : fallback
}

const path = (lesson: LessonKey) => `/lesson/${encodeURIComponent(lesson)}/applications/`

export const lessonApplications = {
  options: (center: string, signal?: AbortSignal) =>
    request.get<LessonApplicationOptions>(center, '/lesson/application-options/', { signal }),
  detail: (center: string, lesson: LessonKey, signal?: AbortSignal) =>
    request.get<LessonApplicationView>(center, path(lesson), { signal }),
  state: (center: string, lesson: LessonKey, state: LessonState) =>
    write(center, `${path(lesson)}state/`, { state }),
  register: (center: string, lesson: LessonKey, member: MemberKey, timeSlot?: number | string | null) =>
    write(center, `${path(lesson)}register/`, { member_id: member, time_slot_id: timeSlot || null }),
  registrations: async (center: string, lesson: LessonKey, signal?: AbortSignal) =>
    listOf<LessonRegistration>(await request.get(center, `${path(lesson)}registrations/`, { signal })),
  logs: async (center: string, lesson: LessonKey, signal?: AbortSignal) =>
    listOf<LessonApplicationLog>(await request.get(center, `${path(lesson)}logs/`, { signal })),
  action: (
    center: string,
    lesson: LessonKey,
    registration: LessonRegistration['id'],
    action: RegistrationAction,
    reason = '',
  ) =>
    write(center, `${path(lesson)}registrations/${encodeURIComponent(registration)}/action/`, {
      action,
      reason,
    }),
  /** Downloads the sign-ups as a file that the server has created. */
  export: (center: string, lesson: LessonKey, signal?: AbortSignal) =>
    request.get<Blob>(center, `${path(lesson)}export/`, { responseType: 'blob', signal }),
}

/** Sends a change and has the members' menu updated, which depends on their sign-ups. */
async function write(center: string, address: string, body: object) {
  const answer = await request.post<unknown>(center, address, body)
  sendEvent('member-navigation-changed', { code: center })
  return answer
}
