import { onScopeDispose } from 'vue'
import { authSession } from '@/core/session/authSession'

/**
 * Lets a screen check after a request whether it may continue. `watch()` remembers the session and returns a function that tells
 * whether the screen is still shown and nobody has signed in or out since.
 */
export function useSessionWatch() {
  let isShown = true
  onScopeDispose(() => (isShown = false))
  return function watch() {
    const { version } = authSession
    return () => isShown && authSession.version === version
  }
}
