/*
 * Chooses the one sentence of advice that fits the user's rights, the exam's state and the stage.
 * The checks run from general to specific, and the first match wins.
 */
import type { RankExam } from './records'
import type { RankExamStage, ResultAction } from './stages'

/**
 * `satisfies` makes a missing or surplus action a type error.
 */
const RESULTS = {
  finalize: '채점이 끝난 관원부터 확정할 수 있습니다. 대상과 판정을 먼저 확인합니다.',
  publish: '확정한 결과를 보호자 화면에서 미리 보고 공개하세요. 알림은 별도로 보냅니다.',
  notify: '보호자가 결과를 볼 수 있습니다. 필요하면 앱 알림이나 문자로 안내하세요.',
} satisfies Record<ResultAction, string>

/** Returns a sentence that tells the user what to do next. */
export function guidanceOf(at: {
  exam: RankExam
  stage: RankExamStage
  canManage: boolean
  isReady: boolean
  hasRubrics: boolean
  isScored: boolean
  nextAction?: ResultAction
}) {
  const { exam, stage, isReady, nextAction } = at
  const isDraft = exam.state === 'draft'
  // Comes first, so users who can't manage the exam get the same sentence at every stage, even for
  // a cancelled exam.
  if (!at.canManage) return '조회 권한으로 심사 기록을 확인합니다.'
  if (exam.state === 'cancelled') return '취소한 심사입니다. 지난 기록을 확인할 수 있습니다.'
  if (stage === 'prepare') {
    if (!isDraft) return '준비할 때 정한 급수·평가표·담당자를 확인하세요.'
    if (!isReady)
      return at.hasRubrics
        ? '합격 후 바뀔 급수 태그의 순서를 먼저 정해 주세요.'
        : '대상자를 추가하려면 평가표를 먼저 준비해 주세요.'
    return exam.entries.length
      ? '급수·평가표·담당자를 확인한 뒤 채점을 시작하세요.'
      : '심사를 볼 관원을 추가해 주세요.'
  }
  if (stage === 'score') {
    if (isDraft) return '관리자가 채점을 시작하면 담당 관원을 평가할 수 있습니다.'
    return at.isScored
      ? '채점을 마쳤습니다. 관리자가 결과를 확정하면 승급과 공개를 진행할 수 있습니다.'
      : '출석과 평가를 입력하세요. 채점 완료 후에도 확정 전까지 수정할 수 있습니다.'
  }
  // Reached only in the results stage; without a next action, it says what must happen first.
  return nextAction ? RESULTS[nextAction] : '채점을 완료한 관원이 있으면 결과를 확정할 수 있습니다.'
}
