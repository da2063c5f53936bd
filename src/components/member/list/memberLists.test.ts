import { describe, expect, it } from 'vitest'
import { daysLater, todayInSeoul } from '@/utils/dates'
import { isFormer } from '@/api/members'
import { birthdayBadge, birthdayLine, daysUntilBirthday, sortByBirthday } from './birthday'

it.each([
  ['이용중', null, false],
  ['이용종료', null, true],
  ['이용종료', daysLater(todayInSeoul(), -1), true],
  // The child still attends until the end day.
  ['이용종료', todayInSeoul(), false],
] as const)('a member with status %s and end day %s is a former member: %s', (status, end_day, hasLeft) =>
  expect(isFormer({ status, end_day })).toBe(hasLeft),
)

describe('birthdays', () => {
  it.each([
    ['2015-12-31', '2025-12-31', 0],
    ['2015-01-02', '2025-12-31', 2],
    ['2016-02-29', '2025-03-01', 0],
    ['2016-02-29', '2025-03-02', 364],
    ['2016-02-29', '2028-03-02', 363],
    ['', '2025-03-02', Number.MAX_SAFE_INTEGER],
  ])('counts from %s on %s', (birth, today, days) =>
    expect(daysUntilBirthday(birth, new Date(`${today}T12:00`))).toBe(days),
  )
  it('sorts by days left and name, and shows age and badge', () => {
    const now = new Date('2025-03-02T12:00')
    const people = [
      { name: '나', birth: '2015-03-03' },
      null,
      { name: '다' },
      { name: '가', birth: '2015-03-03' },
    ]
    expect(sortByBirthday(people, now).map(({ person }) => person.name)).toEqual(['가', '나', '다'])
    expect([birthdayBadge(1), birthdayBadge(5), birthdayBadge(8)]).toEqual(['내일', 'D-5', ''])
    expect([birthdayLine({ birth: '2015-03-03' }, now), birthdayLine({ age: 12 }, now)]).toEqual([
      '15.03.03 · 9세',
      '- · 12세',
    ])
  })
})
