/*
 * Passes a draft through module state that outlasts a single test, so each case first saves its
 * own and works with the returned id.
 */
import { expect, it, vi } from 'vitest'
import { clearMemberDraft, saveMemberDraft, takeMemberDraft } from './memberDraft'

/**
 * Saving keeps only listed fields that hold strings, so the numeric `tel` and the unlisted `note`
 * are dropped.
 */
const understood = { name: '김하늘', tel: 1012345678, birth: '2015-03-02', note: '쌍둥이' }

it('returns the texts of a draft once', () => {
  const id = saveMemberDraft('A1', 1, understood)
  expect(takeMemberDraft('another', 'A1', 1)).toBeUndefined()
  // The failed call with a foreign id left the draft in place, and account '1' matches the saved 1
  // as text.
  expect(takeMemberDraft(id, 'A1', '1')).toEqual({ name: '김하늘', birth: '2015-03-02' })
  expect(takeMemberDraft(id, 'A1', 1)).toBeUndefined()
})

it.each([
  ['another centre', 'B2', 1, 0],
  ['another account', 'A1', 2, 0],
  ['more than ten minutes later', 'A1', 1, 600_001],
])('gives nothing to %s and forgets the draft', (_who, center, account, later) => {
  vi.useFakeTimers()
  const id = saveMemberDraft('A1', 1, understood)
  vi.advanceTimersByTime(later)
  expect(takeMemberDraft(id, center, account)).toBeUndefined()
  expect(takeMemberDraft(id, 'A1', 1)).toBeUndefined()
})

it('clears its own draft, not a newer one', () => {
  const old = saveMemberDraft('A1', 1, understood)
  const id = saveMemberDraft('A1', 1, { name: '이바다' })
  clearMemberDraft(old)
  expect(takeMemberDraft(id, 'A1', 1)).toEqual({ name: '이바다' })
})
