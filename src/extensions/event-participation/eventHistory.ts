/*
 * Turns the data of a history entry into lines of Korean text, and holds the labels for actions
 * and fields. `describeHistoryEntry` compares the values before and after in the order of the
 * field labels, and `textOf` words each value.
 */
import { formatCount } from '@/utils/count'
import { labelIn } from '@/utils/labelIn'
import { sameValue } from '@/utils/sameValue'
import {
  ENTRY_ATTENDANCE_LABELS,
  ENTRY_REGISTRATION_LABELS,
  ENTRY_RESULT_LABELS,
  EVENT_STATE_LABELS,
  type EventHistoryRecord,
} from './records'

export const eventHistoryActionLabels = {
  event_created: '행사 등록',
  event_updated: '행사 수정',
  event_complete: '행사 마무리',
  event_cancel: '행사 취소',
  event_reopen: '행사 다시 열기',
  people_added: '참가자 추가',
  team_saved: '팀 저장',
  entry_created: '참가 항목 추가',
  entry_updated: '참가·결과 수정',
  fee_recorded: '참가비 확인',
  document_linked: '서류 확인',
  result_published: '결과 공개',
  notified: '앱 알림함 안내',
  event_copied: '행사 복사',
  imported: '파일 가져오기',
  attachment_added: '자료 추가',
  attachment_removed: '자료 삭제',
}
/** Labels of the changed fields, in the order of their display. */
export const eventHistoryFieldLabels = {
  title: '행사명',
  start_date: '시작일',
  end_date: '종료일',
  deadline: '접수 마감',
  location: '장소',
  organizer: '주최',
  owner_name: '담당자',
  description: '안내',
  content: '참가 내용',
  name: '참가자·팀',
  division: '부문',
  registration: '접수 상태',
  attendance: '실제 참가',
  result_state: '결과 상태',
  score: '점수',
  rank: '순위',
  awards: '수상명',
  comment: '결과 의견',
  internal_note: '내부 메모',
  state: '행사 상태',
}
/**
 * Fields whose values are codes. Values of other fields are shown as they are.
 */
const VALUES: Record<string, Record<string, string>> = {
  registration: ENTRY_REGISTRATION_LABELS,
  attendance: ENTRY_ATTENDANCE_LABELS,
  result_state: ENTRY_RESULT_LABELS,
  state: EVENT_STATE_LABELS,
}

/** Returns the changes of a history entry, one per line. */
export function describeHistoryEntry({ data }: Pick<EventHistoryRecord, 'data'>) {
  const { before = {}, after = {}, count, name, title, fee } = data ?? {}
  // Only fields present in `after` can give a line, so one found only in `before` is left out. A
  // field that was emptied still counts, because its presence is tested and not its value.
  const changes = Object.entries(eventHistoryFieldLabels).flatMap(([field, label]) =>
    Object.hasOwn(after, field) && !sameValue(before[field], after[field])
      ? `${label}: ${textOf(field, before[field])} → ${textOf(field, after[field])}`
      : [],
  )
  // A count of 0 or an empty name adds no line, while a fee record does even if both amounts are
  // 0.
  const lines = [
    ...changes,
    ...(count ? [`처리 대상: ${count}건`] : []),
    ...(name ? [`대상: ${name}`] : []),
    ...(title ? [`행사: ${title}`] : []),
    ...(fee ? [`받은 금액 ${formatCount(fee.received)}원 · 돌려준 금액 ${formatCount(fee.refunded)}원`] : []),
  ]
  return lines.length ? lines : ['작업을 완료했습니다.']
}

function textOf(field: string, value: unknown) {
  // Null, undefined and an empty list all become empty text, but 0 becomes "0" and is therefore
  // kept.
  const text = Array.isArray(value) ? value.join(' · ') : String(value ?? '')
  // A label comes first, then the plain text; `||` is needed for the last step because empty text
  // must also turn into "없음".
  return labelIn(VALUES[field] ?? {}, value) ?? (text || '없음')
}
