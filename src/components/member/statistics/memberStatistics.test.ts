import { describe, expect, it } from 'vitest'
import type { MemberStatistics } from '@/api/members'
import { formatThinnedTickLabel } from '@/components/common/charts/thinnedTicks'
import { formatMonthLabel, formatRate, formatSignedCount } from '@/utils/figures'
import { withLists } from '@/utils/listOf'
import { baseOf, contactCompletion, monthsText, peopleText } from './figures'

it.each([
  [peopleText(-3), '0명'],
  [peopleText('1234.9'), '1,234명'],
  [peopleText(undefined), '0명'],
  [formatRate(120), '100.0%'],
  [formatRate('none'), '0.0%'],
  [formatSignedCount(-1200), '-1,200'],
  [formatSignedCount(2), '+2'],
  [formatSignedCount(undefined), '0'],
  [monthsText(3, 0), '-'],
  [monthsText(3.25, 2), '3.3개월'],
  [formatMonthLabel('2026-01'), '26.01'],
  [formatMonthLabel(''), '-'],
])('%s reads %s', (shown, text) => expect(shown).toBe(text))

it("calculates how many members have contact details when the server doesn't", () => {
  const counts = { current_members: 3, active_members: 3, paused_members: 1, contactable_members: 1 }
  expect(baseOf(counts)).toBe(4)
  expect(contactCompletion(counts)).toMatchObject({ count: 1, total: 4, rate: 25 })
  const known = { key: 'contact', label: '연락처', count: 2, total: 9, rate: 22 }
  expect(contactCompletion({ ...counts, profile_completion: [known] })).toBe(known)
})

it('treats malformed lists from the server as empty', () => {
  const answer: Partial<MemberStatistics> = JSON.parse('{"tag_distribution":null,"monthly_changes":"none"}')
  expect(withLists(answer, 'tag_distribution', 'monthly_changes', 'age_group_counts')).toEqual({
    tag_distribution: [],
    monthly_changes: [],
    age_group_counts: [],
  })
})

describe('month labels', () => {
  it.each([
    [700, 12, [0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11]],
    [500, 12, [0, 2, 4, 6, 8, 11]],
    [300, 12, [0, 3, 6, 9, 11]],
    [300, 2, [1]],
  ])('at %i px, %i months', (width, count, shown) => {
    const axis = { chart: { width }, getLabelForValue: String } as never
    const ticks = Array.from({ length: count }, (_, index) => index)
    expect(ticks.filter((tick) => formatThinnedTickLabel.call(axis, tick, tick, ticks))).toEqual(shown)
  })
})
