import { writeStored } from '@/utils/storedText'
import { reactive } from 'vue'
import { authSession, type AuthSession } from './authSession'
import { statusOf } from '../errors'
import { isNativeApp } from '../device/platform'

/** The phone's vault. It returns the sign-in token only after a fingerprint or face check. */
export interface BiometricVault {
  getStatus(): Promise<Partial<BiometricStatus>>
  save(entry: { token: string; biometricId: string; userId: string }): Promise<unknown>
  load(): Promise<{ token?: string }>
  clear(): Promise<unknown>
}

interface BiometricStatus {
  /** The device can check fingerprints or faces. */
  available: boolean
  /** A sign-in token of this device is stored. */
  enrolled: boolean
  label: string
  reason: string
  biometricId: string
  userId: string
}

/** The server's response to an enrolment. */
export interface BiometricEnrollment {
  biometric_token: string
  biometric_id: string | number
  biometric_user_id: string | number
}

const ENABLED = 'orvena:biometric:enabled'
const DISABLED = 'orvena:biometric:disabled'
const MANUAL = 'orvena:biometric:manual-login'
const OFFERED = 'orvena:biometric:offered:'

class BiometricError extends Error {
  constructor(
    readonly code: 'BUSY' | 'INVALID_DATA' | 'UNAVAILABLE' | 'KEY_INVALIDATED',
    message: string,
  ) {
    super(message)
  }
}

/** Sign-in by fingerprint or face in the phone app; elsewhere nothing is ever enrolled. */
export function createBiometricLogin(
  native: boolean,
  vault: BiometricVault,
  session: AuthSession,
  storage: Storage,
) {
  const state = reactive({
    available: false,
    supported: false,
    checked: false,
    enrolled: false,
    label: '생체인증',
    reason: '',
    biometricId: '',
    userId: '',
    busy: false,
  })
  const offered = new Set<string>()
  let automaticUsed = false
  let initialized: Promise<typeof state> | undefined
  const has = (key: string) => storage.getItem(key) === '1'

  return {
    state,
    initialize,
    refreshStatus,
    enroll,
    login,
    disable,
    shouldOffer,
    markOfferSeen,
    consumeAutomaticLogin,
    suspendAutomaticLogin,
    resumeAutomaticLogin,
    canAutoLogin,
  }

  function initialize() {
    if (!initialized) {
      if (native) session.removeLegacyNativeTokens()
      initialized = refreshStatus()
    }
    return initialized
  }

  async function refreshStatus() {
    if (!native) return state
    try {
      const status = await vault.getStatus()
      if (has(DISABLED)) {
        await vault.clear()
        storage.removeItem(DISABLED)
        status.enrolled = false
      }
      Object.assign(state, status, { supported: true, checked: true })
      if (state.enrolled) storage.setItem(ENABLED, '1')
      else storage.removeItem(ENABLED)
    } catch {
      // The vault has failed, so use the stored state: an enrolled device must not renew its session without a fingerprint.
      const enrolled = has(ENABLED) || has(DISABLED)
      Object.assign(state, { available: false, supported: false, checked: true, enrolled })
    }
    return state
  }

  async function exclusively<Result>(work: () => Promise<Result>): Promise<Result> {
    if (state.busy) throw new BiometricError('BUSY', 'Authentication in progress')
    state.busy = true
    try {
      return await work()
    } finally {
      state.busy = false
    }
  }

  function enroll(enrollment: BiometricEnrollment) {
    return exclusively(async () => {
      const { biometric_token: token, biometric_id, biometric_user_id } = enrollment ?? {}
      try {
        if (!native || !token || !biometric_id || !biometric_user_id)
          throw new BiometricError('INVALID_DATA', 'Missing enrollment')
        const [biometricId, userId] = [String(biometric_id), String(biometric_user_id)]
        await vault.save({ token, biometricId, userId })
        storage.removeItem(DISABLED)
        storage.setItem(ENABLED, '1')
        session.setRefreshCookie(false)
        Object.assign(state, { enrolled: true, biometricId, userId })
        resumeAutomaticLogin()
      } catch (error) {
        await disable().catch(() => {})
        throw error
      }
    })
  }

  /** Calls `signIn` with the vault's token and returns its result. */
  function login<Result>(signIn: (token: string) => Promise<Result>): Promise<Result> {
    return exclusively(async () => {
      await initialize()
      if (!native || !state.supported || !state.enrolled || has(DISABLED))
        throw new BiometricError('UNAVAILABLE', 'No biometric enrollment')
      try {
        const { token } = await vault.load()
        if (!token) throw new BiometricError('KEY_INVALIDATED', 'Missing login key')
        return await signIn(token)
      } catch (error) {
        if (isRefusedKey(error)) await disable().catch(() => {})
        throw error
      }
    })
  }

  /** `DISABLED` stays set if the vault can't be cleared; the next status read then finishes the removal. */
  async function disable() {
    const something = !state.checked || state.supported || state.enrolled || has(ENABLED) || has(DISABLED)
    if (!native || !something) return
    storage.setItem(DISABLED, '1')
    storage.removeItem(ENABLED)
    Object.assign(state, { enrolled: false, biometricId: '', userId: '' })
    await vault.clear()
    storage.removeItem(DISABLED)
  }

  function shouldOffer(account: string | number | undefined) {
    const id = String(account ?? '')
    if (!native || !id || !state.available || !state.supported || state.enrolled || offered.has(id))
      return false
    try {
      return !has(OFFERED + id)
    } catch {
      return true
    }
  }

  function markOfferSeen(account: string | number) {
    if (!native) return
    offered.add(String(account))
    try {
      storage.setItem(OFFERED + account, '1')
    } catch {
      // Storage is full or blocked: `offered` prevents another offer until the app is closed.
    }
  }

  /** Returns true at most once per page: the sign-in page then asks for the fingerprint without a click. */
  function consumeAutomaticLogin() {
    const ready = state.checked && state.supported && state.enrolled
    if (!native || automaticUsed || !ready || session.getAccess() || has(MANUAL) || has(DISABLED))
      return false
    automaticUsed = true
    return true
  }

  function suspendAutomaticLogin() {
    automaticUsed = true
    writeStored(MANUAL, '1', () => storage)
  }

  function resumeAutomaticLogin() {
    storage.removeItem(MANUAL)
  }

  /** Whether the session may renew itself: an enrolled phone signs in with its owner's fingerprint instead. */
  function canAutoLogin() {
    return !native || (state.checked && !state.enrolled && !has(DISABLED))
  }
}

export const codeOf = (error: unknown) => (error as { code?: string })?.code
export const isRefusedKey = (error: unknown) => codeOf(error) === 'KEY_INVALIDATED' || statusOf(error) === 401

const phone = () => import('../device/phoneApp/ownPlugins')
const vault: BiometricVault = {
  getStatus: async () => (await phone()).biometricVault.getStatus(),
  save: async (entry) => (await phone()).biometricVault.save(entry),
  load: async () => (await phone()).biometricVault.load(),
  clear: async () => (await phone()).biometricVault.clear(),
}
export const biometricLogin = createBiometricLogin(isNativeApp(), vault, authSession, localStorage)
export const biometricState = biometricLogin.state
