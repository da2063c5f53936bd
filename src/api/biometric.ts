import type { AuthTokens } from '@/core/session/authSession'
import type { BiometricEnrollment } from '@/core/session/biometricLogin'
import { request } from './request'

/** The server checks the password once more and answers this device's login key with a fresh session. */
export function enrollBiometric(password: string) {
  const options = { headers: { 'X-Native': '1' }, skipAuthRefresh: true }
  return request.post<AuthTokens & BiometricEnrollment>('', '/user/biometric/enroll/', { password }, options)
}

/** Never holds anybody up: the key is useless without the device that kept it. */
export async function revokeBiometric(biometric_id: string | number) {
  const options = { skipAuthRefresh: true, timeout: 3_000 }
  await request.post('', '/user/biometric/revoke/', { biometric_id }, options).catch(() => {})
}
