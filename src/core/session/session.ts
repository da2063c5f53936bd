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

/** Once at start-up: whoever ends the session, the person lands on the sign-in page and finds the way back. */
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

/** When its session ends by anybody else's hand, typed input stays on its page, covered, for the account that typed it. */
function pauseForInput(router: Router) {
  if (sessionPause.value) return true
  if (outlivesSession(router.currentRoute.value) || !hasUnsavedInput()) return false
  coverForAccount()
  return true
}

/** Until its account signs in, here or in another tab. */
export function coverForAccount() {
  biometricLogin.suspendAutomaticLogin()
  setDefaultAuthorization('')
  authSession.abandon()
  pauseSession(currentAccount())
}

let isLeaving = false
/** For the router's guard: nothing leads away from a covered page but its own dialog. */
export const isHeldOnPage = () => isPageCovered() && !isLeaving

/** Every ending begins here: the screens go first, because they would react to whatever is forgotten of the account. */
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

/** Nobody stays on a screen without a session, whatever became of the sign-in page's files. */
function leaveForSure(router: Router, to: RouteLocationRaw, stays = isPublicRoute) {
  if (!stays(router.currentRoute.value)) window.location.replace(router.resolve(to).href)
}

/** By its own person in another tab, or by the server and others. */
async function endSession(router: Router, isByOthers: boolean) {
  const { version } = authSession
  const account = isByOthers ? currentAccount() : undefined
  // The first page of a window: the guard leads on from its address, which the router doesn't know yet.
  await router.isReady().catch(() => {})
  const stays = isByOthers ? outlivesSession : isPublicRoute
  const signInPage = { path: '/login', query: { next: router.currentRoute.value.fullPath } }
  await leaveScreens(router, signInPage, stays)
  if (authSession.version === version) useUserStore().endLocalSession(account)
  leaveForSure(router, signInPage, stays)
}

/** Gives up the input of a covered page. A session that has begun in another tab meanwhile goes on. */
export const giveUpInput = async (router: Router) =>
  authSession.isTakenOver() ? startOver(router) : endSession(router, true)

/** Another tab's session has ended. By the time this tab hears of it, somebody may have signed in again. */
function followSignOut(router: Router) {
  if (!authSession.isLoggedOut() || !useUserStore().isLoggedIn || sessionPause.value) return
  const isByOthers = !hasSignedOut()
  if (!isByOthers || !pauseForInput(router)) void endSession(router, isByOthers)
}

/** Whether this page's own person has signed out, in any tab: then its input may go. */
const hasSignedOut = () => authSession.endedBy() === currentAccount()

/** Another tab keeps its token where this one reads it. */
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

/** Another tab has deleted the account. */
function followDeletion(router: Router) {
  giveWay(router, '/login')
  sessionStorage.clear()
}

/** A page that the browser has kept aside (Back over another site) has heard nothing meanwhile: it makes up for it. */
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
    // This session is over, and somebody has signed in since, in a tab of their own.
    if (hasSignedOut() || !pauseForInput(router)) giveWay(router)
  })
}

/**
 * The browser's session belongs to somebody else now. This page never goes on in it: it asks for a password and then leads back,
 * and what outlives a session goes on without one.
 */
function giveWay(router: Router, address?: string) {
  if (!outlivesSession(router.currentRoute.value)) return startOver(router, address)
  authSession.abandon()
  forgetNotices()
  setDefaultAuthorization('')
  accessTokenCopy.value = ''
}

/** A new page, so that nothing still belongs to the account before. Nobody is signed in for it. */
function startOver(router: Router, address = router.options.history.location) {
  releaseInput()
  authSession.abandon()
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
const FAREWELL = 'orvena:auth:farewell'

/** For the router's guard: the sign-in page opens although the session still stands. */
export const isOnTheWayOut = () => isSigningOut

/**
 * Goes to the sign-in page first: there people may be asked about unsaved input and stay, and then their session goes on.
 * `isByOthers`: somebody else may be signing the person out, as before a kiosk. What was typed in other windows then stays for
 * its account.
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
  // Other tabs see that it is under way.
  void navigator.locks?.request(FAREWELL, { mode: 'shared' }, () => farewell).catch(() => {})
  leaveForSure(router, to)
}

/**
 * Asks first if the device holds exam answers that were never sent: signing out removes them, and people try just that when an
 * exam doesn't save.
 */
const mayLoseAnswers = async () =>
  !hasExamAnswerDrafts(currentAccount()) ||
  useAsk()({
    title: '답안을 전송하지 않고 로그아웃할까요?',
    message:
      '아직 전송하지 않은 시험 답안이 이 기기에서 삭제됩니다. 시험을 다시 열어 저장을 마친 뒤에 로그아웃해 주세요.',
    confirmText: '로그아웃',
  })

/** A late answer to the sign-out, in whichever tab, would take the next session's cookie along. */
export async function whenSignedOut() {
  await farewell
  await navigator.locks?.request(FAREWELL, () => {}).catch(() => {})
}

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

/** After an account was deleted: nothing of it stays in this browser. Its other tabs hear of it and follow. */
export async function forgetAccount(router: Router) {
  writeStored(DELETED_KEY, currentAccount())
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
