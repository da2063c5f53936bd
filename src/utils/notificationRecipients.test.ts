/*
 * Covers both steps that a selection of recipients passes: people are reduced to one entry per
 * mobile number, and a selection handed over is accepted only if it fits the centre, account, age
 * and size limits.
 */
import { expect, it } from 'vitest'
import {
  normalizeNotificationRecipients,
  readNotificationSelection,
  type NotificationSelection,
} from './notificationRecipients'

it('keeps each valid mobile number once, with the names of all who share it, cut to a hundred characters', () => {
  // The first three share a number, which makes two duplicates. The landline and the missing
  // person are the two invalid ones. "김하늘, " takes five characters, so 95 of the 150 remain.
  const people = [
    { name: '김하늘', tel: '010-1234-5678' },
    { name: '김하늘', tel: '01012345678' },
    { name: '나'.repeat(150), tel: '01012345678' },
    { name: '다', tel: '02-123-4567' },
    undefined,
  ]
  expect(normalizeNotificationRecipients(people)).toEqual({
    recipients: [{ name: `김하늘, ${'나'.repeat(95)}`, tel: '01012345678', source: 'manual' }],
    invalid: 2,
    duplicate: 2,
  })
})

const NOW = 1_000_000
/**
 * Pads the number to eight digits, so 1 becomes 01000000001 and different people never merge as
 * duplicates.
 */
const person = (n: number) => ({
  name: '',
  tel: `010${String(n).padStart(8, '0')}`,
  source: 'manual' as const,
})
const selection: NotificationSelection = {
  recipients: [person(1)],
  invalid: 3,
  duplicate: 2.5,
  centerCode: 'A1',
  userId: '7',
  createdAt: NOW,
}

// Limits are tested on both sides: 300,000 milliseconds, 1000 people and 4000 characters are still
// accepted, one more is not.
it.each<[string, Partial<NotificationSelection>, boolean]>([
  ['as it was made', {}, true],
  ['after five minutes', { createdAt: NOW - 300_000 }, true],
  ['a moment later', { createdAt: NOW - 300_001 }, false],
  ['from the future', { createdAt: NOW + 1 }, false],
  ['of another centre', { centerCode: 'B2' }, false],
  ['of another account', { userId: '8' }, false],
  ['with a thousand people', { recipients: Array.from({ length: 1000 }, (_, n) => person(n)) }, true],
  ['with one more', { recipients: Array.from({ length: 1001 }, (_, n) => person(n)) }, false],
  ['with a long text', { message: 'x'.repeat(4000) }, true],
  ['with a longer one', { message: 'x'.repeat(4001) }, false],
])('takes over a selection %s: %#', (_case, change, accepted) => {
  expect(readNotificationSelection({ ...selection, ...change }, 'A1', 7, NOW) !== null).toBe(accepted)
})

it('adds what was left out before', () => {
  // The earlier 3 is added to the 0 invalid people found now. 2.5 isn't a whole number and counts
  // as 0, as do the missing counts.
  expect(readNotificationSelection(selection, 'A1', 7, NOW)).toEqual({
    recipients: selection.recipients,
    message: '',
    invalid: 3,
    duplicate: 0,
    chosen: 0,
    listed: 0,
  })
})
