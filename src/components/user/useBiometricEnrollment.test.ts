import { expect, test, vi } from 'vitest'
import { enrollments } from '../../../local-server/tables/biometric'
import { useLocalServer } from '../../../tests/localServer'
import { authSession } from '@/core/session/authSession'
import { biometricLogin } from '@/core/session/biometricLogin'
import { biometricEnrollmentErrorText, useBiometricEnrollment } from './useBiometricEnrollment'

const server = useLocalServer()
const atServer = () => server.world.rows(enrollments).rows.length

test('the phone keeps the key, and the session continues with new tokens', async () => {
  await server.signIn('staff')
  const before = authSession.getAccess()
  const kept = vi.spyOn(biometricLogin, 'enroll').mockResolvedValue()
  await useBiometricEnrollment()('orvena')
  expect(kept).toHaveBeenCalledWith(expect.objectContaining({ biometric_user_id: 2 }))
  expect([authSession.getAccess() !== before, atServer()]).toEqual([true, 1])
})

test('a key that the phone cannot store is revoked on the server, and nobody is signed out', async () => {
  await server.signIn('staff')
  vi.spyOn(biometricLogin, 'enroll').mockRejectedValue({ code: 'NOT_ENROLLED' })
  await expect(useBiometricEnrollment()('orvena')).rejects.toEqual({ code: 'NOT_ENROLLED' })
  expect([!!authSession.getAccess(), atServer()]).toEqual([true, 0])
})

test('a sign-out during the setup stores nothing', async () => {
  await server.signIn('staff')
  const kept = vi.spyOn(biometricLogin, 'enroll')
  const enrolling = useBiometricEnrollment()('orvena')
  authSession.clear()
  await expect(enrolling).rejects.toMatchObject({ code: 'SESSION_CHANGED' })
  expect([authSession.getAccess(), kept.mock.calls]).toEqual(['', []])
})

test.each([
  [{ code: 'CANCELLED' }, ''],
  [{ response: { status: 400, data: { detail: '비밀번호가 다릅니다.' } } }, '비밀번호가 다릅니다.'],
  [{ response: { status: 400, data: {} } }, '현재 비밀번호를 확인해 주세요.'],
  [{ code: 'LOCKED_OUT' }, '휴대폰 잠금을 해제한 뒤 다시 설정해 주세요.'],
  [new Error('Network Error'), '생체인증을 설정하지 못했습니다. 앱 설정에서 다시 시도해 주세요.'],
])('the failure %j reads "%s"', async (failure, text) => {
  expect(await biometricEnrollmentErrorText(failure)).toBe(text)
})
