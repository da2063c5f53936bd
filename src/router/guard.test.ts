import { beforeEach, expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import { createMemoryHistory, createRouter, START_LOCATION, type RouteLocationNormalized } from 'vue-router'
import { apiClient } from '@/core/apiClient'
import { isAttendanceLocked, startAttendanceLock } from '@/core/center/attendanceLock'
import { centerMemberView } from '@/core/center/centerMemberView'
import { authSession } from '@/core/session/authSession'
import { notificationPlugin, useNotifications } from '@/core/overlay/notifications'
import { saveMemberTitle } from '@/utils/memberTerminology'
import { staffAccess } from '../../local-server/tables/centers'
import { members } from '../../local-server/tables/members'
import { settled, useLocalServer } from '../../tests/localServer'
import { guard } from './guard'
import { routes } from './routes'

const server = useLocalServer()
createApp({}).use(notificationPlugin)
const router = createRouter({ history: createMemoryHistory(), routes })
const route = (address: string) => {
  // A copy of the meta: the guard writes resolved titles into it.
  const found = router.resolve(address)
  return { ...found, meta: { ...found.meta } } as unknown as RouteLocationNormalized
}
const open = (address: string, from = '/') => guard(route(address), route(from))
/** Returns the address to which the guard sends somebody; true if the route opens. */
const outcome = async (address: string, from?: string) => {
  const answer = await open(address, from)
  return typeof answer === 'boolean' ? answer : router.resolve(answer).fullPath
}

const ASKED = (address: string) => `/login?next=${address}`
it.each([
  ['/', '/login'],
  ['/center/A1/member?tab=memo', ASKED('/center/A1/member?tab=memo')],
  ['/select-center', ASKED('/select-center')],
  ['/404', ASKED('/404')],
  ['/terms', true],
  ['/help', true],
  ['/forms/A1-x1', true],
  ['/center/A1/lesson/7/attendance/user', true],
])('signed out, %s leads to %s', async (address, expected) => {
  expect(await outcome(address)).toBe(expected)
})

it.each([
  ['owner', '/', '/center/A1/dashboard'],
  ['owner', '/login?next=/center/A1/payment', '/center/A1/payment'],
  ['owner', '/login?next=//elsewhere.example', '/select-center?auto=true'],
  ['owner', '/center/A1', '/center/A1/dashboard'],
  ['owner', '/center/A1/center/setting', true],
  ['owner', '/center/A1/staff-mine', '/center/A1/dashboard'],
  ['owner', '/notification/platform', '/403'],
  ['owner', '/center/A1/mine', '/center/A1/dashboard'],
  ['staff', '/center/A1/prospect', true],
  ['staff', '/center/A1/center/setting', '/center/A1/dashboard'],
  ['teacher', '/center/A1/member', true],
  ['teacher', '/center/A1/member/create', '/center/A1/dashboard'],
  ['teacher', '/center/A1/staff-mine', true],
  ['driver', '/center/A1/statistics', '/center/A1/dashboard'],
  ['driver', '/center/A1/transport/boarding', true],
  ['member', '/', '/center/A1/mine'],
  ['member', '/center/A1/center/setting', '/center/A1/mine'],
  ['member', '/center/A1/staff-mine', '/center/A1/mine'],
  ['member', '/center/A1/payment', '/center/A1/mine'],
  ['member', '/center/A1/billing', '/center/A1/mine'],
  ['member', '/center/A1/consultation/3/edit', '/center/A1/mine'],
  ['member', '/center/A1/member/7', '/center/A1/mine'],
  ['member', '/center/A1/member/12', true],
  ['member', '/center/A1/lesson/2/attendance', '/center/A1/mine'],
])('%s, %s leads to %s', async (username, address, expected) => {
  await server.signIn(username)
  expect(await outcome(address)).toBe(expected)
})

const SWITCH = (mode: string, address: string) => `/switch-center-view/A1/${mode}?next=${address}`
it.each([
  ['work', '/center/A1/evaluation-results/12', 'member'],
  ['work', '/center/A1/mine', 'member'],
  ['work', '/center/A1/center/setting', '/center/A1/dashboard'],
  ['member', '/center/A1/payment', 'work'],
  ['member', '/center/A1/lesson/9/applications?member_id=12', 'work'],
  ['member', '/center/A1/lesson/9/applications?member_id=9', true],
  ['member', '/center/A1/lesson/9/applications', true],
])('an employee with a child here, in the %s view, opens %s: %s', async (view, address, expected) => {
  await server.signIn('staff')
  const child = server.world.rows(members, 'A1').get(9)
  child.linked_users = [{ ...child.linked_users![0]!, id: 2 }]
  centerMemberView.select('A1', 2, view === 'member')
  const views = ['work', 'member']
  expect(await outcome(address)).toBe(
    views.includes(expected as string) ? SWITCH(expected as string, address) : expected,
  )
  // The same link on the open page is checked as well.
  if (expected === 'work') expect(await outcome(address, address.split('?')[0])).toBe(SWITCH('work', address))
  // Right after a switch of views there is no second switch: the employee is sent to the dashboard.
  if (expected === 'member')
    expect(await open('/center/A1/mine', '/switch-center-view/A1/work')).toMatchObject({ name: 'Dashboard' })
})

it.each([
  ['teacher', '/center/A1/member/create'],
  ['member', '/center/A1/payment'],
])('tells %s why %s does not open', async (username, address) => {
  await server.signIn(username)
  const said = vi.spyOn(useNotifications(), 'warning')
  await outcome(address)
  expect(said.mock.calls).toEqual([['이 화면을 볼 권한이 없습니다.']])
})

it.each([20, -20])('signs in on a device whose clock is %i minutes ahead', async (minutes) => {
  vi.useFakeTimers({ now: Date.now() + minutes * 60_000, toFake: ['Date'] })
  await server.signIn()
  expect(await outcome('/center/A1/member')).toBe(true)
})

it('opens the service notices to its operators', async () => {
  await server.signIn('operator', 'B2')
  expect(await outcome('/notification/platform')).toBe(true)
})

it.each([
  ['/center/A1/member', '/select-center'],
  ['/404', '/select-center'],
  ['/notification/inbox', true],
  ['/help', true],
  ['/select-center/create', true],
])('without a centre, %s leads to %s', async (address, expected) => {
  ;(await server.signIn()).clearCenterAndRole()
  expect(await outcome(address)).toBe(expected)
})

it('leads from the sign-in page back into a centre after a sign-in in another window', async () => {
  const user = await server.signIn('owner', '')
  expect(await outcome('/login?next=/center/B2/member')).toBe('/center/B2/member')
  expect([user.activeCenter, user.role]).toEqual(['B2', 'admin'])
})

it('sends an unknown role to the centre selection', async () => {
  ;(await server.signIn()).setCenterAndRole('A1', 'guest')
  expect(await outcome('/center/A1/dashboard')).toBe('/select-center')
})

it('sends requests to the centre of the route', async () => {
  await server.signIn('owner')
  await open('/center/B2/member')
  expect(apiClient.defaults.headers.common['X-Center-Code']).toBe('B2')
})

it('names members in titles by the word of the centre', async () => {
  await server.signIn('owner')
  saveMemberTitle('A1', '관원')
  const to = route('/center/A1/member/3')
  await guard(to, route('/'))
  expect(to.meta.title).toBe('관원 상세')
})

it('opens a help article without a request', async () => {
  await server.signIn('driver')
  const asked = vi.spyOn(authSession, 'getAccess')
  expect(await open('/center/A1/member?help=3', '/center/A1/member')).toBe(true)
  expect(asked).not.toHaveBeenCalled()
})

it('changes the address of an open page while permissions load again, and then applies them', async () => {
  await server.signIn('staff')
  const search = (text: string) => outcome(`/center/A1/member?search=${text}`, '/center/A1/member')
  await search('김')
  server.world.rows(staffAccess, 'A1').get(2).resources = []
  vi.useFakeTimers({ now: Date.now() + 60_000, toFake: ['Date'] })
  const permissions = server.hold('GET /staff/access/')
  const opened = vi.fn()
  void search('김민').then(opened)
  await permissions.asked
  await settled()
  expect(opened).toHaveBeenCalledWith(true)
  permissions.release()
  await settled()
  expect(await search('김민준')).toBe('/center/A1/dashboard')
})

it.each([
  ['the session has ended', () => authSession.clear(), '/login'],
  ['a kiosk runs', () => startAttendanceLock('A1', { lessonId: 7, url: '' }), '/center/A1/attendance/lock'],
])('leaves an open page that changes its address after %s', async (_case, happen, expected) => {
  await server.signIn('owner')
  happen()
  const address = '/center/A1/member?search=3'
  expect(await outcome(address, '/center/A1/member')).toBe(`${expected}?next=${address}`)
})

it('opens a public form without waiting for the session of somebody else on that phone', async () => {
  await server.signIn('owner')
  authSession.setAccess()
  const renewal = server.hold('POST /user/refresh/')
  const opened = vi.fn()
  const passes = ['/terms', '/forms/A1-x1'].map(async (address) => opened(address, await open(address)))
  await renewal.asked
  await settled()
  expect(opened.mock.calls).toEqual([['/forms/A1-x1', true]])
  renewal.release()
  await Promise.all(passes)
})

it('redirects from the root address even if it names a help article', async () => {
  const answer = await guard(route('/?help=3'), START_LOCATION)
  expect(answer).toBe('/login')
})

it('does not redirect an employee whose permissions could not be loaded', async () => {
  await server.signIn('driver')
  server.world.faults = [{ route: 'GET /staff/access/', status: 500 }]
  expect(await outcome('/center/A1/statistics')).toBe(true)
  expect(await outcome('/center/A1/statistics')).toBe('/center/A1/dashboard')
})

it.each([
  [20, ASKED('/center/A1/member')],
  [45, true],
])('offline with %i seconds of the token left leads to %s', async (left, expected) => {
  await server.signIn('owner')
  vi.useFakeTimers({ now: Date.now() + (15 * 60 - left) * 1000, toFake: ['Date'] })
  server.world.faults = [{ route: 'POST /user/refresh/', status: 503 }]
  expect(await outcome('/center/A1/member')).toBe(expected)
})

const LOCKED = '/center/A1/attendance/lock?next='
it.each([
  ['/center/A1/member', `${LOCKED}/center/A1/member`],
  ['/select-center', `${LOCKED}/select-center`],
  ['/center/a1/member', `${LOCKED}/center/a1/member`],
  ['/center/B2/member', true],
  ['/center/A1/attendance/lock', true],
  ['/center/A1/lesson/7/attendance/user', true],
  ['/notification/inbox', `${LOCKED}/notification/inbox`],
  ['/help', true],
  ['/forms/A1-x1', true],
])('while a kiosk runs, %s leads to %s', async (address, expected) => {
  await server.signIn('owner')
  startAttendanceLock('A1', { lessonId: 7, url: '/center/A1/lesson/7/attendance/user' })
  expect(isAttendanceLocked('A1')).toBe(true)
  expect(await outcome(address)).toBe(expected)
})

beforeEach(() => vi.spyOn(console, 'warn').mockImplementation(() => {}))
