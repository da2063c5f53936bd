import type { RouteLocationRaw } from 'vue-router'

type Query = Record<string, unknown>

/** Event after which every display of a centre's setup guide loads it again. */
export const GETTING_STARTED_CHANGED_EVENT = 'orvena:getting-started-changed'

/** Whether the screen was opened from the setup guide, to which it leads back. */
export const isGettingStartedQuery = (query: Query) => query.getting_started === '1'

/** Returns the lesson that a new member joins, or '' if the address names none. */
export function readGettingStartedLessonId({ lesson_id: id }: Query): string {
  const isKey = typeof id === 'string' && /^[1-9]\d*$/.test(id) && Number.isSafeInteger(Number(id))
  return isKey ? id : ''
}

export interface GettingStartedStep {
  key: 'lesson' | 'member' | 'enrollment'
  label: string
  done: boolean
  /** Missing while the step can't be taken yet. */
  to?: RouteLocationRaw
}
interface Progress {
  steps: Record<GettingStartedStep['key'], boolean>
  lesson?: { id: number | string } | null
}

/** Returns what a new centre has to set up before it can record attendance: steps, each with its page. */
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
