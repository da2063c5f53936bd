import { describe, expect, it } from 'vitest'
import { extractInviteSlug } from './navigation'
import {
  isForGuests,
  isHelpOnlyChange,
  resolvePostLoginTarget,
  resolveRoleHome,
  routeTitleText,
} from './routeRules'

const AUTO = '/select-center?auto=true'
it.each([
  [{}, AUTO],
  [{ next: '/center/A1/member?tab=memo#top' }, '/center/A1/member?tab=memo#top'],
  [{ next: '//elsewhere.example' }, AUTO],
  [{ next: 'https://elsewhere.example/' }, AUTO],
  [{ next: '/\\elsewhere.example' }, AUTO],
  [{ next: '/\t/elsewhere.example' }, AUTO],
  [{ next: '/a/..//elsewhere.example' }, AUTO],
  [{ next: '/login?next=/center/A1/member' }, AUTO],
  [{ next: ['/a', '/b'] }, AUTO],
  [{ invite: 'abc', next: '/help' }, '/select-center?invite=abc'],
  [{ slug: 'a/b' }, '/select-center?invite=a%2Fb'],
  [{ next: '/invite/ABCDEF12' }, '/select-center?invite=ABCDEF12'],
  [{ next: '/invite/abc12' }, '/invite/abc12'],
])('signing in with %j leads to %s', (query, target) => {
  expect(resolvePostLoginTarget(query)).toBe(target)
})

it.each([
  ['abcd12', 'abcd12'],
  [' abcd12 ', 'abcd12'],
  ['abc', ''],
  [7, ''],
  ['https://app.example/_app/invite/abcd12/', 'abcd12'],
  ['https://app.example/#/invite/abcd12', 'abcd12'],
  ['https://app.example/select-center?invite=abc', ''],
  ['https://app.example/select-center?slug=abcd12', 'abcd12'],
])('the invite in %j is "%s"', (value, slug) => {
  expect(extractInviteSlug(value)).toBe(slug)
})

it.each([
  [' Admin ', 'A1', { name: 'Dashboard', params: { code: 'A1' } }],
  ['driver', 'A1', { name: 'Dashboard', params: { code: 'A1' } }],
  ['member', 'A1', { name: 'MemberDashboard', params: { code: 'A1' } }],
  ['member', '', '/select-center'],
  ['guest', 'A1', '/select-center'],
])('the home page of %s in "%s" is %j', (role, center, home) => {
  expect(resolveRoleHome(role, center)).toEqual(home)
})

describe('a change that only concerns help', () => {
  const place = (query: Record<string, string>, hash = '') => ({ path: '/a', query, hash })
  it.each([
    [place({ tab: 'x', help: '3' }), place({ tab: 'x' }), true],
    [place({ help: '3', tab: 'x' }), place({ tab: 'x', help: '4' }), true],
    [place({ help: '3' }), place({ help: '3' }), false],
    [place({ help: '3', tab: 'y' }), place({ tab: 'x' }), false],
    [place({ help: '3' }, '#b'), place({}), false],
  ])('%j from %j: %s', (to, from, expected) => {
    expect(isHelpOnlyChange(to, from)).toBe(expected)
  })
})

it('returns the text of a title that is a function or a ref', () => {
  expect([routeTitleText(() => ({ value: '회원' })), routeTitleText(undefined)]).toEqual(['회원', ''])
})

it.each([
  ['LessonUserAttendance', {}, true],
  ['AttendanceLock', { next: '/' }, true],
  ['PublicDocumentForm', {}, true],
  ['CenterMatchScoreboard', { display: 'x' }, true],
  ['MatchScoreboard', {}, false],
  ['MemberList', { display: 'x' }, false],
])('the page %s with %j is for guests: %s', (name, query, isGuest) => {
  expect(isForGuests({ name, query })).toBe(isGuest)
})
