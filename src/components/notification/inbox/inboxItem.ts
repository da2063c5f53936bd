import type { RouteLocationRaw } from 'vue-router'
import type { InboxItem } from '@/api/inbox'
import {
  evaluationAlertRoute,
  examAlertRoute,
  gradeAlertRoute,
  isCenterCode,
  reportAlertRoute,
} from '@/api/memberTools'
import { timestampOf, seoulMinute } from '@/utils/dates'
import { labelIn } from '@/utils/labelIn'
import { DIRECTION_LABELS } from '@/utils/rideDirections'

const ALERTS: Record<string, string> = {
  grade: '성적 결과',
  member_report: '회원 리포트',
  evaluation: '평가 결과',
  lesson_registration: '수업 신청',
  attendance: '출석',
  leave: '하원',
  payment: '납부',
  payment_complete: '납부 완료',
  ...DIRECTION_LABELS,
  transport: '차량',
  consult: '상담',
  manual: '안내',
}
const CHANNELS: Record<string, string> = { push: '앱푸시', kakao: '알림톡', sms: '문자', inbox: '앱 알림' }

/** Returns whether this is a notice from the service's operators, not a notification from a centre. */
export const isNotice = ({ kind, source }: Partial<InboxItem>) => kind === 'platform' || source === 'platform'

/** Returns the title, or else the subject. `memberText` inserts the centre's word for its members. */
export const titleOf = ({ title, alert_type }: InboxItem, memberText: (text: string) => string) =>
  title || (alert_type === 'member_report' ? memberText(ALERTS.member_report!) : labelOf(ALERTS, alert_type))
export const senderOf = (item: InboxItem) => (isNotice(item) ? '오르베나' : item.sender || '알림')
export const channelOf = ({ send_type }: InboxItem) => labelOf(CHANNELS, send_type)

const labelOf = (labels: Record<string, string>, value = '') => labelIn(labels, value) ?? (value || '알림')

/** Returns the age for a week, then the date in Korea. */
export function inboxAge(value: unknown, now = Date.now()): string {
  const time = timestampOf(value)
  if (Number.isNaN(time)) return '-'
  const minutes = Math.floor((now - time) / 60_000)
  if (minutes < 1) return '방금'
  if (minutes < 60) return `${minutes}분 전`
  if (minutes < 24 * 60) return `${Math.floor(minutes / 60)}시간 전`
  if (minutes < 7 * 24 * 60) return `${Math.floor(minutes / 60 / 24)}일 전`
  return seoulMinute(value).slice(0, 'YYYY-MM-DD'.length)
}
export const inboxTime = (value: unknown) => seoulMinute(value).replace('T', ' ') || '-'

interface InboxLink {
  label: string
  to: RouteLocationRaw
}
/** Returns the screen that a notification is about, in the centre that sent it. */
export function linkOf(item: InboxItem): InboxLink | undefined {
  if (isNotice(item)) return undefined
  const targets: [string, RouteLocationRaw | undefined][] = [
    ['리포트 보기', reportAlertRoute(item)],
    ['시험 보기', examAlertRoute(item, item.data?.center_code)],
    ['성적 결과 보기', gradeAlertRoute(item)],
    ['평가 결과 보기', evaluationAlertRoute(item)],
    ['신청 내역 보기', signUpRoute(item)],
  ]
  return targets.flatMap(([label, to]) => (to ? [{ label, to }] : []))[0]
}

function signUpRoute({ alert_type, data }: InboxItem): RouteLocationRaw | undefined {
  const { center_code: code, lesson_id: lesson, member_id: member } = data ?? {}
  const isLesson = ['number', 'string'].includes(typeof lesson) && /^[1-9]\d*$/.test(String(lesson))
  if (alert_type !== 'lesson_registration' || !isCenterCode(code) || !isLesson) return undefined
  return {
    path: `/center/${code}/lesson/${lesson}/applications`,
    query: member && typeof member === 'string' ? { member_id: member } : {},
  }
}
