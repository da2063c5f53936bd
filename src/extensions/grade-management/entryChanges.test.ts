/*
 * Checks how edits of an entry are found, merged into a newer version and compared with a
 * colleague's edits. The three parts build on a base as it was loaded, a local copy and the
 * server's latest entry. Together they pin down that unedited fields never overwrite newer values.
 */
import { expect, it } from 'vitest'
import { contradicts, diffGradeEntry, hasGradeEntryChanges, mergeGradeEntry } from './entryChanges'
import { createGradeScore } from './grades'
import type { GradeEntry, GradeScore } from './records'

/**
 * Fills each given score up with the default fields, so a case names only what differs.
 */
const entry = (answers: Record<string, Partial<GradeScore>>, more: Partial<GradeEntry> = {}) =>
  ({
    id: 'a',
    revision: 3,
    comment: '',
    internal_note: '',
    evaluator_id: null,
    answers: Object.fromEntries(
      Object.entries(answers).map(([id, score]) => [id, { ...createGradeScore(), ...score }]),
    ),
    ...more,
  }) as GradeEntry

const scored = { status: 'scored', score: '80' } as const

// The opinion case gives the edited entry revision 9, yet 3 is expected: the revision sent is that
// of the base. An answer missing from the edited entry is not sent as a change.
it.each<[string, GradeEntry, object]>([
  ['a typed score', entry({ 1: scored }), { answers: { 1: { status: 'scored', score: '80' } } }],
  ['an opinion', entry({ 1: {} }, { comment: '좋아요', revision: 9 }), { comment: '좋아요' }],
  ['a removed answer', entry({}), {}],
  ['nothing', entry({ 1: {} }), {}],
])('sends only %s', (_, edited, changes) => {
  const base = entry({ 1: {} })
  expect(diffGradeEntry(base, edited)).toEqual({ id: 'a', revision: 3, ...changes })
  expect(hasGradeEntryChanges(base, edited)).toBe(Object.keys(changes).length > 0)
})

// Subject 1 combines the local score with the colleague's reason. Subject 2 was not edited
// locally, so the newer 95 stays. Subject 3 exists only in the local copy and is added.
it('merges single edited fields into a colleague’s version', () => {
  const base = entry({ 1: {}, 2: scored })
  const mine = entry({ 1: scored, 2: scored, 3: { status: 'absent' } }, { comment: '내 의견' })
  const latest = entry({ 1: { reason: '재시험' }, 2: { ...scored, score: '95' } }, { revision: 7 })
  const merged = mergeGradeEntry(base, mine, latest)
  expect(merged).toEqual(
    entry(
      { 1: { ...scored, reason: '재시험' }, 2: { ...scored, score: '95' }, 3: { status: 'absent' } },
      { revision: 7, comment: '내 의견' },
    ),
  )
  // Compared with the latest entry, the merged one still holds the local opinion as an edit, now
  // based on revision 7.
  expect(diffGradeEntry(latest, merged)).toMatchObject({ revision: 7, comment: '내 의견' })
})

it.each<[string, GradeEntry, boolean]>([
  ['another score', entry({ 1: { ...scored, score: '95' } }), true],
  ['the same score', entry({ 1: scored }), false],
  ['another field', entry({ 1: { reason: '재시험' } }), false],
  ['another opinion', entry({ 1: {} }, { comment: '아쉬워요' }), true],
  ['the note', entry({ 1: {} }, { internal_note: '상담' }), false],
  [
    'the same as the server writes it',
    entry({ 1: { ...scored, score: '80.00' } }, { comment: '좋아요 ' }),
    false,
  ],
])('detects whether a colleague has contradicted an edit: %s', (_, latest, isContradicted) => {
  // The base has no score and the local copy has 80, so a latest 95 makes three different values
  // and is a contradiction. A latest "80.00" equals 80 as a number, and a field that only the
  // colleague changed yields just two values.
  const mine = entry({ 1: scored }, { comment: '좋아요' })
  expect(contradicts(entry({ 1: {} }), mine, latest)).toBe(isContradicted)
})
