import { CanceledError } from 'axios'
import { ref, shallowRef, watch } from 'vue'
import type { AuthTokens } from './authSession'

/**
 * A session that has ended while the page holds unsaved input. The page is covered and its requests wait
 * until the same account signs in again.
 */
interface SessionPause {
  account: string
  signedInAgain: Promise<{ data: AuthTokens }>
  goOn: (tokens: AuthTokens) => void
  /** Discards the input: waiting requests are dropped without a message. */
  giveUp: () => void
}

export const sessionPause = shallowRef<SessionPause>()
/**
 * Code of the centre whose kiosk runs in another window while this page has unsaved input. The page is
 * covered, but stays signed in.
 */
export const coveringLock = ref('')
export const isPageCovered = () => !!sessionPause.value || !!coveringLock.value
/**
 * Resolves when the user has signed in again or unlocked the page; rejects if its input was discarded.
 * `undefined` if the page isn't covered.
 */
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
  // Avoids an unhandled rejection if no request is waiting.
  signedInAgain.catch(() => {})
  sessionPause.value = { account, signedInAgain, goOn, giveUp }

  function finish(settle: () => void) {
    sessionPause.value = undefined
    settle()
  }
}
