import { reactive } from 'vue'
import { apiClient } from '../apiClient'
import { SIGNED_OUT_KEY } from '../session/authSession'
import { ClientError } from '@/utils/clientError'
import { pwa, pwaEnabled } from './pwa'
import { settings } from '../settings'
import { listUserDevices, removeUserDevice, type UserDevice } from './userDevices'
import type { CurrentUser } from '../session/userProfile'

const DEVICE = 'orvena:pwa:push-device'
const REVISION = 'orvena:pwa:push-revision'
const LOCK = 'orvena:pwa:push'

/** This browser as the server has registered it, and the account that it belongs to. */
interface PwaPushDevice {
  id: number
  owner: string
}

/**
 * Switches notifications in the browser on and off. Other tabs and accounts may do the same meanwhile: each
 * switch stores a new revision, and switching on stops as soon as there is a newer one.
 */
export function createWebPush(options: {
  enabled: boolean
  configured: boolean
  worker: Pick<typeof pwa, 'state' | 'getActiveRegistration' | 'setWorkerPushEnabled'>
  requestToken: (registration: ServiceWorkerRegistration) => Promise<string>
}) {
  const { enabled, worker } = options
  const state = reactive({ active: false, busy: false, error: '' })
  return { state, unavailableReason, sync, enable, disable, watchSession }

  /** Returns why notifications can't be switched on now; empty if they can. */
  function unavailableReason(): string {
    if (!options.configured) return '웹 알림은 준비 중입니다. 기존 설치 앱 알림은 계속 사용할 수 있습니다.'
    if (!window.isSecureContext || !('Notification' in window) || !('PushManager' in window))
      return '이 브라우저에서는 웹 알림을 지원하지 않습니다. iPhone·iPad는 홈 화면에 추가한 뒤 열어 주세요.'
    if (Notification.permission === 'denied')
      return '브라우저 또는 기기 설정에서 오르베나의 알림 권한을 허용해 주세요.'
    return worker.state.ready ? '' : '웹 앱을 다시 열어 알림 기능을 준비해 주세요.'
  }

  /**
   * Compares browser, storage and server, which may differ since the last visit. If one of them is off,
   * notifications are switched off.
   */
  async function sync() {
    if (!enabled) return
    state.active = false
    const device = storedDevice()
    if (!device) return
    try {
      const registered = (await listUserDevices()).some(({ id, is_active }) => id === device.id && is_active)
      const { pushManager } = await worker.getActiveRegistration()
      const subscribed = await pushManager.getSubscription()
      if (registered && subscribed && Notification.permission === 'granted') state.active = true
      else await disable(false)
    } catch {
      state.error = '이 기기의 알림 상태를 확인하지 못했습니다. 다시 열어 확인해 주세요.'
    }
  }

  async function enable() {
    if (!enabled || state.busy) return
    state.error = unavailableReason()
    if (state.error) return
    // Ask before awaiting anything: browsers allow it only during the user's click.
    const permission = Notification.requestPermission()
    const revision = startRevision()
    state.busy = true
    try {
      if ((await permission) === 'granted') await exclusively(() => register(revision))
      else state.error = '알림 권한이 허용되지 않았습니다. 브라우저 설정에서 변경할 수 있습니다.'
    } catch (error) {
      if (localStorage.getItem(REVISION) === revision)
        await worker.setWorkerPushEnabled(false).catch(() => {})
      state.active = false
      state.error =
        error instanceof ClientError
          ? error.message
          : '웹 알림을 켜지 못했습니다. 인터넷 연결 후 다시 시도해 주세요.'
    } finally {
      state.busy = false
    }
  }

  async function register(revision: string) {
    const { data: account } = await stillWanted(revision, () => apiClient.get<CurrentUser>('/user/me/'))
    if (account.push_notification_enabled === false) throw new ClientError('앱 알림 수신을 먼저 켜 주세요.')
    if (!['number', 'string'].includes(typeof account.id))
      throw new ClientError('로그인 정보를 확인하지 못했습니다.')

    await worker.setWorkerPushEnabled(false)
    const registration = await worker.getActiveRegistration()
    await stillWanted(revision, () => unsubscribe(registration, '이전 알림 연결을 해제하지 못했습니다.'))
    const token = await stillWanted(revision, () => options.requestToken(registration))
    const { data: device } = await stillWanted(revision, () =>
      apiClient.post<UserDevice>('/user/devices/', {
        fcm_token: token,
        device_type: 'web',
        device_name: '웹 앱',
      }),
    )
    if (typeof device.id !== 'number') throw new ClientError('알림 기기를 등록하지 못했습니다.')

    const kept: PwaPushDevice = { id: device.id, owner: String(account.id) }
    localStorage.setItem(DEVICE, JSON.stringify(kept))
    await stillWanted(revision, () => worker.setWorkerPushEnabled(true))
    state.active = true
  }

  /** Runs a step, and throws if somebody has signed out or switched notifications on or off meanwhile. */
  async function stillWanted<Result>(revision: string, step: () => Promise<Result>): Promise<Result> {
    const check = () => {
      if (localStorage.getItem(REVISION) !== revision || localStorage.getItem(SIGNED_OUT_KEY) === '1')
        throw new ClientError('로그인 상태가 바뀌었습니다. 다시 로그인한 뒤 알림을 켜 주세요.')
    }
    check()
    const result = await step()
    check()
    return result
  }

  async function disable(removeAtServer = true) {
    if (!enabled) return
    const device = storedDevice()
    startRevision()
    state.active = false
    await exclusively(async () => {
      await worker.setWorkerPushEnabled(false)
      await unsubscribe(await worker.getActiveRegistration(), '브라우저 알림 해제를 확인하지 못했습니다.')
      localStorage.removeItem(DEVICE)
    })
    if (removeAtServer && device) await removeUserDevice(device.id)
  }

  /** Switches notifications off when the session that switched them on ends. Called once at start-up. */
  function watchSession() {
    if (!enabled) return
    window.addEventListener('orvena:session-ended', () => void forget())
    window.addEventListener('orvena:user-context', ({ detail }) => {
      if (state.busy || storedDevice()?.owner !== String(detail)) void forget()
    })
    window.addEventListener('storage', ({ key, newValue }) => {
      if (key === SIGNED_OUT_KEY && newValue === '1') void forget()
      if (key === DEVICE && !newValue) state.active = false
    })
    if (localStorage.getItem(SIGNED_OUT_KEY) === '1') void forget()
  }

  /** Switches notifications off here only: the session that could remove the device from the server is gone. */
  async function forget() {
    if (!state.busy && !storedDevice()) return
    try {
      await disable(false)
    } catch {
      state.error = '알림 해제를 확인하지 못했습니다. 브라우저 설정에서 알림을 꺼 주세요.'
    }
  }
}

async function unsubscribe({ pushManager }: ServiceWorkerRegistration, refusal: string) {
  const subscription = await pushManager.getSubscription()
  if (subscription && !(await subscription.unsubscribe())) throw new ClientError(refusal)
}

function startRevision(): string {
  const revision = `${Date.now()}${Math.random()}`
  localStorage.setItem(REVISION, revision)
  return revision
}

const exclusively = <Result>(work: () => Promise<Result>): Promise<Result> =>
  navigator.locks ? navigator.locks.request(LOCK, work) : work()

function storedDevice(): PwaPushDevice | undefined {
  try {
    const stored = JSON.parse(localStorage.getItem(DEVICE) ?? 'null')
    return typeof stored?.id === 'number' && typeof stored.owner === 'string' ? stored : undefined
  } catch {
    return undefined
  }
}

const webPushConfigured = settings.webPushEnabled && Object.values(settings.webPush).every(Boolean)

const webPush = createWebPush({
  enabled: pwaEnabled,
  configured: webPushConfigured,
  worker: pwa,
  requestToken: async (registration) => (await import('./pushMessaging')).requestPushToken(registration),
})
export const webPushState = webPush.state
export const {
  unavailableReason: webPushUnavailableReason,
  sync: syncWebPushState,
  enable: enableWebPush,
  disable: disableWebPush,
  watchSession: watchWebPushSession,
} = webPush
