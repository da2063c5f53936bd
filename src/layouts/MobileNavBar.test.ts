import { expect, it, vi } from 'vitest'
import { staffAccess } from '../../local-server/tables/centers'
import { useLocalServer } from '../../tests/localServer'
import { mountApp } from '../../tests/mountApp'
import { closeTopOverlay } from '@/core/overlay/overlayHistory'
import MobileNavBar from './MobileNavBar.vue'

const server = useLocalServer()
const ALL_MENU = '[aria-controls="mobile-all-menu"]'

async function show(account: string, address = '/center/A1/dashboard') {
  const { role } = await server.signIn(account)
  const { wrapper, router } = await mountApp(MobileNavBar, { role, memberTitle: '관원' }, address)
  const texts = (selector: string) => wrapper.findAll(selector).map((entry) => entry.text())
  const bar = () => texts('.nm-bottombar > :first-child > .bar-cell').join(' ')
  const menu = () =>
    wrapper
      .findAll('#mobile-all-menu [role="group"], #mobile-all-menu nav > :not([role])')
      .map((group) =>
        [group.attributes('aria-label'), ...group.findAll('a').map((link) => link.text())].join(' '),
      )
  return { wrapper, router, bar, menu }
}

it.each([
  [
    'owner',
    '홈 관원 수업 수납 전체',
    [
      '관리 관원 수업 상담 차량',
      '경영 수납 알림 일정 직원',
      ' 확장기능 편의도구',
      '운영 관리 운영 통계 환경 설정',
    ],
  ],
  [
    'teacher',
    '홈 관원 수업 일정 전체',
    ['관리 관원 수업', '경영 일정', ' 확장기능 편의도구', '운영 관리 운영 통계'],
  ],
  ['driver', '홈 운행 일정 전체', ['관리 운행', '경영 일정']],
  ['member', '홈 출석 과제 일정 전체', ['내 활동 출석 과제 수업 신청 일정']],
])('offers %s the entries of the role', async (account, entries, groups) => {
  const { wrapper, bar, menu } = await show(account)
  await vi.waitFor(() => expect(bar()).toBe(entries))
  await wrapper.get(ALL_MENU).trigger('click')
  expect(menu()).toEqual(groups)
})

it('leads a driver with assigned runs to boarding, or to the overview without the right to manage', async () => {
  const driver = server.world.rows(staffAccess, 'A1').get(4)
  const transport = driver.resources.find(({ key }) => key === 'transport')!
  transport.scope = 'assigned'
  const target = async () => {
    const { wrapper } = await show('driver')
    return vi.waitFor(() => wrapper.get('a[href*="transport"]').attributes('href'))
  }
  expect(await target()).toBe('/center/A1/transport/boarding')
  transport.permissions.manage = false
  expect(await target()).toBe('/center/A1/transport/dashboard')
})

it('closes its menu on Back, Escape and every navigation, and offers own contracts only to people who have some', async () => {
  const { wrapper, router } = await show('staff')
  const toggle = wrapper.get<HTMLButtonElement>(ALL_MENU)
  const isOpen = () => toggle.attributes('aria-expanded') === 'true'
  await toggle.trigger('click')
  expect([isOpen(), document.body.dataset.mobileNavExpanded]).toEqual([true, 'true'])
  await vi.waitFor(() => expect(wrapper.text()).toContain('내 근로계약'))

  expect(closeTopOverlay()).toBe(true)
  await vi.waitFor(() => expect(document.activeElement).toBe(toggle.element))
  expect([isOpen(), document.body.dataset.mobileNavExpanded]).toEqual([false, undefined])

  await toggle.trigger('click')
  await router.push('/center/A1/member')
  expect(isOpen()).toBe(false)
})
