import type { AuthTokens } from '@/core/session/authSession'
import type { BiometricEnrollment } from '@/core/session/biometricLogin'
import { request } from './request'

/** Checks the password again, and returns a login key for this device with a new session. */
export function enrollBiometric(password: string) {
  const options = { headers: { 'X-Native': '1' }, skipAuthRefresh: true }
  return request.post<AuthTokens & BiometricEnrollment>('', '/user/biometric/enroll/', { password }, options)
}

/** Ignores failures and gives up after 3 seconds: the key is useless without the device that stores it. */
export async function revokeBiometric(biometric_id: string | number) {
  const options = { skipAuthRefresh: true, timeout: 3_000 }
  await request.post('', '/user/biometric/revoke/', { biometric_id }, options).catch(() => {})
}
