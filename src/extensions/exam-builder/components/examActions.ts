import type { RouteLocationRaw } from 'vue-router'
import {
  PARTICIPANT_STATUS_LABELS,
  type ExamParticipant,
  type ExamRecord,
  type ExamSettings,
  type ParticipantState,
} from '../records'

/** Labels of the actions on an exam or its participants. */
export const EXAM_ACTION_LABELS = {
  open: '배포하기',
  close: '마감하기',
  copy: '시험 복사',
  archive: '보관 상태 변경',
  cancel: '시험 취소',
  delete: '초안 삭제',
  confirm: '채점 확정',
  'paper-submit': '제출 처리',
  absent: '결시 처리',
  exempt: '면제 처리',
  extend: '응시 시간 연장',
  assign: '담당자 변경',
  remove: '대상 제외',
} as const
export type ExamAction = keyof typeof EXAM_ACTION_LABELS

const OF_PARTICIPANTS = new Set<ExamAction>([
  'confirm',
  'paper-submit',
  'absent',
  'exempt',
  'extend',
  'assign',
  'remove',
])
export const isForParticipants = (action: ExamAction) => OF_PARTICIPANTS.has(action)

type Present = Pick<ExamParticipant, 'state' | 'score' | 'confirmed'>
const AWAY: ParticipantState[] = ['absent', 'exempt']
/** States of participants who have submitted or don't have to take the exam. */
export const DONE: ParticipantState[] = ['submitted', ...AWAY]
const areAway = (rows: readonly Pick<ExamParticipant, 'state'>[]) =>
  rows.length > 0 && rows.every(({ state }) => AWAY.includes(state))

/** Whether the action readmits participants who were marked absent or exempt by mistake. */
export const isReadmission = (action: ExamAction, rows: readonly Pick<ExamParticipant, 'state'>[]) =>
  action === 'extend' && areAway(rows)
export const TAKE_BACK = '결시·면제 취소'

/** States that an action doesn't fit. Participants in these states were probably selected by accident. */
const MISFITS: Partial<Record<ExamAction, ParticipantState[]>> = {
  absent: ['active', ...AWAY],
  exempt: ['active', ...AWAY],
  extend: DONE,
  'paper-submit': DONE,
}
/**
 * Returns a function that tells why the action doesn't fit a participant. If all selected participants are
 * absent or exempt, the action is taken as a correction and allowed.
 */
export function createWarningFor(action: ExamAction, rows: readonly Present[]) {
  const states = MISFITS[action] ?? []
  return ({ state }: Present) => {
    const isCorrection = AWAY.includes(state) && state !== action && areAway(rows)
    return states.includes(state) && !isCorrection && PARTICIPANT_STATUS_LABELS[state]
  }
}
/**
 * Returns a function that tells why the server would refuse the action for a participant. With any such participant in the
 * request, it refuses all.
 */
export const createBlockedFor = (action: ExamAction) => (row: Present) => {
  const { state, score, confirmed } = row
  if (action === 'confirm') {
    if (state !== 'submitted') return PARTICIPANT_STATUS_LABELS[state]
    return confirmed ? '이미 확정' : score === null && '미채점'
  }
  return ['absent', 'exempt'].includes(action) && state === 'submitted' && PARTICIPANT_STATUS_LABELS[state]
}

export const EXAM_HISTORY_LABELS = {
  exam_created: '시험 생성',
  draft_saved: '초안 저장',
  open: '시험 배포',
  started: '응시 시작',
  submitted: '답안 제출',
  grade: '점수 저장',
  graded: '채점 변경',
  confirm: '채점 확정',
  published: '결과 공개',
  unpublished: '공개 취소',
  notified: '알림 안내',
  answer_corrected: '정답 정정',
  grade_transferred: '성적 반영',
  close: '응시 마감',
  extend: '시간 연장',
  cancelled: '시험 취소',
  cancel: '취소 처리',
  assign: '담당자 변경',
  absent: '결시 처리',
  exempt: '면제 처리',
  'paper-submit': '종이 답안 제출',
  archive: '보관 변경',
}

export interface ExamActionProps {
  code: string
  exam: ExamRecord
  settings: ExamSettings
  rows: ExamParticipant[]
  action: ExamAction
}
export interface ExamActionEvents {
  /** Emitted after the dialog has closed. The page then opens `target`, or loads its data again if there is none. */
  done: [target?: RouteLocationRaw]
  /** The page's data may be outdated. */
  outdated: []
}
