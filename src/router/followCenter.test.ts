import { expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { authSession } from '@/core/session/authSession'
import { settled, useLocalServer } from '../../tests/localServer'
import { notificationPlugin, useNotifications } from '@/core/overlay/notifications'
import { memberships } from '../../local-server/tables/centers'
import { routesWithoutPages } from '../../tests/routesWithoutPages'
import { followCenter, followMembership } from './followCenter'
import { guard } from './guard'
import { routes } from './routes'

const server = useLocalServer()
const router = createRouter({ history: createMemoryHistory(), routes })
const follow = (address: string, from = '/') => followCenter(router.resolve(address), router.resolve(from))
createApp({}).use(notificationPlugin)

it.each([
  ['/center/B2/mine', 'B2', 'member'],
  ['/center/A1/lesson', 'A1', 'instructor'],
  ['/center/Z9/lesson', 'A1', 'instructor'],
  ['/center/B2/lesson/7/attendance/user', 'A1', 'instructor'],
  ['/notification/inbox', 'A1', 'instructor'],
])('a teacher of A1 and parent in B2 opens %s', async (address, center, role) => {
  const user = await server.signIn('teacher')
  await follow(address)
  expect([user.activeCenter, user.role]).toEqual([center, role])
})

it('enters a centre although another window has cleared the active one', async () => {
  const user = await server.signIn('teacher')
  // Clear only these two values. The rest of the stored centre stays.
  Object.assign(user, { activeCenter: '', activeRole: '' })
  await follow('/center/A1/lesson')
  expect([user.activeCenter, user.role]).toEqual(['A1', 'instructor'])
})

it.each(['Z9', '%', '%E0%A4'])(
  'leads from the foreign centre %s to the centre selection, and says why',
  async (code) => {
    await server.signIn('teacher')
    const said = vi.spyOn(useNotifications(), 'warning')
    expect(await follow(`/center/${code}/lesson`)).toBe('/select-center')
    expect(said).toHaveBeenCalledWith('연결되지 않은 교육기관입니다. 이용할 기관을 선택해 주세요.')
  },
)

it.each([
  ['made an employee', { role: 'staff' }, '/center/A1/dashboard', 'staff'],
  ['removed', { user: 99 }, '/select-center', ''],
])('closes the administrator’s screen for somebody who was %s', async (_case, change, place, role) => {
  const user = await server.signIn('owner')
  const own = createRouter({ history: createMemoryHistory(), routes: routesWithoutPages() })
  own.beforeEach(guard)
  await own.push('/center/A1/center/setting')
  const { rows } = server.world.rows(memberships)
  Object.assign(
    rows.find((row) => row.user === 1 && row.center_code === 'A1')!,
    change,
  )
  followMembership(own)
  await vi.waitFor(() => expect(own.currentRoute.value.path).toBe(place))
  expect([user.role, localStorage.getItem('active_role') ?? '']).toEqual([role, role])
})

it('keeps the member on screen if the new role may see the page as well', async () => {
  await server.signIn('owner')
  const own = createRouter({ history: createMemoryHistory(), routes: routesWithoutPages() })
  own.beforeEach(guard)
  await own.push('/center/A1/dashboard?member=1')
  Object.assign(
    server.world.rows(memberships).rows.find((row) => row.user === 1 && row.center_code === 'A1')!,
    {
      role: 'staff',
    },
  )
  const moved = vi.fn()
  own.afterEach((to) => moved(to.fullPath))
  followMembership(own)
  await vi.waitFor(() => expect(moved).toHaveBeenCalledWith('/center/A1/dashboard?member=1'))
})

it('does not choose a first centre for the person', async () => {
  const user = await server.signIn('teacher', '')
  await follow('/center/B2/mine')
  expect(user.activeCenter).toBe('')
})

it('stays in the centre to which the person has gone back meanwhile', async () => {
  const user = await server.signIn('teacher')
  await Promise.all([follow('/center/B2/mine'), follow('/center/A1/lesson')])
  expect([user.activeCenter, user.role]).toEqual(['A1', 'instructor'])
})

it('delays no navigation inside the active centre, even when the session has to be renewed', async () => {
  await server.signIn('teacher')
  authSession.setAccess()
  server.hold('POST /user/refresh/')
  const passed = vi.fn()
  void follow('/center/A1/lesson?help=lesson-list', '/center/A1/lesson').then(passed)
  await settled()
  expect(passed).toHaveBeenCalled()
})

const CENTERS = 'GET /center/my/'
const insideB2 = (page: string) => follow(`/center/B2/mine/${page}`, '/center/B2/mine')

it('loads the role at the next step inside the centre if the first request has failed', async () => {
  const user = await server.signIn('teacher')
  server.world.faults = [{ route: CENTERS, status: 500 }]
  await follow('/center/B2/mine')
  expect([user.activeCenter, user.role]).toEqual(['A1', 'instructor'])
  await insideB2('attendance')
  expect([user.activeCenter, user.role]).toEqual(['B2', 'member'])
})

it('does not delay steps inside a centre while the response is missing, and sends one request', async () => {
  const user = await server.signIn('teacher')
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  const late = server.hold(CENTERS)
  for (const page of ['attendance', 'lessons']) {
    const step = insideB2(page)
    await late.asked
    await settled()
    vi.runOnlyPendingTimers()
    await step
  }
  // Only the first request is held back. If there had been a second one, its response would have changed
  // the centre.
  expect(user.activeCenter).toBe('A1')
  late.release()
  await settled()
  expect([user.activeCenter, user.role]).toEqual(['B2', 'member'])
})
