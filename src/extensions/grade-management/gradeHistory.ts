/*
 * Puts recorded history events into words, with a label for the action and a "before → after" line
 * for each change. Fields of the exam or entry come first in the order of `FIELDS`, then the
 * scores of subjects that the exam still has. Values that did not change are left out.
 */
import { labelIn } from '@/utils/labelIn'
import { sameValue } from '@/utils/sameValue'
import { formatGradeScore, formatGradeValue } from './grades'
import {
  GRADE_ENTRY_STATE_LABELS,
  GRADE_EXAM_STATE_LABELS,
  type GradeExam,
  type GradeHistoryEvent,
} from './records'

const ACTIONS = {
  exam_created: '시험 등록',
  exam_updated: '시험 정보 변경',
  exam_copied: '시험 복사',
  exam_close: '입력 마감',
  exam_reopen: '시험 다시 열기',
  exam_cancel: '시험 취소',
  entry_saved: '성적 저장',
  members_added: '대상 회원 추가',
  published: '성적 공개',
  unpublished: '공개 취소',
  notified: '결과 안내',
  imported: '성적 가져오기',
}
const FIELDS = {
  title: '시험명',
  date: '시험일',
  comment: '개인 의견',
  internal_note: '내부 메모',
  state: '상태',
} as const

/**
 * An action without a label here still gets the general text.
 */
export const historyActionLabel = ({ action }: GradeHistoryEvent) => labelIn(ACTIONS, action) ?? '기록 변경'

/** Describes an event's changes: one line for each field, and for each subject that the exam still has. */
export function historyChangeLines(exam: Pick<GradeExam, 'subjects'>, { data }: GradeHistoryEvent) {
  const before = data.before ?? {}
  const after = data.after ?? {}
  // A field missing from `after` counts as not recorded, not as cleared, so it gives no line.
  const fields = (Object.keys(FIELDS) as (keyof typeof FIELDS)[]).flatMap((field) =>
    field in after && !sameValue(before[field], after[field])
      ? `${FIELDS[field]}: ${textOf(field, before[field])} → ${textOf(field, after[field])}`
      : [],
  )
  const scores = Object.entries(after.answers ?? {}).flatMap(([id, score]) => {
    const subject = exam.subjects.find((one) => one.id === id)
    const earlier = before.answers?.[id]
    // A subject without an earlier score is compared with an empty object and shown as "미입력 → 5 /
    // 100점".
    return subject && !sameValue(earlier ?? {}, score)
      ? `${subject.name}: ${formatGradeScore(subject, earlier)} → ${formatGradeScore(subject, score)}`
      : []
  })
  return [...fields, ...scores]
}

function textOf(field: keyof typeof FIELDS, value: unknown) {
  // Events of entries and of exams share the key `state`, so both label lists are tried, entries
  // first. A state in neither list is shown as its raw value.
  const state =
    field === 'state' && (labelIn(GRADE_ENTRY_STATE_LABELS, value) ?? labelIn(GRADE_EXAM_STATE_LABELS, value))
  return state || formatGradeValue(value)
}
