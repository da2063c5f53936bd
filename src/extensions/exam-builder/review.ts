import { textLines } from '@/utils/textLines'
import { toRevisionRefs } from '../shared/revisions'
import type { ExamReviewBody, ExamReviewPreview, ExamReviewStep } from './api'
import { hasChoices } from './questions'
import type { ExamParticipant, ExamQuestion, ExamRecord } from './records'

export const REVIEW_ACTION_LABELS: Record<ExamReviewStep, string> = {
  publish: '결과 공개',
  transfer: '성적 관리에 반영',
  correction: '정답 정정',
  notifications: '시험·결과 안내',
}

type Answered = Pick<ExamQuestion, 'type' | 'choices' | 'solutions'>

/** Returns the accepted answers for editing, one per line. Choices are shown by number. */
export const solutionLines = (question: Answered) =>
  question.solutions
    .map((solution) => {
      const at = hasChoices(question) ? question.choices.findIndex(({ id }) => id === solution) : -1
      return at < 0 ? solution : String(at + 1)
    })
    .join('\n')

/**
 * Parses the edited answers. A number without a choice is sent as typed, and the server reports the error.
 */
export const readSolutions = (question: Answered, text: string) =>
  textLines(text).map((line) => (hasChoices(question) && question.choices[Number(line) - 1]?.id) || line)

/** Initial values for a step after grading. The server reads only the fields that belong to the step. */
export const createReviewBody = (exam: ExamRecord, rows: ExamParticipant[]): ExamReviewBody => ({
  exam_revision: exam.revision,
  participants: toRevisionRefs(rows) as ExamReviewBody['participants'],
  review: false,
  unpublish: false,
  kind: exam.closed ? 'result' : 'exam',
  question_id: exam.paper.questions[0]?.id ?? '',
  solutions: exam.paper.questions[0]?.solutions ?? [],
  all_correct: false,
  recheck_manual: false,
  reason: '',
})

/** Describes the effect of a step on each participant. */
export function reviewLines(
  step: ExamReviewStep,
  { results, changes }: ExamReviewPreview,
  distinctName = (_id: string, name: string) => name,
) {
  if (step === 'correction')
    return (changes ?? (results as typeof changes) ?? []).map(({ id, name, before, after, kept_manual }) => ({
      id,
      text: `${distinctName(id, name)} · ${before ?? '미채점'} → ${after ?? '미채점'}점${kept_manual ? ' (수동 점수 유지)' : ''}`,
      comment: '',
    }))
  return (results ?? []).map(({ id, name, score, maximum, comment, review, before, after, changed }) =>
    step === 'transfer'
      ? {
          id,
          text: `${distinctName(id, name)} · ${before?.score ?? '미반영'} → ${after?.score ?? after?.status ?? ''}${changed ? '' : ' (변경 없음)'}`,
          comment: '',
        }
      : {
          id,
          text: `${distinctName(id, name)} · ${score ?? '미채점'} / ${maximum}점${review ? ' · 정답·해설 포함' : ''}`,
          comment: comment ?? '',
        },
  )
}
