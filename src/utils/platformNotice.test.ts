/*
 * Checks the helpers that turn notice records, links, ids and response headers into texts, routes
 * and rights, mostly with tables of inputs and expected results.
 */
import { expect, test } from 'vitest'
import {
  canManageNotices,
  formatNoticeAudience,
  formatNoticeCenterScope,
  formatNoticeDateTime,
  parseNoticeId,
  platformNoticeRoute,
  sanitizeNoticeLink,
} from './platformNotice'

// Labels follow the order of `PLATFORM_NOTICE_ROLES`, so `['member', 'admin']` reads with the
// admin first. An empty `target_roles` gives way to `audience`, and with neither the notice counts
// as sent to all roles.
test.each([
  [{ target_roles: ['member', 'admin'] }, '기관 관리자 · 회원·보호자'],
  [{ target_roles: ['member', 'staff', 'admin'] }, '전체'],
  [{ target_roles: [], audience: 'operator' }, '기관 관리자 · 직원'],
  [{ audience: 'user' }, '회원·보호자'],
  [{}, '전체'],
])('the audience of %j reads %s', (notice, text) => {
  expect(formatNoticeAudience(notice)).toBe(text)
})

test('a notice for chosen centres counts them, also when none is left', () => {
  expect(formatNoticeCenterScope({ center_scope: 'selected' })).toBe('0개 기관')
  expect(formatNoticeCenterScope({})).toBe('전체 기관')
})

// A path with one leading slash passes, but `//host/x` would lead to another host, and browsers
// read a backslash like a slash. Spaces around a link are trimmed, while one inside it refuses the
// link.
test.each([
  ['/center/A1/notification/inbox', '/center/A1/notification/inbox'],
  [' https://example.com/a?b=1 ', 'https://example.com/a?b=1'],
  ['//host/x', ''],
  ['/\\host', ''],
  ['https://user@example.com/', ''],
  ['mailto:a@example.com', ''],
  ['javascript:alert(1)', ''],
  ['https://example.com/a b', ''],
  [null, ''],
])('the link %s becomes "%s"', (link, safe) => {
  expect(sanitizeNoticeLink(link)).toBe(safe)
})

test('notice ids, dates and rights are read from what the inbox holds', () => {
  // `platform-012` and `0` give '' because the number has to begin with a digit from 1 to 9.
  expect(['platform-12', 7, 'platform-012', '0', '12a', null].map(parseNoticeId)).toEqual([
    '12',
    '7',
    '',
    '',
    '',
    '',
  ])
  expect([null, 'soon'].map(formatNoticeDateTime)).toEqual(['-', '-'])
  expect(formatNoticeDateTime('2026-03-02T14:05:00')).toBe('2026. 03. 02. 14:05')
  expect(canManageNotices({ 'x-notice-can-manage': '1' })).toBe(true)
  // `Headers.get` ignores the case of a name, while a plain object is looked up by the lower-case
  // name.
  expect(canManageNotices(new Headers({ 'X-Notice-Can-Manage': '0' }))).toBe(false)
})

test('notice screens exist in a centre and for the account', () => {
  expect(platformNoticeRoute(undefined, 'Edit', 7)).toEqual({
    name: 'PersonalPlatformNoticeEdit',
    params: { id: '7' },
  })
  expect(platformNoticeRoute('A1')).toEqual({ name: 'PlatformNoticeList', params: { code: 'A1' } })
})
