import type { RouteLocationNormalizedLoaded } from 'vue-router'
import { readFormRegistration } from '@/api/memberEntry'
import { readMember, type MemberLessonSchedule } from '@/api/members'
import { getProspect } from '@/api/prospects'
import {
  memberValues,
  prospectValues,
  registrationValues,
  type MemberFormState,
} from '@/components/shared/person-form/memberFormState'
import { withholdsTags } from '@/components/shared/person-form/usePersonForm'
import { isGettingStartedQuery, readGettingStartedLessonId } from '@/utils/gettingStarted'
import { copySchedule } from '../lessonSchedules'

/** What the member form was opened for: a member to edit, or a new one and where its data come from. */
export interface MemberFormSource {
  center: string
  /** The edited member's key. */
  id?: string
  formRequest?: string
  prospect?: number
  draft?: string
  lessonId: string
  /** The address names a lesson, but not a valid one. */
  isLessonRefused: boolean
  isGettingStarted: boolean
}

export function memberFormSource({
  params,
  query,
}: Pick<RouteLocationNormalizedLoaded, 'params' | 'query'>): MemberFormSource {
  const center = String(params.code)
  if (params.id) {
    return { center, id: String(params.id), lessonId: '', isLessonRefused: false, isGettingStarted: false }
  }
  const text = (name: string) => (typeof query[name] === 'string' && query[name]) || undefined
  const formRequest = text('form_request')
  const prospect = (!formRequest && Number(text('prospect'))) || undefined
  const lessonId = readGettingStartedLessonId(query)
  return {
    center,
    formRequest,
    prospect,
    draft: formRequest || prospect ? undefined : text('ai_draft'),
    lessonId,
    isLessonRefused: !lessonId && 'lesson_id' in query,
    isGettingStarted: isGettingStartedQuery(query),
  }
}

/** Another key is another form; a help article over the form is none. */
export const memberFormKey = (route: Pick<RouteLocationNormalizedLoaded, 'name' | 'params' | 'query'>) =>
  JSON.stringify([route.name, memberFormSource(route)])

/** What fills the form before the user does. */
export interface MemberFormStart {
  values: Partial<MemberFormState>
  schedules: MemberLessonSchedule[]
  /** The record tells this user nothing of them: nobody can add one without losing the others. */
  withheld?: { tags: boolean; schedules: boolean }
  revision?: number
}

export async function readMemberFormStart(
  { center, id, formRequest, prospect }: MemberFormSource,
  signal: AbortSignal,
): Promise<MemberFormStart> {
  if (id) {
    const member = await readMember(center, id, signal)
    const withheld = {
      tags: withholdsTags(member),
      schedules: !Array.isArray(member.lesson_schedules),
    }
    const schedules = withheld.schedules ? [] : member.lesson_schedules!
    return { values: memberValues(member), schedules: schedules.map(copySchedule), withheld }
  }
  if (formRequest) {
    const { fields, revision } = await readFormRegistration(center, formRequest, signal)
    if (!fields || !Number.isInteger(revision)) throw new Error('No registration data')
    return { values: registrationValues(fields), schedules: [], revision }
  }
  return { values: prospectValues(await getProspect(center, prospect!, signal)), schedules: [] }
}
