import { expect, it } from 'vitest'
import { daysBetween } from './dates'

it.each([
  ['2026-03-02', '2026-03-02T15:00:00Z', 0],
  ['2026-03-02', '2026-02-28', -2],
  ['2024-02-28', '2024-03-01', 2],
  ['2026-03-02', null, undefined],
  ['2026-03-02', 'soon', undefined],
])('counts the days from %s to %s', (from, to, days) => expect(daysBetween(from, to)).toBe(days))
