import { enrollBiometric, revokeBiometric } from '@/api/biometric'
import { authSession } from '@/core/session/authSession'
import { biometricLogin } from '@/core/session/biometricLogin'
import { isInvalid } from '@/core/errors'
import { readRefusal } from '@/core/refusal'
import { useUserStore } from '@/core/session/userStore'

/** Lets this phone keep a login key, so that later sign-ins need only a fingerprint or a face. */
export function useBiometricEnrollment() {
  const user = useUserStore()
  return enroll

  async function enroll(password: string) {
    const { version } = authSession
    const stopIfSessionChanged = () => {
      if (authSession.version !== version)
        throw Object.assign(new Error('Session changed'), { code: 'SESSION_CHANGED' })
    }
    const enrollment = await enrollBiometric(password)
    stopIfSessionChanged()
    user.setTokens(enrollment)
    authSession.setRefreshCookie(false)
    try {
      await biometricLogin.enroll(enrollment)
    } catch (error) {
      stopIfSessionChanged()
      await revokeBiometric(enrollment.biometric_id)
      throw error
    }
    if (authSession.version !== version) await biometricLogin.disable().catch(() => {})
    stopIfSessionChanged()
    biometricLogin.markOfferSeen(enrollment.biometric_user_id)
    return enrollment
  }
}

/** Returns the message for an error; empty if none is needed. */
export async function biometricEnrollmentErrorText(error: unknown): Promise<string> {
  const { code = '' } = error as { code?: string }
  if (['CANCELLED', 'BUSY', 'SESSION_CHANGED'].includes(code)) return ''
  if (isInvalid(error)) return (await readRefusal(error, '현재 비밀번호를 확인해 주세요.')).text
  if (code === 'NOT_ENROLLED') return '휴대폰 설정에서 지문 또는 얼굴을 등록해 주세요.'
  if (code === 'LOCKED_OUT') return '휴대폰 잠금을 해제한 뒤 다시 설정해 주세요.'
  return '생체인증을 설정하지 못했습니다. 앱 설정에서 다시 시도해 주세요.'
}
