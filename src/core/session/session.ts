import { useEventListener } from '@vueuse/core'
import { nextTick } from 'vue'
import type { RouteLocationRaw, Router } from 'vue-router'
import { writeStored } from '@/utils/storedText'
import {
  askWhoSignedIn,
  isOfAnotherAccount,
  onSessionLoss,
  refreshAccess,
  setDefaultAuthorization,
} from '../apiClient'
import { nextPage, placeAhead } from '../navigation/leaving'
import { isPublicRoute, outlivesSession } from '../navigation/routeRules'
import { useAsk } from '../overlay/ask'
import { forgetNotices } from '../overlay/notifications'
import {
  accessTokenCopy,
  authSession,
  currentAccount,
  DELETED_KEY,
  readTokenUserId,
  REVISION_KEY,
  SIGNED_OUT_KEY,
  type AuthTokens,
} from './authSession'
import { biometricLogin } from './biometricLogin'
import { hasExamAnswerDrafts } from './examDrafts'
import { isPageCovered, pauseSession, sessionPause } from './sessionPause'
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

/**
 * Connects the session to the router, once at start-up. However the session ends, the sign-in page opens
 * and leads back.
 */
export function connectSession(router: Router) {
  onSessionLoss({
    pause: () => pauseForInput(router),
    ended: () => void endSession(router, true),
    replaced: () => pauseForInput(router) || giveWay(router),
  })
  useEventListener(window, 'storage', ({ key, newValue }) => {
    if (key === SIGNED_OUT_KEY && newValue) followSignOut(router)
    if (key === 'access_token' && newValue) followSignIn(newValue, router)
    if (key === REVISION_KEY && newValue) void followHiddenSignIn()
    if (key === DELETED_KEY && newValue && newValue === currentAccount()) followDeletion(router)
    if (!newValue) authSession.keepOwn(accessTokenCopy.value)
  })
  followWhileAside(router)
}

/**
 * Covers a page with unsaved input when others end its session, until the same account signs in again.
 * Returns whether the page is covered.
 */
function pauseForInput(router: Router) {
  if (sessionPause.value) return true
  if (outlivesSession(router.currentRoute.value) || !hasUnsavedInput()) return false
  coverForAccount()
  return true
}

/** Covers the page until its account signs in again, here or in another tab. */
export function coverForAccount() {
  biometricLogin.suspendAutomaticLogin()
  setDefaultAuthorization('')
  authSession.abandon()
  pauseSession(currentAccount())
}

let isLeaving = false
/**
 * Whether the page is covered, because its session has ended or a kiosk is running. The router's guard then refuses every
 * navigation, except those of the dialog that covers the page.
 */
export const isHeldOnPage = () => isPageCovered() && !isLeaving

/**
 * Leaves the screens before the account's data is cleared, because they would react to that. Called first
 * whenever a session ends.
 */
async function leaveScreens(router: Router, signInPage: RouteLocationRaw, stays = isPublicRoute) {
  if (!stays(router.currentRoute.value)) {
    isLeaving = true
    releaseInput()
    await router.replace(signInPage).catch(() => {})
    isLeaving = false
  }
  await nextTick()
  sessionPause.value?.giveUp()
}

/** Loads `to` as a new page if the router couldn't leave the screen, as when the sign-in page's files don't load. */
function leaveForSure(router: Router, to: RouteLocationRaw, stays = isPublicRoute) {
  if (!stays(router.currentRoute.value)) window.location.replace(router.resolve(to).href)
}

/** `isByOthers`: the server or another person ended the session, not the account itself in another tab. */
async function endSession(router: Router, isByOthers: boolean) {
  const { version } = authSession
  const account = isByOthers ? currentAccount() : undefined
  // While a window's first page loads, the router doesn't know its address yet.
  await router.isReady().catch(() => {})
  const stays = isByOthers ? outlivesSession : isPublicRoute
  const { value: current } = router.currentRoute
  // Signing in leads to the page that was just clicked, unless that one needs no account, like the sign-in page itself.
  const ahead = placeAhead(current)
  const signInPage = { path: '/login', query: { next: (isPublicRoute(ahead) ? current : ahead).fullPath } }
  await leaveScreens(router, signInPage, stays)
  if (authSession.version === version) useUserStore().endLocalSession(account)
  leaveForSure(router, signInPage, stays)
}

/** Discards the input of a covered page. A session that has begun in another tab meanwhile is kept. */
export const giveUpInput = async (router: Router) =>
  authSession.isTakenOver() ? startOver(router) : endSession(router, true)

/** Reacts to a sign-out in another tab, unless somebody has signed in again since. */
function followSignOut(router: Router) {
  if (!authSession.isLoggedOut() || !useUserStore().isLoggedIn || sessionPause.value) return
  const isByOthers = !hasSignedOut()
  if (!isByOthers || !pauseForInput(router)) void endSession(router, isByOthers)
}

/** Whether this page's account signed out itself, in any tab: its unsaved input may then be discarded. */
const hasSignedOut = () => authSession.endedBy() === currentAccount()

/** Reacts to a new token that another tab has stored for all tabs. */
function followSignIn(token: string, router: Router) {
  const user = useUserStore()
  if (isOfAnotherAccount(token)) {
    if (!pauseForInput(router)) giveWay(router)
  } else if (sessionPause.value) {
    authSession.rejoin()
    goOn({ access: token })
  } else if (user.accessToken) {
    authSession.followRemembered()
    user.accessToken = token
  }
}

/** Reacts to a sign-in in another tab whose token this tab can't read. Asks the server which account it was. */
async function followHiddenSignIn() {
  const { value: pause } = sessionPause
  const tokens = pause && (await askWhoSignedIn().catch(() => undefined))
  if (!tokens || sessionPause.value !== pause || readTokenUserId(tokens.access) !== pause.account) return
  authSession.rejoin()
  goOn(tokens)
}

/** Uncovers the page and sends the requests that have waited. */
function goOn(tokens: AuthTokens) {
  useUserStore().setTokens(tokens)
  setDefaultAuthorization(tokens.access)
  biometricLogin.resumeAutomaticLogin()
  sessionPause.value?.goOn(tokens)
}

/** Reacts to the deletion of the account in another tab. */
function followDeletion(router: Router) {
  giveWay(router, '/login')
  sessionStorage.clear()
}

/** Catches up on sign-ins and sign-outs after the browser has restored this page from its back/forward cache. */
function followWhileAside(router: Router) {
  let { lastEnd, sharedRevision } = authSession
  useEventListener(window, 'pagehide', () => {
    ;({ lastEnd, sharedRevision } = authSession)
  })
  useEventListener(window, 'pageshow', ({ persisted }) => {
    if (!persisted) return
    if (sessionPause.value) return void (authSession.isTakenOver() && followHiddenSignIn())
    const { accessToken, isLoggedIn } = useUserStore()
    if (!isLoggedIn) return
    if (authSession.isLoggedOut()) return followSignOut(router)
    if (sharedRevision && !authSession.sharedRevision) return followDeletion(router)
    const isOver = authSession.lastEnd !== lastEnd
    if (!isOver) authSession.keepOwn(accessToken)
    const token = authSession.getAccess()
    if (token && !(isOver && token === accessToken)) return followSignIn(token, router)
    // This session has ended, and somebody has signed in since, in a tab whose token this one can't read.
    if (hasSignedOut() || !pauseForInput(router)) giveWay(router)
  })
}

/**
 * Signs this page out, because the browser's session now belongs to another account. After signing in, the user returns to the
 * same address. Pages that work without a session stay open.
 */
function giveWay(router: Router, address?: string) {
  if (!outlivesSession(router.currentRoute.value)) return startOver(router, address)
  authSession.abandon()
  forgetNotices()
  setDefaultAuthorization('')
  accessTokenCopy.value = ''
}

/**
 * Loads the page again, signed out, so that no data of the previous account remains. If a click was about to open another page,
 * loads that one.
 */
function startOver(router: Router, address = nextPage.value?.fullPath ?? router.options.history.location) {
  releaseInput()
  authSession.abandon()
  window.history.replaceState(null, '', router.resolve(address).href)
  window.location.reload()
}

/** Opens the sign-in page if the session has expired. Called on every return to the window. */
export async function checkSessionOnFocus(router: Router) {
  const { version } = authSession
  if ((await restoreSession()) === 'expired' && authSession.version === version)
    await endSession(router, true)
}

let isSigningOut = false
let farewell: Promise<unknown> | undefined
const FAREWELL = 'orvena:auth:farewell'

/**
 * Whether somebody is signing out. The router's guard then allows the sign-in page, although the session
 * hasn't ended yet.
 */
export const isOnTheWayOut = () => isSigningOut

/**
 * Signs out after the sign-in page has opened: people may be asked about unsaved input on the way, and
 * then stay signed in. `isByOthers`: another person may be signing the account out, as before a kiosk.
 * Unsaved input in other windows is then kept for its account.
 */
export async function signOut(router: Router, to: RouteLocationRaw = '/login', { isByOthers = false } = {}) {
  if (isSigningOut) return
  isSigningOut = true
  const isHeldBack =
    !(isByOthers || (await mayLoseAnswers())) || (await router.push(to).catch(() => undefined))
  isSigningOut = false
  if (isHeldBack) return
  releaseInput()
  await nextTick()
  farewell = useUserStore().logout(isByOthers ? currentAccount() : undefined)
  // Lets other tabs wait for the sign-out.
  void navigator.locks?.request(FAREWELL, { mode: 'shared' }, () => farewell).catch(() => {})
  leaveForSure(router, to)
}

/**
 * Asks first if the device holds unsent exam answers: signing out deletes them, and people often sign out
 * because an exam doesn't save.
 */
const mayLoseAnswers = async () =>
  !hasExamAnswerDrafts(currentAccount()) ||
  useAsk()({
    title: '답안을 전송하지 않고 로그아웃할까요?',
    message:
      '아직 전송하지 않은 시험 답안이 이 기기에서 삭제됩니다. 시험을 다시 열어 저장을 마친 뒤에 로그아웃해 주세요.',
    confirmText: '로그아웃',
  })

/** Waits for the sign-outs of all tabs: a late response would remove the cookie of the next session. */
export async function whenSignedOut() {
  await farewell
  await navigator.locks?.request(FAREWELL, () => {}).catch(() => {})
}

export interface SignInOptions {
  remembered?: boolean
  refreshCookie?: boolean
}

/** Begins a new session: removes the previous account's data and drops the loads that began under it. */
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

/** Signs in on a covered page. The same account continues there; another one starts without its data. */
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

/** Removes all data of a deleted account from this browser. Its other tabs follow. */
export async function forgetAccount(router: Router) {
  writeStored(DELETED_KEY, currentAccount())
  localStorage.clear()
  // Stop sending requests for the deleted account.
  authSession.abandon()
  await leaveScreens(router, '/login')
  const user = useUserStore()
  user.clearTokens()
  user.clearCenterAndRole()
  user.setUserInfo(null)
  user.membership = user.centerSetting = null
  // The store saves its record a moment after every change: clear the storage after that.
  await nextTick()
  localStorage.clear()
  sessionStorage.clear()
  leaveForSure(router, '/login')
}
