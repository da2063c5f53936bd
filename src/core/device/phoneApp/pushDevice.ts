import { authSession } from '@/core/session/authSession'
import { settings } from '@/core/settings'
import { readStored, writeStored } from '@/utils/storedText'
import { loadPhonePlugins, type PhonePlugins } from './plugins'
import { logPush } from './pushLog'

/** Storage key of the id that the server has given this phone since the last sign-in. */
const DEVICE = 'orvena:push-device'
const REFUSALS: Record<number, string> = {
  400: '요청값 오류(400).',
  401: '인증 실패(401). access_token 확인 필요.',
  403: '권한 거부(403).',
  404: '기기 등록 API 없음(404).',
}

/**
 * Tells the server which device receives the account's notifications. Doesn't use `apiClient`: this runs in
 * the background, and a refusal must neither renew nor end a session. Returns the server's response, else
 * null.
 */
export async function registerPushDevice(
  token: string,
  platform: string,
  plugins: () => Promise<Pick<PhonePlugins, 'app' | 'device'>> = loadPhonePlugins,
): Promise<unknown> {
  const fcm_token = token.trim()
  const access = authSession.getAccess()
  if (!fcm_token) logPush('전송할 FCM 토큰이 비어있음')
  if (!fcm_token || !access) return null
  try {
    const response = await fetch(`${settings.apiBaseUrl}/user/devices/`, {
      method: 'POST',
      headers: { Authorization: `Bearer ${access}`, 'Content-Type': 'application/json' },
      body: JSON.stringify({
        fcm_token,
        device_type: deviceType(platform),
        ...(await describeDevice(plugins)),
      }),
      signal: AbortSignal.timeout(20_000),
    })
    const text = await response.text()
    if (response.ok) {
      const device = parsed(text)
      const { id } = (device ?? {}) as { id?: number }
      writeStored(DEVICE, id ? String(id) : null)
      return device
    }
    logPush('FCM 토큰 저장 실패:', response)
    const reason = response.status >= 500 ? `서버 오류: ${response.status}` : REFUSALS[response.status]
    if (reason) logPush(reason)
  } catch (error) {
    logPush('FCM 토큰 요청 실패:', error)
    logPush(failureReason(error))
  }
  return null
}

/**
 * Removes the device at sign-out, so that the next person gets no notices of this account. `access` is the
 * token of the session that has just ended.
 */
export async function removePushDevice(access: string) {
  const device = readStored(DEVICE)
  if (!device || !access) return
  writeStored(DEVICE, null)
  try {
    await fetch(`${settings.apiBaseUrl}/user/devices/${device}/`, {
      method: 'DELETE',
      headers: { Authorization: `Bearer ${access}` },
      signal: AbortSignal.timeout(3_000),
    })
  } catch (error) {
    logPush('기기 해제 요청 실패:', error)
  }
}

function deviceType(platform: string) {
  const name = platform.toLowerCase()
  return ['ios', 'android', 'web'].find((type) => name.includes(type)) ?? (name || 'web')
}

async function describeDevice(plugins: () => Promise<Pick<PhonePlugins, 'app' | 'device'>>) {
  const { app, device } = await plugins()
  const [info, id, version] = await Promise.all([
    device.getInfo().catch(() => undefined),
    device.getId().catch(() => undefined),
    app.getInfo().catch(() => undefined),
  ])
  return {
    device_name: [info?.manufacturer, info?.model].filter(Boolean).join(' ') || null,
    device_id: id?.identifier ?? null,
    app_version: version?.version ?? null,
  }
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}

function failureReason(error: unknown) {
  const message = String((error as Error | undefined)?.message).toLowerCase()
  if (/abort|timed out/.test(message)) return 'FCM 등록 요청 시간 초과'
  if (/ssl|cleartext/.test(message)) return 'SSL 설정 확인 필요'
  if (/network|failed to fetch/.test(message)) return '네트워크 연결 실패'
  return 'FCM 등록 요청 실패'
}
