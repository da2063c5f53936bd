import { copyOf } from '@/utils/copyOf'
import { createRequestId } from '@/utils/requestIdentity'
import type {
  EvaluationAnswer,
  EvaluationAnswers,
  EvaluationItem,
  EvaluationItemOption,
  EvaluationResult,
  EvaluationSchema,
  EvaluationScore,
  PublishVisibility,
} from './records'

export const cloneEvaluationData = copyOf

export const createEvaluationOption = (label = ''): EvaluationItemOption => ({
  value: createRequestId(),
  label,
  description: '',
})
export const createEvaluationOptions = () => ['보완 필요', '잘함'].map(createEvaluationOption)

export const createEvaluationItem = (): EvaluationItem => ({
  id: createRequestId(),
  name: '',
  description: '',
  type: 'score',
  max: 10,
  required: true,
  allow_na: false,
  options: createEvaluationOptions(),
})

export const createEvaluationSchema = (): EvaluationSchema => ({
  name: '',
  description: '',
  show_total: true,
  items: [createEvaluationItem()],
})

export const isUnanswered = (answer: EvaluationAnswer | null | undefined) =>
  answer?.value == null || answer.value === ''

/** Returns an answer as text. */
export function evaluationAnswerText(item: EvaluationItem, answer: EvaluationAnswer | null | undefined) {
  if (answer?.na) return '해당 없음'
  if (isUnanswered(answer)) return '미평가'
  const value = answer!.value!
  if (item.type === 'score') return `${value} / ${item.max}점`
  if (item.type === 'text') return value
  return item.options?.find((option) => option.value === value)?.label || value
}

/** Converts to whole hundredths, so that sums are exact. */
const hundredths = (value: unknown) => Math.round(Number(value) * 100)

/** Returns the total of the items scored so far, or `undefined` if there are none. */
export function calculateEvaluationScore(
  { items }: Pick<EvaluationSchema, 'items'>,
  answers: EvaluationAnswers,
): EvaluationScore | undefined {
  const scored = items.filter(({ id, type }) => {
    const answer = answers[id]
    return type === 'score' && !answer?.na && !isUnanswered(answer) && Number.isFinite(Number(answer!.value))
  })
  const points = scored.reduce((sum, { id }) => sum + hundredths(answers[id]!.value), 0)
  const maximum = scored.reduce((sum, { max }) => sum + hundredths(max), 0)
  if (!maximum) return undefined
  return {
    total: points / 100,
    maximum: maximum / 100,
    normalized: Math.round((points / maximum) * 10_000) / 100,
  }
}

/** Removes the parts of a result that families won't see. */
export function applyPublishVisibility(
  result: EvaluationResult,
  { items, comments, overall }: PublishVisibility,
): EvaluationResult {
  const shown = cloneEvaluationData(result)
  if (!items)
    Object.assign(shown, { snapshot: { ...shown.snapshot, items: [] }, answers: {}, calculation: {} })
  else if (!comments) for (const answer of Object.values(shown.answers)) answer.comment = ''
  if (!overall) shown.summary = shown.praise = shown.next_goal = ''
  return shown
}
