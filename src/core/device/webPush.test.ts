import { reactive } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import { devices } from '../../../local-server/tables/devices'
import { useLocalServer } from '../../../tests/localServer'
import { createWebPush } from './webPush'

const server = useLocalServer()
const told: boolean[] = []
const subscription = { unsubscribe: vi.fn(async () => true) }
const registration = { pushManager: { getSubscription: async () => subscription } } as never
let requestToken = vi.fn(async () => 'token')
const worker = {
  state: reactive({ installed: false, installable: false, ready: true, updateReady: false, error: '' }),
  getActiveRegistration: async () => registration,
  setWorkerPushEnabled: async (on: boolean) => void told.push(on),
}
const push = () => createWebPush({ enabled: true, configured: true, worker, requestToken })
const registered = () => server.world.rows(devices).rows.filter(({ user }) => user === 2)
const stored = () => localStorage.getItem('orvena:pwa:push-device')

beforeEach(async () => {
  told.length = 0
  requestToken = vi.fn(async () => 'token')
  vi.stubGlobal('isSecureContext', true)
  vi.stubGlobal('PushManager', class {})
  vi.stubGlobal('Notification', { permission: 'granted', requestPermission: async () => 'granted' })
  await server.signIn('staff')
})

test('switching on registers this browser for the account, switching off removes it', async () => {
  const { state, enable, disable } = push()
  await enable()
  expect(state).toMatchObject({ active: true, busy: false, error: '' })
  expect(registered()).toMatchObject([{ fcm_token: 'token', device_type: 'web', device_name: '웹 앱' }])
  expect(told).toEqual([false, true])

  await disable()
  expect([state.active, registered(), stored(), told.at(-1)]).toEqual([false, [], null, false])
})

test('leaves notifications off after a sign-out during the registration', async () => {
  const { state, enable, watchSession } = push()
  watchSession()
  requestToken.mockImplementation(async () => {
    window.dispatchEvent(new Event('orvena:session-ended'))
    return 'token'
  })
  await enable()
  expect(state.error).toBe('로그인 상태가 바뀌었습니다. 다시 로그인한 뒤 알림을 켜 주세요.')
  await vi.waitFor(() => expect(told).toEqual([false, false]))
  expect([state.active, registered(), stored()]).toEqual([false, [], null])
})

test('another account in the same browser ends the notifications of the first', async () => {
  const { state, enable, watchSession } = push()
  watchSession()
  await enable()
  window.dispatchEvent(new CustomEvent('orvena:user-context', { detail: 2 }))
  expect(state.active).toBe(true)
  window.dispatchEvent(new CustomEvent('orvena:user-context', { detail: 3 }))
  await vi.waitFor(() => expect([state.active, stored(), told.at(-1)]).toEqual([false, null, false]))
})

test('switches off what the server no longer lists as active', async () => {
  const { state, enable, sync } = push()
  await enable()
  await sync()
  expect(state.active).toBe(true)
  registered()[0]!.is_active = false
  await sync()
  expect([state.active, stored(), registered().length]).toEqual([false, null, 1])
})

test('explains refusals, and what to do about them', async () => {
  const { state, enable } = push()
  server.world.faults = [{ route: 'GET /user/me/', status: 500 }]
  await enable()
  expect(state.error).toBe('웹 알림을 켜지 못했습니다. 인터넷 연결 후 다시 시도해 주세요.')
  vi.stubGlobal('Notification', { permission: 'default', requestPermission: async () => 'denied' })
  await enable()
  expect(state.error).toBe('알림 권한이 허용되지 않았습니다. 브라우저 설정에서 변경할 수 있습니다.')
})
