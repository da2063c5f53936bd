/*
 * Tests push registration, the device record at the server, the Back button and the status bar
 * without a phone. Fake plugins go in through the loaders that the code accepts; a test then reads
 * the recorded calls and fires native events by calling the stored listeners. The device test
 * builds on the shared session and the stored device id, so its steps depend on their order.
 */
import { expect, test, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { routesWithoutPages } from '../../../../tests/routesWithoutPages'
import { authSession } from '@/core/session/authSession'
import { createPhonePush, pushTapRoute } from './push'
import { registerPushDevice, removePushDevice } from './pushDevice'
import { setupShellEvents } from './shellEvents'
import { setupStatusBar } from './statusBar'

/** A fake plugin of the phone shell: records its calls and sends events to the page. */
function phone(answers: Record<string, unknown> = {}) {
  const asked: string[] = []
  const listeners: Record<string, (event?: unknown) => unknown> = {}
  // Every property read gives an async function, even for then. The proxy therefore has to be
  // handed over inside an object: returned bare from an async loader, it would be awaited as a
  // promise that never settles.
  const plugin = new Proxy({} as any, {
    get:
      (_target, name: string) =>
      async (...args: any[]) => {
        if (name === 'addListener') listeners[args[0]] = args[1]
        else asked.push(name)
        const answer = answers[name]
        if (answer instanceof Error) throw answer
        return answer
      },
  })
  return { plugin, asked, listeners }
}

function setUp(receive: string) {
  const { plugin, asked, listeners } = phone({
    checkPermissions: { receive: 'prompt' },
    requestPermissions: { receive },
    get: { value: 'kept' },
  })
  const registerDevice = vi.fn(async () => null)
  const push = createPhonePush({
    native: true,
    platform: 'android',
    plugins: async () => ({ push: plugin, preferences: plugin }),
    isSignedIn: () => true,
    registerDevice,
  })
  return { ...push, asked, listeners, registerDevice }
}

test('registers once, keeps the token and opens the inbox for a tapped notice', async () => {
  const { initPush, setPushNavigator, asked, listeners, registerDevice } = setUp('granted')
  const opened = vi.fn()
  setPushNavigator(opened)
  // The two parallel calls share one pending attempt, and the later call stops at the registered
  // flag, so permission is requested once.
  await Promise.all([initPush(), initPush()])
  await initPush()
  expect(asked).toEqual(['createChannel', 'checkPermissions', 'requestPermissions', 'register'])

  await listeners.registration!({ value: 'token' })
  expect(registerDevice).toHaveBeenCalledExactlyOnceWith('token', 'android')

  const changed = vi.fn()
  window.addEventListener('notification-inbox-changed', changed, { once: true })
  await listeners.pushNotificationActionPerformed!({
    notification: { data: { type: 'platform_notice', notice_id: 12 } },
  })
  expect(changed).toHaveBeenCalledOnce()
  expect(opened).toHaveBeenCalledWith({
    name: 'PersonalNotificationInbox',
    query: { notice: '12', source: 'platform' },
  })
  // A notice id must start with 1 to 9, so 012 gives the plain inbox, while the number 12 above
  // became the query text 12.
  expect(pushTapRoute({ type: 'platform_notice', notice_id: '012' })).toEqual({
    name: 'PersonalNotificationInbox',
  })
})

test('logs one warning and does not register when permission is refused', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const { initPush, asked } = setUp('denied')
  await initPush()
  expect(asked).not.toContain('register')
  expect(warn.mock.calls).toEqual([['[push]', '알림 권한이 허용되지 않음']])
})

test('registers the device at the server, and logs a refusal without token or body', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  // getInfo answers for both plugins: manufacturer and model name the device, version the app. The
  // failing getId becomes a null device_id.
  const { plugin } = phone({
    getInfo: { manufacturer: 'Samsung', model: 'S24', version: '1.2' },
    getId: new Error(),
  })
  // One Response object answers both the POST and the DELETE. A body can be read only once, which
  // is enough because removePushDevice doesn't read it.
  const send = vi.spyOn(globalThis, 'fetch').mockResolvedValue(new Response('{"id":5}'))
  const register = () =>
    registerPushDevice(' token ', 'Android', async () => ({ app: plugin, device: plugin }))
  expect(await register()).toBeNull()
  expect(send).not.toHaveBeenCalled()

  authSession.markLoggedIn()
  authSession.setAccess('secret')
  expect(await register()).toEqual({ id: 5 })
  const [address, request] = send.mock.calls[0]!
  expect(address).toBe('http://local-server/api/user/devices/')
  expect(JSON.parse(String(request!.body))).toEqual({
    fcm_token: 'token',
    device_type: 'android',
    device_name: 'Samsung S24',
    device_id: null,
    app_version: '1.2',
  })

  // Signing out removes the device, once.
  await removePushDevice('secret')
  // The first call clears the stored id before its request, so this one finds none and the total
  // stays at one POST and one DELETE.
  await removePushDevice('secret')
  expect(send).toHaveBeenCalledTimes(2)
  const [gone, removal] = send.mock.calls[1]!
  expect([removal!.method, gone]).toEqual(['DELETE', 'http://local-server/api/user/devices/5/'])

  send.mockResolvedValue(new Response('no', { status: 401 }))
  expect(await register()).toBeNull()
  expect(warn.mock.calls.at(-1)).toEqual(['[push]', '인증 실패(401). access_token 확인 필요.'])

  send.mockRejectedValue(new DOMException('signal timed out', 'TimeoutError'))
  expect(await register()).toBeNull()
  expect(warn.mock.calls.at(-1)).toEqual(['[push]', 'FCM 등록 요청 시간 초과'])
  // The 401 text itself contains access_token, so the pattern looks for the untrimmed argument as
  // JSON quotes it.
  expect(JSON.stringify(warn.mock.calls)).not.toMatch(/secret|token "/)
  authSession.clear()
})

test('leaves the app by the Back button only where nothing is left to go back to', async () => {
  const { plugin, asked, listeners } = phone()
  const router = createRouter({ history: createMemoryHistory(), routes: routesWithoutPages() })
  await router.push('/terms')
  await setupShellEvents(router, async () => ({ app: plugin }))
  listeners.backButton!()
  expect(asked).toEqual(['exitApp'])
})

test('the status bar follows the theme', async () => {
  const setBackgroundColor = vi.fn(async () => {})
  const StatusBar = {
    setBackgroundColor,
    setStyle: async () => {},
    setOverlaysWebView: async () => {},
  } as never
  await setupStatusBar('ios', async () => ({ StatusBar }))
  // The status bar code reads the theme from the document, not from the event, so the attribute
  // must be set before the event goes out.
  document.documentElement.dataset.theme = 'dark'
  window.dispatchEvent(new CustomEvent('theme-changed', { detail: { theme: 'dark' } }))
  // The event gives no promise to await, so the test polls until the second colour arrives.
  await vi.waitFor(() =>
    expect(setBackgroundColor.mock.calls).toEqual([[{ color: '#FFFFFF' }], [{ color: '#111111' }]]),
  )
  delete document.documentElement.dataset.theme
})
