import { editedFields } from '@/utils/edits'
import { splitAwards } from './events'
import type { EntryValues, EventEntry } from './records'

/** Form values of an entry. Numbers and awards are texts, as typed. */
export interface EntryForm extends Omit<EntryValues, 'score' | 'rank' | 'awards' | 'fee_due' | 'refund_due'> {
  score: string
  rank: string
  /** One per line. */
  awards: string
  fee_due: number | null
  refund_due: number | null
}

/** Converts stored values, or only some of them, to form values. */
export const asTyped = ({ score, rank, awards, ...values }: Partial<EntryValues>): Partial<EntryForm> => ({
  ...values,
  ...(score !== undefined && { score: String(score ?? '') }),
  ...(rank !== undefined && { rank: String(rank ?? '') }),
  ...(awards && { awards: awards.join('\n') }),
})

export const entryFormOf = (entry: EventEntry): EntryForm => ({
  division_id: entry.division_id,
  registration: entry.registration,
  registration_number: entry.registration_number ?? '',
  attendance: entry.attendance,
  content: entry.content ?? '',
  reason: entry.reason ?? '',
  internal_note: entry.internal_note ?? '',
  result_state: entry.result_state,
  score: String(entry.score ?? ''),
  rank: String(entry.rank ?? ''),
  awards: (entry.awards ?? []).join('\n'),
  comment: entry.comment ?? '',
  fee_due: entry.fee?.due ?? null,
  refund_due: entry.fee?.refund_due ?? null,
})

const numberOf = (text: string) => (text.trim() ? Number(text) : null)

/** Converts form values to those of the server. */
function payloadOf(form: EntryForm, hasFee: boolean): EntryValues {
  const { fee_due, refund_due, ...values } = form
  return {
    ...values,
    score: numberOf(form.score),
    rank: numberOf(form.rank),
    awards: form.result_state === 'completed' ? splitAwards(form.awards) : [],
    ...(hasFee && { fee_due: fee_due ?? 0, refund_due: refund_due ?? 0 }),
  }
}

const OF_A_RESULT = ['score', 'rank', 'awards', 'comment'] as const

/**
 * Returns the values edited since `begun`. If any part of the result has changed, `result_state` is included.
 */
export function entryChanges(form: EntryForm, begun: EntryForm, hasFee: boolean): Partial<EntryValues> {
  const payload = payloadOf(form, hasFee)
  const edited = new Set(editedFields(payload, payloadOf(begun, hasFee)))
  if (OF_A_RESULT.some((field) => edited.has(field))) edited.add('result_state')
  return Object.fromEntries([...edited].map((field) => [field, payload[field]]))
}
