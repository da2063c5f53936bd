import { nextTick } from 'vue'
import type { RouteLocationRaw, Router } from 'vue-router'
import {
  askWhoSignedIn,
  isOfAnotherAccount,
  onSessionLoss,
  refreshAccess,
  setDefaultAuthorization,
} from '../apiClient'
import { isPublicRoute } from '../navigation/routeRules'
import {
  accessTokenCopy,
  authSession,
  readTokenUserId,
  REVISION_KEY,
  SIGNED_OUT_KEY,
  type AuthTokens,
} from './authSession'
import { biometricLogin } from './biometricLogin'
import { pauseSession, sessionPause } from './sessionPause'
import { createSessionRestore } from './sessionRestore'
import { hasUnsavedInput, releaseInput } from './unsavedInput'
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
    pause: () => pauseForInput(router),
    ended: () => void endSession(router, true),
    replaced: () => startOver(router),
  })
  window.addEventListener('storage', ({ key, newValue }) => {
    if (key === SIGNED_OUT_KEY && newValue) followSignOut(router)
    if (key === 'access_token' && newValue) followSignIn(newValue, router)
    if (key === REVISION_KEY && newValue) void followHiddenSignIn()
    if (key === null && useUserStore().isLoggedIn) followDeletion(router)
  })
  dropForeignToken()
}

/** A tab that is loaded anew after another one has signed in finds that account's record beside its own old token. */
function dropForeignToken() {
  const { userInfo } = useUserStore()
  if (userInfo && accessTokenCopy.value && String(userInfo.id) !== currentAccount()) authSession.setAccess()
}

/** Whose screens these are, also after the session has ended. */
const currentAccount = () => readTokenUserId(accessTokenCopy.value)

/** When the server ends a session, typed input stays on its page, covered, for the account that typed it. */
function pauseForInput(router: Router) {
  if (sessionPause.value) return true
  if (isPublicRoute(router.currentRoute.value) || !hasUnsavedInput()) return false
  biometricLogin.suspendAutomaticLogin()
  setDefaultAuthorization('')
  pauseSession(currentAccount())
  return true
}

let isLeaving = false
/** For the router's guard: nothing leads away from a covered page but its own dialog. */
export const isHeldOnPage = () => !!sessionPause.value && !isLeaving

/** Every ending begins here: the screens go first, because they would react to whatever is forgotten of the account. */
async function leaveScreens(router: Router, signInPage: RouteLocationRaw) {
  if (!isPublicRoute(router.currentRoute.value)) {
    isLeaving = true
    releaseInput()
    await router.replace(signInPage).catch(() => {})
    isLeaving = false
  }
  await nextTick()
  sessionPause.value?.giveUp()
}

/** Nobody stays on a screen without a session, whatever became of the sign-in page's files. */
function leaveForSure(router: Router, to: RouteLocationRaw) {
  if (!isPublicRoute(router.currentRoute.value)) window.location.replace(router.resolve(to).href)
}

/** By the server, or by a person in another tab. */
async function endSession(router: Router, isRefused: boolean) {
  const { version } = authSession
  const account = isRefused ? currentAccount() : undefined
  const signInPage = { path: '/login', query: { next: router.currentRoute.value.fullPath } }
  await leaveScreens(router, signInPage)
  if (authSession.version === version) useUserStore().endLocalSession(account)
  leaveForSure(router, signInPage)
}

/** Nobody comes back for the input of a covered page. Whoever has signed in elsewhere meanwhile stays signed in. */
export const giveUpInput = async (router: Router) =>
  authSession.isTakenOver() ? startOver(router) : endSession(router, true)

/** Another tab's session has ended. By the time this tab hears of it, somebody may have signed in again. */
function followSignOut(router: Router) {
  if (!authSession.isLoggedOut() || !useUserStore().isLoggedIn || sessionPause.value) return
  const isRefused = authSession.wasRefused()
  if (!isRefused || !pauseForInput(router)) void endSession(router, isRefused)
}

/** Another tab keeps its token where this one reads it. */
function followSignIn(token: string, router: Router) {
  const user = useUserStore()
  if (isOfAnotherAccount(token)) {
    if (!pauseForInput(router)) startOver(router)
    authSession.abandon()
  } else if (sessionPause.value) {
    authSession.rejoin()
    goOn({ access: token })
  } else if (user.accessToken) user.accessToken = token
}

/** Another tab keeps its token to itself: only the server knows whose it is. */
async function followHiddenSignIn() {
  const { value: pause } = sessionPause
  const tokens = pause && (await askWhoSignedIn().catch(() => undefined))
  if (!tokens || sessionPause.value !== pause || readTokenUserId(tokens.access) !== pause.account) return
  authSession.rejoin()
  goOn(tokens)
}

/** The covered page comes back, and everything that waited is sent. */
function goOn(tokens: AuthTokens) {
  useUserStore().setTokens(tokens)
  setDefaultAuthorization(tokens.access)
  biometricLogin.resumeAutomaticLogin()
  sessionPause.value?.goOn(tokens)
}

/** The storage was emptied: another tab has deleted the account. */
function followDeletion(router: Router) {
  sessionStorage.clear()
  startOver(router, '/login')
}

/** A new page, so that nothing still belongs to the account before. */
function startOver(router: Router, address = '/select-center?auto=true') {
  releaseInput()
  window.history.replaceState(null, '', router.resolve(address).href)
  window.location.reload()
}

/** Run on every return to the window: a session that ended meanwhile leads to the sign-in page. */
export async function checkSessionOnFocus(router: Router) {
  const { version } = authSession
  if ((await restoreSession()) === 'expired' && authSession.version === version)
    await endSession(router, true)
}

let isSigningOut = false
let farewell: Promise<unknown> | undefined

/** For the router's guard: the sign-in page opens although the session still stands. */
export const isOnTheWayOut = () => isSigningOut

/** Unsaved input may still hold the person back, and then the session that would save it goes on. */
export async function signOut(router: Router, to: RouteLocationRaw = '/login') {
  if (isSigningOut) return
  isSigningOut = true
  const refusal = await router.push(to).catch(() => undefined)
  isSigningOut = false
  if (refusal) return
  releaseInput()
  await nextTick()
  farewell = useUserStore().logout()
  leaveForSure(router, to)
}

/** A late answer to the sign-out would take the next session's cookie along. */
export const whenSignedOut = () => farewell

export interface SignInOptions {
  remembered?: boolean
  refreshCookie?: boolean
}

/** A fresh sign-in: nothing of the account before it stays, and loads that began under it are dropped. */
export function startSession(
  tokens: AuthTokens,
  { remembered = false, refreshCookie = true }: SignInOptions = {},
) {
  const user = useUserStore()
  releaseInput()
  authSession.clear()
  authSession.setRemembered(remembered)
  authSession.markLoggedIn()
  user.clearCenterAndRole()
  user.setUserInfo(null, readTokenUserId(tokens.access))
  user.membership = user.centerSetting = null
  user.setTokens(tokens)
  if (refreshCookie) authSession.setRefreshCookie(true)
}

/** A sign-in on a covered page: its own account goes on there, any other one begins anew and sees nothing of it. */
export async function continueSession(router: Router, tokens: AuthTokens, options: SignInOptions = {}) {
  if (readTokenUserId(tokens.access) !== sessionPause.value?.account) {
    await endSession(router, true)
    startSession(tokens, options)
    return router.replace('/select-center?auto=true')
  }
  authSession.markLoggedIn()
  authSession.setRemembered(options.remembered ?? false)
  if (options.refreshCookie ?? true) authSession.setRefreshCookie(true)
  goOn(tokens)
}

/** After an account was deleted: nothing of it stays in this browser. Other tabs see the emptied storage and follow. */
export async function forgetAccount(router: Router) {
  localStorage.clear()
  // From now on nothing is asked in its name.
  authSession.abandon()
  await leaveScreens(router, '/login')
  const user = useUserStore()
  user.clearTokens()
  user.clearCenterAndRole()
  user.setUserInfo(null)
  user.membership = user.centerSetting = null
  // The store writes what it keeps a moment after every change.
  await nextTick()
  localStorage.clear()
  sessionStorage.clear()
  leaveForSure(router, '/login')
}
