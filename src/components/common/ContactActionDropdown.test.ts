import { flushPromises } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { fetchPanels } from './panelOnDemand'
import { members } from '../../../local-server/tables/members'
import { useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { press, says } from '../../../tests/page'
import { useUserStore } from '@/core/session/userStore'
import ContactActionDropdown from './ContactActionDropdown.vue'

const server = useLocalServer()
beforeAll(fetchPanels)
beforeEach(() => {
  setActivePinia(createPinia())
  useUserStore().setCenterAndRole('A1', 'admin')
})

async function open(props: object) {
  vi.spyOn(window, 'matchMedia').mockReturnValue(
    Object.assign(new EventTarget(), { matches: false }) as never,
  ) // a wide screen
  const onViewMember = vi.fn()
  const { wrapper, router } = await mountApp(
    ContactActionDropdown,
    { ...props, onViewMember },
    '/center/A1/member',
  )
  const button = wrapper.get<HTMLElement>('[aria-label="연락 옵션"]')
  await button.trigger('click')
  await flushPromises()
  const entry = (label: string) =>
    [...document.querySelectorAll<HTMLElement>('[role="menuitem"]')].find((one) =>
      one.textContent?.includes(label),
    )!
  return { router, button, entry, onViewMember }
}

it.each([
  ['010-1234-5678', '어머니', '어머니 · 010-1234-5678'],
  ['0311234567', '', '031-123-4567'],
  ['02-123-4567', '', '02-123-4567'],
])('offers calls and messages to %s', async (phoneNumber, relation, header) => {
  const { entry } = await open({ phoneNumber, relation, showPhoneHeader: true })
  const digits = phoneNumber.replaceAll('-', '')
  expect(entry('전화 걸기').getAttribute('href')).toBe(`tel:${digits}`)
  expect(entry('문자 보내기').getAttribute('href')).toBe(`sms:${digits}`)
  expect(document.querySelector('[role="menu"]')?.textContent).toContain(header)
})

it('opens the composer with its recipient once the menu has closed', async () => {
  const user = await server.signIn()
  const userId = String(user.userInfo!.id)
  // The account's record may load late, or not at all.
  user.userInfo = null
  const { router, button, entry } = await open({ phoneNumber: '010-1234-5678', name: '김하나' })
  const push = vi.spyOn(router, 'push')
  entry('웹 문자 보내기').click()
  expect(push).not.toHaveBeenCalled()
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('NotificationSend'))
  expect(document.activeElement).toBe(button.element)
  expect(router.currentRoute.value.fullPath).toBe('/center/A1/notification/send')
  expect(push.mock.calls[0]![0]).toMatchObject({
    name: 'NotificationSend',
    state: {
      notificationSelection: {
        recipients: [{ name: '김하나', tel: '01012345678', source: 'manual' }],
        centerCode: 'A1',
        userId,
      },
    },
  })
})

it('writes to the member’s current number, and asks about a former member', async () => {
  await server.signIn()
  const row = server.world.rows(members, 'A1').get(12)
  const member = { id: 12, field: 'sub_tel' }
  const { router, entry } = await open({ phoneNumber: '010-1234-5678', name: '정하린', member })
  Object.assign(row, { sub_tel: '010-9999-0000', status: '이용종료' })
  entry('웹 문자 보내기').click()
  await says('이용종료 1명: 정하린')
  await press('그래도 진행')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('NotificationSend'))
  expect(router.options.history.state.notificationSelection).toMatchObject({
    recipients: [{ name: '정하린', tel: '01099990000' }],
  })
})

it('offers no message to users who may not send any', async () => {
  useUserStore().setCenterAndRole('A1', 'instructor')
  const { entry } = await open({ phoneNumber: '010-1234-5678' })
  expect([!!entry('전화 걸기'), !!entry('웹 문자 보내기')]).toEqual([true, false])
})

it('asks its owner to show the member', async () => {
  const { entry, onViewMember } = await open({ phoneNumber: '010', showMemberAction: true })
  entry('회원 정보 보기').click()
  await vi.waitFor(() => expect(onViewMember).toHaveBeenCalledOnce())
})
