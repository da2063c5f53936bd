import { DOMWrapper, type VueWrapper } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { accounts } from '../../../local-server/tables/accounts'
import { devices } from '../../../local-server/tables/devices'
import { useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { buttons, press } from '../../../tests/page'
import { pwa } from '@/core/device/pwa'
import AppSettingModal from './AppSettingModal.vue'

const server = useLocalServer()
const page = new DOMWrapper(document.body)
const pushSwitch = () => page.get('[role=switch]')
const toasts = () => page.findAll('[role=alert], [data-slot=description]').map((toast) => toast.text())

async function openSettings(): Promise<VueWrapper> {
  await server.signIn('owner')
  const { wrapper } = await mountApp(AppSettingModal, { modelValue: true })
  await vi.waitFor(() => expect(page.text()).toContain('총 4대 · 활성 3대'))
  await vi.waitFor(() => expect(pushSwitch().attributes('disabled')).toBeUndefined())
  return wrapper
}
const stored = () => server.world.rows(accounts).get(1).push_notification_enabled

test('switching notifications off is saved; a refusal restores the switch and sends nothing more', async () => {
  await openSettings()
  await pushSwitch().trigger('click')
  await vi.waitFor(() => expect(toasts()).toContain('수정 완료'))
  expect([stored(), pushSwitch().attributes('aria-checked')]).toEqual([false, 'false'])

  server.world.faults = [
    { route: 'PATCH /user/me/edit/', status: 400, body: { detail: '지금은 바꿀 수 없습니다.' } },
  ]
  await pushSwitch().trigger('click')
  await vi.waitFor(() => expect(toasts()).toContain('지금은 바꿀 수 없습니다.'))
  expect([stored(), pushSwitch().attributes('aria-checked')]).toEqual([false, 'false'])
})

test('after a request without a response, the switch shows the state on the server', async () => {
  await openSettings()
  server.world.faults = [{ route: 'PATCH /user/me/edit/', lost: true }]
  await pushSwitch().trigger('click')
  await vi.waitFor(() =>
    expect(toasts()).toContain('저장 결과를 확인하지 못했습니다. 현재 설정을 다시 확인해 주세요.'),
  )
  await vi.waitFor(() => expect(pushSwitch().attributes('aria-checked')).toBe('false'))
  expect(stored()).toBe(false)
})

test('removes a device after a question', async () => {
  await openSettings()
  buttons('이 기기 비활성화')[0]!.click()
  await vi.waitFor(() => expect(page.text()).toContain('선택한 기기를 비활성화할까요?'))
  server.world.faults = [{ route: 'DELETE /user/devices/{id}/', status: 500 }]
  await press('삭제')
  await vi.waitFor(() => expect(page.text()).toContain('기기를 삭제하지 못했습니다.'))

  await press('삭제')
  await vi.waitFor(() => expect(page.text()).toContain('총 3대 · 활성 2대'))
  expect(server.world.rows(devices).rows.map(({ id }) => id)).not.toContain(1)
})

test('removing this browser from the list switches its notifications off', async () => {
  const subscription = { unsubscribe: async () => true }
  const registration = { pushManager: { getSubscription: async () => subscription } }
  vi.spyOn(pwa, 'getActiveRegistration').mockResolvedValue(registration as never)
  const tellWorker = vi.spyOn(pwa, 'setWorkerPushEnabled').mockResolvedValue()
  vi.stubGlobal('Notification', { permission: 'granted' })
  localStorage.setItem('orvena:pwa:push-device', JSON.stringify({ id: 3, owner: '1' }))
  await openSettings()
  await vi.waitFor(() => expect(buttons('알림 끄기')).toHaveLength(1))

  buttons('이 기기 비활성화')[2]!.click()
  await press('삭제')
  await vi.waitFor(() => expect(tellWorker).toHaveBeenCalledExactlyOnceWith(false))
  await vi.waitFor(() => expect(buttons('알림 끄기')).toEqual([]))
})
