import type { RouteLocationRaw } from 'vue-router'

type Query = Record<string, unknown>

/** Asks whoever shows a centre's guided start to read it anew. */
export const GETTING_STARTED_CHANGED_EVENT = 'orvena:getting-started-changed'

/** The screen was opened from the guided start and leads back to it. */
export const isGettingStartedQuery = (query: Query) => query.getting_started === '1'

/** The lesson that a new member is to join; empty when the address names none. */
export function readGettingStartedLessonId({ lesson_id: id }: Query): string {
  const isKey = typeof id === 'string' && /^[1-9]\d*$/.test(id) && Number.isSafeInteger(Number(id))
  return isKey ? id : ''
}

export interface GettingStartedStep {
  key: 'lesson' | 'member' | 'enrollment'
  label: string
  done: boolean
  /** Nothing while it can't be taken yet. */
  to?: RouteLocationRaw
}
interface Progress {
  steps: Record<GettingStartedStep['key'], boolean>
  lesson?: { id: number | string } | null
}

/** The way of a new centre to its first attendance; each step leads on to the next. */
export function buildGettingStartedSteps(
  { steps, lesson }: Progress,
  center: string,
  memberTitle = '회원',
): GettingStartedStep[] {
  const id = readGettingStartedLessonId({ lesson_id: String(lesson?.id) })
  const params = { code: String(center) }
  const query = { getting_started: '1' }
  return [
    { key: 'lesson', label: '수업 등록', done: steps.lesson, to: { name: 'LessonCreate', params, query } },
    {
      key: 'member',
      label: `${memberTitle} 등록`,
      done: steps.member,
      to: { name: 'MemberCreate', params, query: id ? { ...query, lesson_id: id } : query },
    },
    {
      key: 'enrollment',
      label: '수강 수업 설정',
      done: steps.enrollment,
      to: id ? { name: 'LessonMemberSchedule', params: { ...params, id }, query } : undefined,
    },
  ]
}
