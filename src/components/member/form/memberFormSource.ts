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

/** What the member form was opened for: an existing member, or a new one and the source of its data. */
export interface MemberFormSource {
  center: string
  /** The edited member's key. */
  id?: string
  formRequest?: string
  prospect?: number
  draft?: string
  lessonId: string
  /** Set if the address names a lesson with an invalid id. */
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

/** Returns a key that changes when the address opens another form. An open help article doesn't change it. */
export const memberFormKey = (route: Pick<RouteLocationNormalizedLoaded, 'name' | 'params' | 'query'>) =>
  JSON.stringify([route.name, memberFormSource(route)])

/** The data that fills the form before the user edits it. */
export interface MemberFormStart {
  values: Partial<MemberFormState>
  schedules: MemberLessonSchedule[]
  /** Lists that the server hides from this user: saving them would delete the hidden entries. */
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
