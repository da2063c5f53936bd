import { isFinished } from '@/api/lessons'
import type { MenuTask } from '@/components/common/actionMenu'
import type { LessonRow } from './lessonRows'

/** The account's rights to lessons and their attendance. */
export interface LessonRights {
  isMember: boolean
  canManage: boolean
  /** May choose the features of a lesson. */
  canConfigure: boolean
  canSeeAttendance: boolean
  canTakeAttendance: boolean
}

export type ClosingState = 'completed' | 'cancelled'
const OPEN_STATES = ['draft', 'published', 'closed']

/** Returns whether a lesson can be completed or cancelled. Only lessons with sign-ups can. */
export function canClose(lesson: LessonRow, state: ClosingState) {
  const { state: now = '', registration_enabled: takesSignUps, has_registrations: hasSignUps } = lesson
  const isOpen = (takesSignUps || hasSignUps) && OPEN_STATES.includes(now)
  return Boolean(isOpen) && (state === 'cancelled' || now !== 'draft')
}

const page = (code: string, id: LessonRow['id']) => (name: string) => ({ name, params: { code, id } })

/** Returns the menu entries for a lesson's attendance. `startKiosk` asks how members will check in at the kiosk. */
export function attendanceTasks(
  code: string,
  { id }: LessonRow,
  canTake: boolean,
  startKiosk: () => void,
): MenuTask[] {
  const to = page(code, id)
  const history = { label: '출결 내역', icon: 'i-lucide-calendar-days', to: to('LessonAttendanceList') }
  if (!canTake) return [history]
  return [
    { label: '출석 처리', icon: 'i-lucide-circle-check', to: to('LessonAdminAttendance') },
    { label: '하원 처리', icon: 'i-lucide-log-out', to: to('LessonLeaveProcess') },
    { label: '번호입력 출결', icon: 'i-lucide-grid-3x3', action: startKiosk },
    history,
  ]
}

export function rosterTasks(
  code: string,
  { id }: LessonRow,
  memberTitle: string,
  canManage: boolean,
): MenuTask[] {
  const to = page(code, id)
  const roster = {
    label: `수강 ${memberTitle} 목록`,
    icon: 'i-lucide-users',
    to: to('LessonMemberList'),
  }
  const schedule = {
    label: '개별 스케줄 설정',
    icon: 'i-lucide-calendar-cog',
    to: to('LessonMemberSchedule'),
  }
  return canManage ? [roster, schedule] : [roster]
}

/** Returns the links to a lesson's sign-ups and reservations, for members or staff. */
export function lessonLinks(code: string, lesson: LessonRow, isMember: boolean) {
  const to = page(code, lesson.id)
  const { registration_enabled: takesSignUps, reservation_enabled: takesReservations } = lesson
  const links = []
  const isOver = isFinished(lesson)
  const isClosed = lesson.state === 'closed'
  if ((takesSignUps && !(isMember && isOver)) || lesson.has_registrations)
    links.push({
      label: !isMember ? '신청 관리' : takesSignUps && !isOver && !isClosed ? '신청하기' : '신청 내역',
      icon: 'i-lucide-clipboard-list',
      isOffer: isMember && !isOver && Boolean(lesson.counts?.registration_open ?? lesson.registration_open),
      to: to('LessonApplications'),
    })
  if (lesson.reservation_available && (takesReservations || lesson.has_reservation_history))
    links.push({
      label: !isMember ? '예약 관리' : takesReservations ? '예약하기' : '예약 내역',
      icon: 'i-lucide-calendar-clock',
      isOffer: isMember && Boolean(takesReservations),
      to: to('LessonReservations'),
    })
  return links
}
