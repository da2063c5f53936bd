import type {
  EvaluationAnswer,
  EvaluationEntry,
  EvaluationEntryContent,
  EvaluationItem,
  EvaluationSchema,
} from '../records'
import { isWithin } from '../../shared/points'
import { isUnanswered } from '../score'

/** Form values of an entry, with an answer for each item of the template. */
export interface EntryForm {
  answers: Record<string, Required<EvaluationAnswer> & { value: string }>
  summary: string
  praise: string
  next_goal: string
  internal_note: string
  reason: string
}

export function entryForm(entry: EvaluationEntry, { items }: EvaluationSchema): EntryForm {
  const { answers, summary, praise, next_goal, internal_note, reason } = entry
  return {
    answers: Object.fromEntries(
      items.map(({ id }) => {
        const { value, na = false, comment = '' } = answers?.[id] ?? {}
        return [id, { value: value == null ? '' : String(value), na, comment }]
      }),
    ),
    summary: summary ?? '',
    praise: praise ?? '',
    next_goal: next_goal ?? '',
    internal_note: internal_note ?? '',
    reason: reason ?? '',
  }
}

/** Builds the request's body. An excluded member keeps the comments and notes, but has no answers. */
export const entryContent = (
  { answers, ...texts }: EntryForm,
  revision: number,
  state: EvaluationEntryContent['state'],
): EvaluationEntryContent => ({ ...texts, answers: state === 'skipped' ? {} : answers, revision, state })

export const missingItems = ({ items }: EvaluationSchema, { answers }: EntryForm) =>
  items.filter(({ id, required }) => required && !answers[id]?.na && isUnanswered(answers[id]))

/** Returns the error of a score, or `undefined` if it is valid. */
export function scoreProblem({ type, max }: EvaluationItem, { value, na }: EvaluationAnswer) {
  if (type !== 'score' || na || !value) return undefined
  return isWithin(value, 0, Number(max)) ? undefined : `0부터 ${max}까지 0.01 단위로 입력해 주세요.`
}

const LONGEST_OPINION = 3000
export const withPhrase = (opinion: string, phrase: string) =>
  (opinion ? `${opinion}\n${phrase}` : phrase).slice(0, LONGEST_OPINION)
