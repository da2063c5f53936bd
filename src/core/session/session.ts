import { nextTick } from 'vue'
import type { Router } from 'vue-router'
import { isOfAnotherAccount, onSessionLoss, refreshAccess, setDefaultAuthorization } from '../apiClient'
import { authSession, SIGNED_OUT_KEY, type AuthTokens } from './authSession'
import { biometricLogin } from './biometricLogin'
import { isPublicRoute } from '../navigation/routeRules'
import { createSessionRestore } from './sessionRestore'
import { useUserStore } from './userStore'

export { refreshAccess }

export const restoreSession = createSessionRestore({
  session: authSession,
  initialize: biometricLogin.initialize,
  canAutoLogin: biometricLogin.canAutoLogin,
  refreshAccess,
  setAuthorization: setDefaultAuthorization,
})

/** Once at start-up: whoever ends the session, the person lands on the sign-in page and finds the way back. */
export function connectSession(router: Router) {
  onSessionLoss({
    ended(version) {
      if (authSession.version === version) useUserStore().endLocalSession()
      leaveForSignIn(router)
    },
    replaced: () => startOver(router),
  })
  window.addEventListener('storage', ({ key, newValue }) => {
    if (key === SIGNED_OUT_KEY && newValue) followSignOut(router)
    if (key === 'access_token' && newValue) followSignIn(newValue, router)
  })
}

/** Another tab signed out. By the time this tab hears of it, somebody may have signed in again. */
function followSignOut(router: Router) {
  if (!authSession.isLoggedOut() || !useUserStore().isLoggedIn) return
  useUserStore().endLocalSession()
  leaveForSignIn(router)
}

/** Another tab keeps its token where this one reads it. */
function followSignIn(token: string, router: Router) {
  const user = useUserStore()
  if (isOfAnotherAccount(token)) {
    authSession.abandon()
    startOver(router)
  } else if (user.accessToken) user.accessToken = token
}

/** A new page and a new choice of centre, so that nothing still belongs to the account before. */
function startOver(router: Router) {
  window.history.replaceState(null, '', router.resolve('/select-center?auto=true').href)
  window.location.reload()
}

/** Run on every return to the window: a session that ended meanwhile leads to the sign-in page. */
export async function checkSessionOnFocus(router: Router) {
  const { version } = authSession
  if ((await restoreSession()) !== 'expired' || authSession.version !== version) return
  useUserStore().accessToken = ''
  leaveForSignIn(router)
}

function leaveForSignIn(router: Router) {
  const { value: route } = router.currentRoute
  if (!isPublicRoute(route)) void router.replace({ path: '/login', query: { next: route.fullPath } })
}

let isSigningOut = false

/**
 * The person signs out on the way to the sign-in page: unsaved input may still hold them back, and then the session that
 * would save it goes on.
 */
export async function signOut(router: Router) {
  if (isSigningOut) return
  isSigningOut = true
  await router.push('/login').finally(() => (isSigningOut = false))
}

/** For the router, before its guard: by now the screen has let the person go. */
export async function endSessionOnTheWay(to: { path: string }) {
  if (isSigningOut && to.path === '/login') await useUserStore().logout()
}

/** A fresh sign-in: nothing of the account before it stays, and loads that began under it are dropped. */
export function startSession(tokens: AuthTokens, { remembered = false, refreshCookie = true } = {}) {
  const user = useUserStore()
  authSession.clear()
  authSession.setRemembered(remembered)
  authSession.markLoggedIn()
  user.clearCenterAndRole()
  user.setUserInfo(null)
  user.membership = user.centerSetting = null
  user.setTokens(tokens)
  if (refreshCookie) authSession.setRefreshCookie(true)
}

/** After an account was deleted: nothing of it stays in this browser. */
export async function forgetAccount() {
  const user = useUserStore()
  user.clearTokens()
  user.clearCenterAndRole()
  user.setUserInfo(null)
  user.membership = user.centerSetting = null
  // The store writes what it keeps a moment after every change.
  await nextTick()
  localStorage.clear()
  sessionStorage.clear()
}
