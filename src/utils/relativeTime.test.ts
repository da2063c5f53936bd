/*
 * Checks the wording for each span of time against a fixed present.
 */
import { expect, test } from 'vitest'
import { relativeTime } from './relativeTime'

const now = new Date('2026-03-02T12:00:00+09:00').getTime()
// 11:58:30 is 90 seconds before `now`, rounded down to one minute. A time ahead of it reads '방금'.
test.each([
  [null, '—'],
  ['2026-03-02T12:05:00', '방금'],
  ['2026-03-02T11:58:30', '1분 전'],
  ['2026-03-02T09:30:00', '2시간 전'],
  ['2026-03-01T11:00:00', '2026. 3. 1. 11:00'],
])('%s reads %s', (time, text) => {
  expect(relativeTime(time, now)).toBe(text)
})
