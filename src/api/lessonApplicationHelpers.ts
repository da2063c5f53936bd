import { timestampOf, seoulMinute, weekdayOf } from '@/utils/dates'
import type { RegistrationStatus } from './lessonApplications'
import type { Lesson, LessonState, LessonTimeSlot } from './lessons'

export { formatCount } from '@/utils/count'

/** Labels of lesson states on all screens. */
export const lessonStateOptions: { value: LessonState; label: string }[] = [
  { value: 'draft', label: '임시 저장' },
  { value: 'published', label: '신청 접수' },
  { value: 'closed', label: '접수 마감' },
  { value: 'completed', label: '수업 종료' },
  { value: 'cancelled', label: '수업 취소' },
]
export const registrationStatusLabels: Record<RegistrationStatus, string> = {
  pending: '승인 대기',
  confirmed: '수강 확정',
  waitlisted: '정원 대기',
  cancel_requested: '취소 요청',
  cancelled: '취소 완료',
}

/** Says that a member who no longer attends still takes up a place. `whose` names the member, and the lesson if needed. */
export const keptPlaceText = (whose: string) =>
  `${whose} 신청은 아직 수강 확정입니다. 신청 관리에서 취소해야 자리가 비워집니다.`

type SignUpState = Pick<Lesson, 'state' | 'registration_enabled' | 'registration_open' | 'opens_at'>

/** Returns a short label that says whether people can sign up for the lesson. */
export function registrationStateLabel(lesson?: SignUpState | null): string {
  if (!lesson) return ''
  const { state = '', registration_enabled: isEnabled, registration_open: isOpen, opens_at: opening } = lesson
  const label = lessonStateOptions.find(({ value }) => value === state)?.label ?? state
  if (state === 'completed' || state === 'cancelled') return label
  if (isEnabled === false) return '신청받지 않음'
  if (state !== 'published') return label
  if (isOpen) return '접수 중'
  return timestampOf(opening) > Date.now() ? '접수 예정' : '접수 마감'
}

/** Returns "09:00 ~ 10:30", or only the start if there is no end. */
export const timeSlotLabel = ({ time, end_time: end }: Pick<LessonTimeSlot, 'time' | 'end_time'>) =>
  [time, end]
    .map((text) => text?.slice(0, 5))
    .filter(Boolean)
    .join(' ~ ')

/** Returns "3월 5일" for a text that begins with "2026-03-05". */
const monthAndDay = (text: string) => `${Number(text.slice(5, 7))}월 ${Number(text.slice(8, 10))}일`
/** Returns "3월 5일 (목)" for a text that begins with "2026-03-05", or "미정" without one. */
export const lessonDateLabel = (date?: string | null) =>
  date ? `${monthAndDay(date)} (${weekdayOf(date.slice(0, 10))})` : '미정'

export const applicationDateTimeLabel = (moment?: string | null) => {
  const minute = seoulMinute(moment)
  return minute ? `${monthAndDay(minute)} ${minute.slice(-'HH:mm'.length)}` : '제한 없음'
}
