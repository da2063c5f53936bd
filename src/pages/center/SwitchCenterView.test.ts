import { expect, test, vi } from 'vitest'

import CenterViewSwitch from '@/components/center/CenterViewSwitch.vue'
import { storedCenterName } from '@/core/center/activeCenter'
import { centerMemberView } from '@/core/center/centerMemberView'
import { memberships } from '../../../local-server/tables/centers'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import SwitchCenterView from './SwitchCenterView.vue'

const server = useLocalServer()

test('an employee with a child in the centre changes into its screens and back', async () => {
  const user = await server.signIn('staff')
  const { wrapper, router } = await mountApp(SwitchCenterView, {}, '/switch-center-view/A1/member')
  await vi.waitFor(() => expect(router.currentRoute.value.fullPath).toBe('/center/A1/mine'))
  expect(user.role).toBe('member')
  wrapper.unmount()

  const bar = await mountApp(CenterViewSwitch, {}, '/center/A1/mine')
  await vi.waitFor(() => expect(bar.wrapper.get('[aria-current=page]').text()).toBe('내 자녀'))
  expect(bar.wrapper.get('a').attributes('href')).toBe('/switch-center-view/A1/work')
  bar.wrapper.unmount()

  await mountApp(SwitchCenterView, {}, '/switch-center-view/A1/work')
  await vi.waitFor(() => expect(user.role).toBe('staff'))
})

test.each([
  ['staff', 'member', '/center/A1/evaluation-results/113', '/center/A1/evaluation-results/113'],
  ['driver', 'member', '/center/A1/evaluation-results/113', '/center/A1/dashboard'],
  ['staff', 'work', '//elsewhere.example', '/center/A1/dashboard'],
])('%s, changing into the %s view for %s, comes to %s', async (account, mode, next, expected) => {
  await server.signIn(account)
  const { router } = await mountApp(SwitchCenterView, {}, `/switch-center-view/A1/${mode}?next=${next}`)
  await vi.waitFor(() => expect(router.currentRoute.value.fullPath).toBe(expected))
})

test('a centre that another window has entered keeps its name', async () => {
  const user = await server.signIn('teacher')
  server.world.rows(memberships).rows.find((row) => row.user === 3 && row.center_code === 'B2')!.role =
    'staff'
  Object.assign(localStorage, { active_center: 'B2', active_center_name: '소리샘 음악학원' })
  await mountApp(SwitchCenterView, {}, '/switch-center-view/B2/work')
  await vi.waitFor(() => expect([user.activeCenter, user.role]).toEqual(['B2', 'staff']))
  expect(storedCenterName('B2')).toBe('소리샘 음악학원')
})

test('lets an employee return to the work view when the server fails, and offers both views later', async () => {
  await server.signIn('staff')
  centerMemberView.select('A1', 2, true)
  server.world.faults = [{ route: 'GET /center/view-context/', status: 500 }]
  const { wrapper } = await mountApp(CenterViewSwitch, {}, '/center/A1/mine')
  await settled()
  const views = () => wrapper.findAll('a').map((link) => link.text())
  expect(views()).toEqual(['직원 업무'])
  window.dispatchEvent(new Event('online'))
  await vi.waitFor(() => expect(views()).toEqual(['직원 업무', '내 자녀']))
})

test.each([
  ['owner', '/switch-center-view/A1/work'],
  ['driver', '/switch-center-view/A1/member'],
  ['staff', '/switch-center-view/A1/other'],
  ['driver', '/switch-center-view/Z9/work', '이 교육기관에 연결되어 있지 않습니다.'],
])(
  '%s is refused at %s and stays in the old view',
  async (account, address, reason = '이 화면으로 전환할 수 없습니다.') => {
    const user = await server.signIn(account)
    const { role } = user
    const { wrapper, router } = await mountApp(SwitchCenterView, {}, address)
    await vi.waitFor(() => expect(wrapper.get('[role=alert]').text()).toContain(reason))
    expect([router.currentRoute.value.fullPath, user.role]).toEqual([address, role])
  },
)
