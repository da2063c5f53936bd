import {
  formatCount,
  lessonDateLabel,
  lessonStateOptions,
  registrationStatusLabels,
  timeSlotLabel,
} from '@/api/lessonApplicationHelpers'
import type { LessonApplicationLog, LessonSchedule } from '@/api/lessonApplications'

/** Titles of history entries, by event. */
const applicationLogTitles: Record<string, string> = {
  created: '수업 등록',
  updated: '수업 정보 수정',
  schedule_changed: '수업 일정 변경',
  state_changed: '수업 상태 변경',
  registered: '수업 신청',
  promote: '대기자 수강 확정',
  cancel: '신청 취소',
  approve_cancel: '취소 처리 완료',
  approve: '신청 승인',
  reject: '신청 반려',
  lesson_cancelled: '수업 취소에 따른 신청 처리',
  event_cancelled: '수업 취소에 따른 신청 처리',
  payment_recorded: '수납 등록',
  roster_linked: '수강 명단 연결',
  roster_confirmed: '직원 수강 등록',
}

const lessonStates: Record<string, string> = Object.fromEntries(
  lessonStateOptions.map(({ value, label }) => [value, label]),
)

export function applicationLogTitle({ action, detail }: LessonApplicationLog) {
  if (action === 'registered' && detail?.by_staff) return '직원 신청자 추가'
  if (action === 'cancel' && detail?.after === 'cancel_requested') return '신청 취소 요청'
  return applicationLogTitles[action] ?? '수업 변경'
}

export function applicationLogDescription(log: LessonApplicationLog) {
  const { before, after, reason } = log.detail ?? {}
  const text =
    log.action === 'schedule_changed'
      ? `${scheduleText(before as LessonSchedule)} → ${scheduleText(after as LessonSchedule)}`
      : changeText(log)
  return [text, reason].filter(Boolean).join('\n') || '—'
}

function changeText({ action, detail }: LessonApplicationLog) {
  const { member_name, before, after, status, amount, fee } = detail ?? {}
  const labels: Record<string, string> = action === 'state_changed' ? lessonStates : registrationStatusLabels
  const labelOf = (value: unknown) => labels[String(value)] ?? String(value)
  const step =
    before && after
      ? `${labelOf(before)} → ${labelOf(after)}`
      : status && (registrationStatusLabels[status as never] ?? lessonStates[String(status)] ?? status)
  const paid = amount ?? fee
  const money = paid != null && (Number(paid) ? `${formatCount(paid)}원` : '무료')
  return [member_name, step, money].filter(Boolean).join(' · ')
}

function scheduleText(schedule?: LessonSchedule | null) {
  const { dates, lesson_days, time_slots, slot_end_times } = schedule ?? {}
  const days = dates?.length ? dates.map(lessonDateLabel).join(', ') : lesson_days?.replaceAll(',', '·')
  const times = time_slots
    ?.map((time) => timeSlotLabel({ time, end_time: slot_end_times?.[time] }))
    .join(', ')
  return [days, times].filter(Boolean).join(' · ') || '일정 미지정'
}
