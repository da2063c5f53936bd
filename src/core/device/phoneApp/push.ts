import { Capacitor } from '@capacitor/core'
import type { RouteLocationRaw } from 'vue-router'
import { authSession } from '@/core/session/authSession'
import { sendEvent } from '@/core/events'
import { isNativeApp } from '../platform'
import { loadPhonePlugins, type PhonePlugins } from './plugins'
import { registerPushDevice } from './pushDevice'
import { logPush } from './pushLog'

const SAVED_TOKEN = 'last_fcm_token'
const CHANNEL = {
  id: 'default_channel',
  name: '기본 알림',
  description: '오르베나 앱 알림',
  importance: 5,
  visibility: 1,
  vibration: true,
} as const

/**
 * Native notifications of the phone app; does nothing elsewhere. Failures are only logged: the inbox has
 * all notices.
 */
export function createPhonePush(options: {
  native: boolean
  platform: string
  plugins: () => Promise<Pick<PhonePlugins, 'push' | 'preferences'>>
  isSignedIn: () => boolean
  registerDevice: (token: string, platform: string) => Promise<unknown>
}) {
  const { native, platform, plugins, registerDevice } = options
  let listening = false
  let registered = false
  let attempt: Promise<void> | undefined
  let navigate: (route: RouteLocationRaw) => unknown = () => {}
  return { initPush, resendSavedPushToken, setPushNavigator }

  /**
   * Sets the function that opens the route of a tapped notice. It has to wait for the router: the tap may
   * have started the app.
   */
  function setPushNavigator(navigator: typeof navigate) {
    navigate = navigator
  }

  function initPush(): Promise<void> {
    if (!native || registered) return Promise.resolve()
    return (attempt ??= register().finally(() => (attempt = undefined)))
  }

  async function register() {
    try {
      const { push } = await plugins()
      if (!listening) await listen()
      if (platform === 'android')
        await push.createChannel(CHANNEL).catch((error) => logPush('Android 알림 채널 생성 실패:', error))
      let { receive } = await push.checkPermissions()
      if (receive !== 'granted') ({ receive } = await push.requestPermissions())
      if (receive !== 'granted') return logPush('알림 권한이 허용되지 않음')
      await push.register()
      registered = true
    } catch (error) {
      registered = false
      logPush('initPush 실패:', error)
    }
  }

  async function listen() {
    listening = true
    const { push, preferences } = await plugins()
    await push.addListener('registration', async ({ value: token }) => {
      if (!token) return logPush('FCM 토큰이 비어 있음')
      try {
        await preferences.set({ key: SAVED_TOKEN, value: token })
        await registerDevice(token, platform)
      } catch (error) {
        logPush('registration 처리 실패:', error)
      }
    })
    await push.addListener('registrationError', (error) => {
      registered = false
      logPush('FCM 등록 실패:', error)
    })
    await push.addListener('pushNotificationReceived', inboxChanged)
    await push.addListener('pushNotificationActionPerformed', async ({ notification }) => {
      inboxChanged()
      try {
        await navigate(pushTapRoute(notification.data))
      } catch {
        logPush('받은 알림 화면으로 이동하지 못했습니다.')
      }
    })
  }

  /**
   * Registers the device again after each sign-in and resume, so that the server assigns it to the current
   * account.
   */
  async function resendSavedPushToken() {
    if (!native || !options.isSignedIn()) return
    try {
      const { preferences } = await plugins()
      const { value: token } = await preferences.get({ key: SAVED_TOKEN })
      if (token) await registerDevice(token, platform)
    } catch (error) {
      logPush('저장된 FCM 토큰 동기화 실패:', error)
    }
  }
}

const inboxChanged = () => sendEvent('notification-inbox-changed', { reason: 'push' })

/**
 * Returns the route for a tapped notification: the inbox, where a notice from the service's operators opens
 * at once.
 */
export function pushTapRoute(data: { type?: unknown; notice_id?: unknown } | null | undefined) {
  const notice = String(data?.notice_id ?? '')
  const known = data?.type === 'platform_notice' && /^[1-9]\d{0,18}$/.test(notice)
  return { name: 'PersonalNotificationInbox', ...(known && { query: { notice, source: 'platform' } }) }
}

const phonePush = createPhonePush({
  native: isNativeApp(),
  platform: Capacitor.getPlatform(),
  plugins: loadPhonePlugins,
  isSignedIn: () => !!authSession.getAccess(),
  registerDevice: registerPushDevice,
})
export const { initPush, resendSavedPushToken, setPushNavigator } = phonePush

/**
 * Stores the token of a successful sign-in. In the phone app, also registers the phone for the account's
 * notifications.
 */
export async function applyNativeAccessToken(token: string) {
  const access = token.trim()
  if (!access) return
  authSession.setAccess(access)
  if (!isNativeApp()) return
  // Remove the copy of the token that earlier phone apps have stored.
  const { preferences } = await loadPhonePlugins()
  await preferences.remove({ key: 'access_token' }).catch(() => {})
  await resendSavedPushToken()
}
