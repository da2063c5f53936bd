import type { AxiosResponse } from 'axios'
import { BY_OTHERS, type AuthSession, type AuthTokens } from './authSession'
import { isSignedOut } from '../errors'

type SessionStatus = 'authenticated' | 'anonymous' | 'logged-out' | 'expired' | 'unavailable' | 'changed'

/**
 * Error of a renewal or session change that was not carried out. Screens check its code and never show its
 * message.
 */
export class SessionError extends Error {
  constructor(
    readonly code: 'SESSION_CHANGED' | 'BUSY',
    message: string,
  ) {
    super(message)
  }
}
export const sessionChanged = () => new SessionError('SESSION_CHANGED', 'Session changed')

const RENEW_BEFORE_SECONDS = 60
/**
 * Time during which a failed renewal isn't repeated: the redirect to the sign-in page would ask for it again
 * at once.
 */
const PAUSE_AFTER_FAILURE_MS = 1_000

/** Returns a function that checks for a usable session and renews one that is about to expire. It never rejects. */
export function createSessionRestore(options: {
  session: AuthSession
  initialize: () => Promise<unknown>
  canAutoLogin: () => boolean
  refreshAccess: () => Promise<{ data: Partial<AuthTokens> }>
  setAuthorization: (token: string) => void
  now?: () => number
}) {
  const { session, initialize, canAutoLogin, refreshAccess, setAuthorization, now = Date.now } = options
  let running: { version: number; status: Promise<SessionStatus> } | undefined
  let failure: { version: number; at: number } | undefined

  return function restoreSession(): Promise<SessionStatus> {
    const { version } = session
    if (running?.version === version) return running.status
    const status = restore(version)
      .catch((): SessionStatus => 'unavailable')
      .finally(() => {
        if (running?.status === status) running = undefined
      })
    running = { version, status }
    return status
  }

  async function restore(version: number): Promise<SessionStatus> {
    const changed = () => session.version !== version || session.isLoggedOut()
    await initialize()
    if (session.version !== version) return 'changed'
    if (session.isLoggedOut()) return without('logged-out')

    const token = session.getAccess()
    if (session.secondsLeft() > RENEW_BEFORE_SECONDS) return signedIn(token)
    if (!token && !(canAutoLogin() && session.hasRefreshCookie())) return without('anonymous')
    // `Math.abs`: the device's clock may have been set back.
    if (failure?.version === version && Math.abs(now() - failure.at) < PAUSE_AFTER_FAILURE_MS)
      return 'unavailable'

    try {
      const { data } = await refreshAccess()
      if (changed()) return 'changed'
      if (!data?.access) return unavailable(version)
      failure = undefined
      session.setAccess(data.access)
      return signedIn(data.access)
    } catch (error) {
      if (changed()) return 'changed'
      if (!isSignedOut(error)) return unavailable(version)
      session.setAccess()
      session.setRefreshCookie(false)
      return without('expired')
    }
  }

  function signedIn(token: string): SessionStatus {
    setAuthorization(token)
    return 'authenticated'
  }
  function without(status: SessionStatus) {
    setAuthorization('')
    return status
  }
  function unavailable(version: number): SessionStatus {
    failure = { version, at: now() }
    return 'unavailable'
  }
}

type Renewal = Promise<Pick<AxiosResponse<AuthTokens>, 'data'>>

/**
 * Returns the function that renews the access token. Calls in a tab share one renewal; the tabs of a
 * browser take turns. A refusal ends the session, unless it was replaced meanwhile or `pause` returns true.
 */
export function createRefreshAccess(options: {
  session: AuthSession
  call: () => Renewal
  ended: (version: number) => void
  lock: <Result>(work: () => Promise<Result>) => Promise<Result>
  /** Called before a refused session ends. `true`: the page waits for its account to sign in again. */
  pause?: () => boolean
  /** Returns the promise of a new sign-in while the page waits for one; otherwise `undefined`. */
  signedInAgain?: () => Renewal | undefined
}) {
  const { session, call, ended, lock, pause = () => false, signedInAgain = () => undefined } = options
  let renewal: { version: number; answer: Renewal } | undefined
  let change: Promise<unknown> | undefined

  return Object.assign(refreshAccess, { withSessionChange })

  async function refreshAccess(): Renewal {
    const newSignIn = signedInAgain()
    if (newSignIn) return newSignIn
    const { version } = session
    if (change) {
      await settled(change)
      if (session.version !== version) throw sessionChanged()
      return refreshAccess()
    }
    if (renewal?.version === version) return renewal.answer
    const answer = lock(() => renew(version))
      // Wait for the sign-in outside of the lock, so that other tabs needn't wait as well.
      .catch((error) => signedInAgain() ?? Promise.reject(error))
      .finally(() => {
        if (renewal?.answer === answer) renewal = undefined
      })
    renewal = { version, answer }
    return answer
  }

  async function renew(version: number) {
    const replaced = () => session.version !== version || session.isLoggedOut()
    if (replaced()) throw sessionChanged()
    const [revision, token] = [session.sharedRevision, session.getAccess()]
    try {
      const answer = await call()
      if (replaced()) throw sessionChanged()
      return answer
    } catch (error) {
      if (!isSignedOut(error) || session.version !== version) throw error
      if (replaced() || session.sharedRevision !== revision || session.getAccess() !== token)
        throw sessionChanged()
      session.markLoggedOut(BY_OTHERS)
      if (pause()) throw error
      session.clear()
      ended(session.version)
      throw error
    }
  }

  /**
   * Runs `work`, which replaces the session, while no token renewal is running. Renewals wait until it has
   * ended, so its own requests must not cause one (`skipAuthRefresh`).
   */
  async function withSessionChange<Result>(work: (version: number) => Promise<Result>): Promise<Result> {
    if (change) throw new SessionError('BUSY', 'Session change in progress')
    const { version } = session
    const before = renewal?.answer
    const running = (async () => {
      await settled(before)
      return lock(async () => {
        if (session.version !== version || session.isLoggedOut()) throw sessionChanged()
        return work(version)
      })
    })()
    change = running
    try {
      return await running
    } finally {
      change = undefined
    }
  }
}

const settled = (work: Promise<unknown> | undefined) => Promise.allSettled([work])
