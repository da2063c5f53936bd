import { expect, it } from 'vitest'
import { isNavEntryActive } from './navEntry'

it.each([
  ['/center/A1/member/15/', 'member', true],
  ['/center/A1/members', 'member', false],
  ['/center/A1/prospect', 'member', true],
  ['/center/B2/prospect', 'member', false],
  ['/center/A1/notification/send', 'notification/reservations', true],
  ['/center/A1/notification/inbox', 'notification/reservations', false],
  ['/center/A1/transport/today', 'transport/plans', true],
  ['/center/A1/transport/boarding', 'transport/plans', false],
])('%s belongs to the entry %s: %s', (path, entry, active) => {
  expect(isNavEntryActive({ path, meta: {} }, `/center/A1/${entry}`)).toBe(active)
})

it('marks no entry of the centre for account pages, and an exact entry only at its own address', () => {
  const route = { path: '/center/A1/notification/send', meta: { accountOnly: true } }
  expect(isNavEntryActive(route, '/center/A1/notification/reservations')).toBe(false)
  const home = { key: 'home', label: '홈', icon: '', to: '/center/A1/mine', exact: true }
  expect(isNavEntryActive({ path: '/center/A1/mine/lessons', meta: {} }, home)).toBe(false)
})
