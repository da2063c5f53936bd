/*
 * Checks that a draft can be taken once, by its id, and only by the account and centre it was
 * saved for within ten minutes.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { clearMemberDraft, saveMemberDraft, takeMemberDraft } from './memberDraft'

beforeEach(() => {
  vi.useFakeTimers()
  clearMemberDraft()
})
/**
 * The telephone number is no text and `note` is no known field, so only the name is kept.
 */
const save = () => saveMemberDraft('A1', 7, { name: '김서연', tel: 1012345678, note: '무시' })

it('hands the texts over once, to the account and centre they belong to', () => {
  const id = save()
  expect(takeMemberDraft('another', 'A1', 7)).toBeUndefined()
  expect(takeMemberDraft(id, 'A1', '7')).toEqual({ name: '김서연' })
  expect(takeMemberDraft(id, 'A1', 7)).toBeUndefined()
})

it.each([
  ['another centre', 'B2', 7, 0],
  ['another account', 'A1', 8, 0],
  ['more than ten minutes later', 'A1', 7, 600_001],
])('gives nothing in %s, and the draft is gone', (_case, center, user, wait) => {
  const id = save()
  vi.advanceTimersByTime(wait)
  expect(takeMemberDraft(id, center, user)).toBeUndefined()
  // Turning the clock back shows that the draft was deleted at the first attempt and hadn't merely
  // expired.
  vi.setSystemTime(Date.now() - wait)
  expect(takeMemberDraft(id, 'A1', 7)).toBeUndefined()
})

it('forgets a draft only by its own id, and the older of two', () => {
  const first = save()
  const second = save()
  clearMemberDraft(first)
  expect(takeMemberDraft(first, 'A1', 7)).toBeUndefined()
  expect(takeMemberDraft(second, 'A1', 7)).toEqual({ name: '김서연' })
})
