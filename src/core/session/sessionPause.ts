import { CanceledError } from 'axios'
import { ref, shallowRef, watch } from 'vue'
import type { AuthTokens } from './authSession'

/**
 * The session has ended while the page holds unsaved input. Until the same account signs in again the page lies covered and
 * its requests wait, as they do while a token is renewed.
 */
interface SessionPause {
  account: string
  signedInAgain: Promise<{ data: AuthTokens }>
  goOn: (tokens: AuthTokens) => void
  /** Nobody comes back for the input: what waits is dropped without a message. */
  giveUp: () => void
}

export const sessionPause = shallowRef<SessionPause>()
/** The centre whose kiosk has begun on this device while the page holds unsaved input: it lies covered, too, but its session goes on. */
export const coveringLock = ref('')
export const isPageCovered = () => !!sessionPause.value || !!coveringLock.value
/** Until the covered page is free again; fails when its input was given up. */
export const whenUncovered = (): Promise<unknown> | undefined =>
  sessionPause.value?.signedInAgain ?? (coveringLock.value ? whenUnlocked() : undefined)

const whenUnlocked = () =>
  new Promise<void>((done) => watch(coveringLock, () => done(), { once: true, flush: 'sync' }))

export function pauseSession(account: string) {
  let goOn!: SessionPause['goOn']
  let giveUp!: SessionPause['giveUp']
  const signedInAgain = new Promise<{ data: AuthTokens }>((resolve, reject) => {
    goOn = (tokens) => finish(() => resolve({ data: tokens }))
    giveUp = () => finish(() => reject(new CanceledError('로그인이 끝났습니다.')))
  })
  // Without a request that waits for it, nobody would catch the failure.
  signedInAgain.catch(() => {})
  sessionPause.value = { account, signedInAgain, goOn, giveUp }

  function finish(settle: () => void) {
    sessionPause.value = undefined
    settle()
  }
}
