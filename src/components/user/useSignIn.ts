import { onMounted, onScopeDispose, reactive, ref } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { signIn as requestSignIn, signInWithBiometrics } from '@/api/accounts'
import { liftAttendanceLocks } from '@/core/center/attendanceLock'
import { authSession, readTokenUserId, type AuthTokens } from '@/core/session/authSession'
import { biometricErrorMessage } from '@/core/session/biometricErrors'
import { biometricLogin, biometricState } from '@/core/session/biometricLogin'
import { enterTargetCenter } from '@/core/center/centerEntry'
import { statusOf } from '@/core/errors'
import { useNotifications } from '@/core/overlay/notifications'
import { isNativeApp } from '@/core/device/platform'
import { resolvePostLoginTarget } from '@/core/navigation/routeRules'
import { readRefusal } from '@/core/refusal'
import { startSession, whenSignedOut, type SignInOptions } from '@/core/session/session'
import { SessionError } from '@/core/session/sessionRestore'
import { biometricEnrollmentErrorText, useBiometricEnrollment } from './useBiometricEnrollment'
import { useSessionWatch } from './useSessionWatch'

/** Signs a person in with a password or, on an enrolled phone, with a fingerprint or a face. */
export function useSignIn({
  offerBiometrics = async () => false,
  takeOver,
}: {
  offerBiometrics?: () => Promise<boolean>
  /**
   * Handles a successful sign-in instead of starting a new session and opening the first page. Returns `false` if the user
   * cancels.
   */
  takeOver?: (tokens: AuthTokens, options: SignInOptions) => unknown
}) {
  const route = useRoute()
  const router = useRouter()
  const notify = useNotifications()
  const enroll = useBiometricEnrollment()
  const watchSession = useSessionWatch()
  const form = reactive({ username: '', password: '', remember: false })
  /** `true` until the phone's biometric status is known. */
  const busy = ref(true)
  const starting = ref(isNativeApp())
  const error = ref('')
  onMounted(start)
  onScopeDispose(() => (form.password = ''))

  return { form, busy, starting, error, signIn, signInBiometrically }

  /** Asks for the fingerprint on an enrolled phone, once, unless the user has signed out. */
  async function start() {
    const isCurrent = watchSession()
    await biometricLogin.initialize()
    if (isCurrent() && !authSession.isLoggedOut() && biometricLogin.consumeAutomaticLogin())
      await tryBiometrics()
    busy.value = starting.value = false
  }

  async function signInBiometrically() {
    if (busy.value) return
    busy.value = true
    error.value = ''
    await tryBiometrics()
    busy.value = false
  }

  async function tryBiometrics() {
    let isCurrent = watchSession()
    try {
      await whenSignedOut()
      const tokens = await biometricLogin.login((key) => {
        if (!isCurrent()) throw new SessionError('SESSION_CHANGED', 'Session changed')
        return signInWithBiometrics(key)
      })
      if (!isCurrent()) return
      if (takeOver) {
        if ((await takeOver(tokens, { refreshCookie: false })) !== false) claimPhone()
        return
      }
      startSession(tokens, { refreshCookie: false })
      isCurrent = watchSession()
      await enter()
    } catch (cause) {
      if (isCurrent()) error.value = biometricErrorMessage(cause)
    }
  }

  async function signIn() {
    if (busy.value) return
    if (!form.username || !form.password) return notify.error('아이디와 비밀번호를 입력해 주세요.')
    busy.value = true
    error.value = ''
    let isCurrent = watchSession()
    try {
      await whenSignedOut()
      const tokens = await requestSignIn(
        form.username,
        form.password,
        form.remember && !biometricState.enrolled,
      )
      if (!isCurrent()) return
      const account = readTokenUserId(tokens.access)
      const ownsPhone = biometricState.enrolled && String(biometricState.userId) === account
      const options = { remembered: form.remember, refreshCookie: !ownsPhone }
      if (!takeOver) startSession(tokens, options)
      liftAttendanceLocks(account)
      if (takeOver && (await takeOver(tokens, options)) === false) return
      isCurrent = watchSession()
      // Remove another account's key: this user's fingerprint must not unlock it.
      if (!ownsPhone) await biometricLogin.disable().catch(() => {})
      if (takeOver) return claimPhone()
      if (isCurrent()) await offerEnrollment(account, isCurrent)
      form.password = ''
      if (isCurrent()) await enter()
    } catch (cause) {
      const text = await signInErrorText(cause)
      if (isCurrent()) error.value = text
    } finally {
      busy.value = false
      if (authSession.getAccess()) form.password = ''
    }
  }

  /** Offers biometric sign-in, once for each account on this phone. The user stays signed in whatever the result. */
  async function offerEnrollment(account: string, isCurrent: () => boolean) {
    if (!biometricLogin.shouldOffer(account)) return
    biometricLogin.markOfferSeen(account)
    if (!(await offerBiometrics()) || !isCurrent()) return
    try {
      await enroll(form.password)
      notify.success('생체인증 로그인을 설정했습니다.')
    } catch (cause) {
      const text = await biometricEnrollmentErrorText(cause)
      if (text) notify.warning(text)
    }
  }

  /** Opens the page that the user wanted. The sign-in page leaves no entry in the history. */
  async function enter() {
    const isCurrent = watchSession()
    biometricLogin.resumeAutomaticLogin()
    claimPhone()
    const target = resolvePostLoginTarget(route.query)
    await enterTargetCenter(target)
    if (isCurrent()) await router.replace(target)
  }
}

export type SignIn = ReturnType<typeof useSignIn>

/** Registers this phone in the background for the push notifications of the signed-in account. */
function claimPhone() {
  if (!isNativeApp()) return
  void import('@/core/device/phoneApp/push')
    .then(({ applyNativeAccessToken }) => applyNativeAccessToken(authSession.getAccess()))
    .catch(() => {})
}

async function signInErrorText(error: unknown): Promise<string> {
  switch (statusOf(error)) {
    case 400:
      return (await readRefusal(error, '아이디 또는 비밀번호가 올바르지 않습니다.')).text
    case 401:
      return '아이디 또는 비밀번호가 일치하지 않습니다.'
    case 429:
      return (await readRefusal(error, '요청이 많습니다. 잠시 후 다시 시도해 주세요.')).text
    case 503:
      return '로그인 요청을 처리하지 못했습니다. 잠시 후 다시 시도해 주세요.'
    default:
      return '서버와 통신하지 못했습니다. 네트워크 상태를 확인해 주세요.'
  }
}
