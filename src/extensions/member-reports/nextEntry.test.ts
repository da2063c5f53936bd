/*
 * Checks which report follows a saved one, using strings in which each letter is one row and its
 * position is the row's place in the list.
 */
import { expect, it } from 'vitest'
import { nextEntry } from './nextEntry'

/** Capital letters stand for a colleague's reports. */
const rows = (ids: string) => [...ids].map((id) => ({ id, can_edit: id === id.toLowerCase() }))

// The columns after the name are the saved id, the page before, the page after, whether more pages
// exist, and the expected result. In the second case b stands at index 1 of abc, so only c follows
// it; c wins over d, which is new on the page.
it.each([
  ['the one below', 'b', 'abc', 'abc', true, 'c'],
  ['the one below, though the saved one has left the list', 'b', 'abc', 'acd', true, 'c'],
  ['the one that moved up from the next page', 'c', 'abc', 'abd', true, 'd'],
  ['one’s own after a colleague’s', 'a', 'aBc', 'Bc', true, 'c'],
  ['one’s own that moved up behind a colleague’s', 'b', 'abC', 'aCd', true, 'd'],
  ['the next page, when only colleagues’ follow', 'b', 'abC', 'abC', true, 'next page'],
  ['the first of several that moved up', 'c', 'abc', 'bde', true, 'd'],
  ['the last one, moved up further than the saved one stood', 'c', 'abc', 'd', false, 'd'],
  ['the next page, when the saved one has stayed', 'c', 'abc', 'abc', true, 'next page'],
  [
    'the next page, when the order has brought an earlier one into its place',
    'c',
    'abc',
    'cab',
    true,
    'next page',
  ],
  ['nobody after the last one', 'c', 'abc', 'abc', false, 'end'],
  ['nobody after the last one, which has left the list', 'c', 'abc', 'ab', false, 'end'],
  ['the one in its place, when it had left the list before the save', 'x', 'abc', 'abc', true, 'b'],
])('continues with %s', (_case, saved, before, after, hasMorePages, expected) => {
  // Position 1 matters only for x, which is missing from the page before: the search then starts
  // at b.
  const next = nextEntry({ saved, openedAt: 1, before: rows(before), after: rows(after), hasMorePages })
  expect(typeof next === 'string' ? next : next.row.id).toBe(expected)
})
