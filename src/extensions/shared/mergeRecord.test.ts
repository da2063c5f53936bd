/*
 * Checks three-way merging with lists written as short strings, which `items` reads and `told`
 * writes back. The table covers edits, additions, removals and moves on either side of the same
 * starting list, and the later tests cover whole records and text lines.
 */
import { expect, it } from 'vitest'
import { mergeById, mergeLines, mergeRecord } from './mergeRecord'

/** "a b+" are two items, of which the second was edited; a digit in front is its own sign of who did. */
const items = (text: string) =>
  text
    .split(' ')
    .filter(Boolean)
    .map((one) => ({ id: one[0]!.replace('_', ''), text: one.slice(1) }))
/**
 * The reverse of `items`: an empty id is shown as `_` again.
 */
const told = (list: { id: string; text: string }[]) =>
  list.map(({ id, text }) => (id || '_') + text).join(' ')

// Columns are mine, latest and merged; the base is `a b c` throughout. In "moved there, added
// here" the order of the latest list leads, and `d1` goes behind `a`, which it follows in mine: `c
// b a` becomes `c b a d1`.
it.each([
  ['nobody did anything', 'a b c', 'a b c', 'a b c'],
  ['each edited another one', 'a1 b c', 'a b c2', 'a1 b c2'],
  ['both edited the same: what was typed here counts', 'a1 b c', 'a2 b c', 'a1 b c'],
  ['each added one', 'a b d1 c', 'a b c e2', 'a b d1 c e2'],
  ['each removed another one', 'b c', 'a b', 'b'],
  ['removed here, edited there', 'a b', 'a b c2', 'a b c2'],
  ['edited here, removed there', 'a b1 c', 'a c', 'a b1 c'],
  ['moved here, added there', 'c a b', 'a b d2 c', 'c a b d2'],
  ['moved there, added here', 'a d1 b c', 'c b a', 'c b a d1'],
  ['two new ones without an id', 'a _1 _2 b c', 'a b c d3', 'a _1 _2 b c d3'],
  ['all replaced here', 'd1', 'a b c', 'd1'],
])('%s', (_case, mine, latest, merged) => {
  expect(told(mergeById(items(latest), items(mine), items('a b c')))).toBe(merged)
})

it('lays edited fields over the latest record, and keeps the form apart from it', () => {
  const base = {
    revision: 1,
    title: '시험',
    date: '1일',
    options: { total: false, ranking: false },
    paper: items('a b'),
  }
  const mine = { ...base, title: '내 시험', options: { total: true, ranking: false }, paper: items('a1 b') }
  const latest = {
    revision: 2,
    title: '동료의 시험',
    date: '2일',
    options: { total: false, ranking: true },
    paper: items('a b c2'),
  }
  // Without rules for the parts, `options` and `paper` count as a whole, so the colleague's
  // `ranking` and `c2` are lost here.
  expect(mergeRecord(latest, mine, base)).toEqual({ ...mine, revision: 2, date: '2일' })
  const merged = mergeRecord(latest, mine, base, { options: mergeRecord, paper: mergeById })
  expect(merged).toEqual({
    revision: 2,
    title: '내 시험',
    date: '2일',
    options: { total: true, ranking: true },
    paper: items('a1 b c2'),
  })
  // Changing the merged item must not reach the form's own item, which shows that the items were
  // copied.
  merged.paper[0]!.text = ''
  expect(mine.paper[0]!.text).toBe('1')
})

it('keeps the lines of both', () => {
  // Sorted before comparing, so this test fixes which lines remain but not their order.
  expect(mergeLines('하나\n셋', '둘 \n\n하나', '하나').split('\n').toSorted()).toEqual(['둘', '셋', '하나'])
})
