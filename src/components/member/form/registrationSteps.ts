import type { RouteLocationRaw } from 'vue-router'
import type { Lesson } from '@/api/lessons'
import type { MemberKey } from '@/api/members'

/** The facts after a registration that decide the next step. */
export interface Registration {
  center: string
  member: MemberKey
  /** The centre's word for its members. */
  title: string
  /** The lesson for which the form was opened. */
  lesson?: Pick<Lesson, 'id' | 'title'>
  /** Whether any lessons were chosen in the form. `isLessonChosen`: whether `lesson` is one of them. */
  hasSchedules: boolean
  isLessonChosen: boolean
  /** The form was opened for a lesson or from the guided start. */
  isGuided: boolean
  isGettingStarted: boolean
  canManagePayments: boolean
  seesAllMembers: boolean
}
interface NextStep {
  /** Label of the button for the next step. Empty: the button opens the first payment. */
  label: string
  description: string
  target: RouteLocationRaw
}

export const memberListRoute = (center: string) => ({ name: 'MemberList', params: { code: center } })
export const firstPaymentRoute = ({ center, member }: Registration): RouteLocationRaw => ({
  name: 'PaymentCreate',
  params: { code: center },
  query: { member_id: member },
})

export function nextRegistrationStep(registration: Registration): NextStep {
  return registration.isGuided ? guidedStep(registration) : usualStep(registration)
}

function guidedStep({ center, title, lesson, ...known }: Registration): NextStep {
  const { isGettingStarted, isLessonChosen, hasSchedules } = known
  const isPending = lesson && !isLessonChosen
  const params = { code: center }
  const query = isGettingStarted ? { getting_started: '1' } : {}
  const saved = `${title} 정보를 저장했습니다.`
  const description = isPending
    ? `${saved} 수강 설정에서 ${lesson.title}에 연결할 수 있습니다.`
    : hasSchedules
      ? `${title} 정보와 수강 수업을 함께 저장했습니다.`
      : isGettingStarted
        ? `${saved} 시작 안내에서 다음 작업을 확인할 수 있습니다.`
        : `${saved} 수업 목록에서 수강 수업을 설정할 수 있습니다.`
  if (lesson && (isPending || !isGettingStarted)) {
    const target = { name: 'LessonMemberSchedule', params: { ...params, id: lesson.id }, query }
    return { label: '수강 설정', description, target }
  }
  return isGettingStarted
    ? { label: '시작 안내', description, target: { name: 'Dashboard', params, query } }
    : { label: '수업 목록', description, target: { name: 'LessonList', params } }
}

function usualStep({ center, member, title, hasSchedules, ...known }: Registration): NextStep {
  const { canManagePayments, seesAllMembers } = known
  const outlook = canManagePayments
    ? '납부를 받은 경우 납부 등록을 진행하세요.'
    : '등록한 정보를 확인할 수 있습니다.'
  return {
    label: canManagePayments ? '' : seesAllMembers ? '등록 정보 보기' : `${title} 목록`,
    description: hasSchedules
      ? `${title} 정보와 수강 수업을 저장했습니다. ${outlook}`
      : `${title} 정보를 저장했습니다. 수강 수업은 정보 수정의 ‘수업 설정’에서 연결할 수 있습니다.`,
    target: seesAllMembers
      ? { name: 'MemberDetail', params: { code: center, id: member } }
      : memberListRoute(center),
  }
}
