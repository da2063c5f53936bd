/*
 * Checks which values are sent after an edit, starting from one completed entry with a score, a
 * rank, an award and a fee.
 */
import { expect, it } from 'vitest'
import { entryChanges, entryFormOf, type EntryForm } from './entryForm'
import type { EventEntry } from './records'

const begun = entryFormOf({
  result_state: 'completed',
  score: 90.5,
  rank: 2,
  awards: ['금상'],
  comment: '',
  fee: { due: 50_000, refund_due: 0 },
} as EventEntry)

// The first case sends nothing because both forms are converted before they are compared: the
// repeated, padded award becomes the same single one.
it.each<[string, Partial<EntryForm>, object]>([
  ['nothing', { awards: ' 금상 |금상\n' }, {}],
  [
    'a comment, with the state of its result',
    { comment: '침착함' },
    { comment: '침착함', result_state: 'completed' },
  ],
  ['an emptied score', { score: '' }, { score: null, result_state: 'completed' }],
  [
    'a result that isn’t recorded: its figures stay',
    { result_state: 'skipped' },
    { result_state: 'skipped', awards: [] },
  ],
  ['an emptied fee', { fee_due: null }, { fee_due: 0 }],
])('sends %s', (_what, edits, changes) => {
  expect(entryChanges({ ...begun, ...edits }, begun, true)).toEqual(changes)
})
