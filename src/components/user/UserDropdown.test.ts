import { DOMWrapper } from '@vue/test-utils'
import { h } from 'vue'
import { beforeAll, expect, test, vi } from 'vitest'
import { fetchPanels } from '@/components/common/panelOnDemand'
import { useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import UserDropdown from './UserDropdown.vue'

beforeAll(fetchPanels)

const server = useLocalServer()
const page = new DOMWrapper(document.body)
const rows = () => page.findAll('[role=menu] [data-slot=itemWrapper]').map((row) => row.text())

async function openMenu(account: string, address: string) {
  const user = await server.signIn(account)
  const settings = vi.fn()
  const Menu = () => h(UserDropdown, { onOpenSettings: settings }, () => h('button', '내 계정 메뉴'))
  const { router } = await mountApp(Menu, {}, address)
  const trigger = page.get('button')
  ;(trigger.element as HTMLElement).focus()
  await trigger.trigger('keydown', { key: 'Enter' })
  return { user, router, settings }
}
const choose = (label: string) =>
  page
    .findAll('[role=menuitem]')
    .find((item) => item.text() === label)!
    .trigger('click')

test('shows the account and links to its contracts', async () => {
  await openMenu('staff', '/center/A1/member')
  await vi.waitFor(() => expect(rows()).toEqual(['이직원A1 · 직원', '내 정보', '내 근로계약', '로그아웃']))
})

test('outside a centre it shows only the account', async () => {
  await openMenu('owner', '/select-center')
  await vi.waitFor(() => expect(rows()).toEqual(['김대표', '내 정보', '로그아웃']))
})

test('the settings open after the menu has returned the focus', async () => {
  const { settings } = await openMenu('owner', '/center/A1/member')
  await vi.waitFor(() => expect(rows()).toContain('내 정보'))
  settings.mockImplementation(() => expect(document.activeElement).toBe(page.get('button').element))
  await choose('내 정보')
  await vi.waitFor(() => expect(settings).toHaveBeenCalledExactlyOnceWith('info'))
})

test('signing out opens the sign-in page, unless a screen with unsaved input prevents it', async () => {
  const { user, router } = await openMenu('owner', '/center/A1/member')
  let isHeldBack = true
  const asked = vi.fn(() => !isHeldBack)
  router.beforeEach(asked)
  await vi.waitFor(() => expect(rows()).toContain('로그아웃'))
  await choose('로그아웃')
  await vi.waitFor(() => expect(rows()).toEqual([]))
  expect([asked.mock.calls.length, user.isLoggedIn]).toEqual([1, true])

  isHeldBack = false
  await page.get('button').trigger('keydown', { key: 'Enter' })
  await vi.waitFor(() => expect(rows()).toContain('로그아웃'))
  await choose('로그아웃')
  await vi.waitFor(() => expect(router.currentRoute.value.path).toBe('/login'))
  expect(user.isLoggedIn).toBe(false)
})
