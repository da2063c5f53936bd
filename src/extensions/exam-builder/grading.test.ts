/*
 * Checks how typed grades become edits, requests and merged results. The cases share one saved
 * participant and never change it, because the functions under test return new objects.
 */
import { expect, it } from 'vitest'
import { gradeText, rebaseEdits, toGradeBody, withEdit, withEdits, type GradeEdits } from './grading'
import type { ExamGrade, ExamParticipant } from './records'

/**
 * The cast allows partial grades; a missing score or comment reads as empty text.
 */
const participant = (grades: Record<string, Partial<ExamGrade>>, comment = '') =>
  ({ id: 'p', revision: 3, comment, grades }) as unknown as ExamParticipant
const row = participant({ a: { score: 3, comment: '' }, b: { score: null, comment: '좋아요' } }, '차분해요')

it.each([
  ['a', '3', {}],
  ['b', '', {}],
  ['a', '3.5', { 'score a': '3.5' }],
  ['a', '', { 'score a': '' }],
])('counts a score of %s typed as "%s" as %o', (question, text, expected) => {
  // Typing "1" first creates an edit, so the first two cases also prove that returning to the
  // saved text removes it. A `null` score counts as empty text.
  const before = withEdit(row, undefined, '1', 'score', question)
  expect(withEdit(row, before, text, 'score', question)).toEqual(expected)
})

it('sends complete grades for edited questions, together with the personal comment', () => {
  // Only the score of `b` is typed, so its comment must come from the saved row, and the unedited
  // `a` must be left out.
  const edits = withEdit(row, withEdit(row, undefined, '2', 'score', 'b'), '또 만나요', 'comment')
  expect(toGradeBody(row, edits)).toEqual({
    id: 'p',
    revision: 3,
    comment: '또 만나요',
    grades: { b: { score: '2', comment: '좋아요' } },
  })
  // Without edits passed, the "2" can only come from the row that `withEdits` returned.
  expect(gradeText(withEdits(row, edits), undefined, 'score', 'b')).toBe('2')
})

it.each<[what: string, edits: GradeEdits, latest: ExamParticipant, kept: GradeEdits, isContested: boolean]>([
  [
    'another question was graded',
    { 'score b': '2' },
    participant({ a: { score: 1 }, b: { comment: '좋아요' } }),
    { 'score b': '2' },
    false,
  ],
  ['the same score was saved', { 'score a': '5' }, participant({ a: { score: 5 } }), {}, false],
  [
    'the server writes a number otherwise',
    { 'score a': '5' },
    participant({ a: { score: '3.00' } }),
    { 'score a': '5' },
    false,
  ],
  ['another score was saved', { 'score a': '5' }, participant({ a: { score: 1 } }), {}, true],
  ['the comment was written anew', { 'comment ': '나' }, participant({}, '동료'), {}, true],
])('merges edits with the latest version: %s', (_, edits, latest, kept, isContested) => {
  // With nothing sent, a typed value survives only if the server's value still equals the one in
  // `row`, by text or number: "3.00" matches 3, but 1 doesn't.
  expect(rebaseEdits(row, latest, edits)).toEqual({ edits: kept, isContested })
})

it('recognises its own score after a save without a response', () => {
  // The server moved from 3 to 4, which would be contested if 4 weren't the value sent earlier.
  const latest = participant({ a: { score: '4' } })
  const edits = { 'score a': '5' }
  expect(rebaseEdits(row, latest, edits, { 'score a': '4' })).toEqual({ edits, isContested: false })
})
