import { shallowRef } from 'vue'
import { writeStored } from '@/utils/storedText'
import { isNativeApp } from '../device/platform'

/**
 * Tokens that the server returns for a sign-in, a renewal or a password change. Only the phone app gets
 * `refresh`.
 */
export interface AuthTokens {
  access: string
  refresh?: string
}

interface TokenPayload {
  /** Both in seconds since 1970, by the server's clock. */
  iat?: number
  exp?: number
  user_id?: number | string
  sub?: number | string
}

const ACCESS = 'access_token'
const OLD_REFRESH = 'refresh_token'
const REFRESH_COOKIE = 'has_refresh_cookie'
const REMEMBER = 'orvena:auth:remember'
export const SIGNED_OUT_KEY = 'orvena:auth:signed-out'
/** Account that ended the last session, or `BY_OTHERS`, and a unique time stamp. Kept after the next sign-in. */
const LAST_END = 'orvena:auth:last-end'
/** Stands in `LAST_END` in place of an account if the server or possibly another person ended the session. */
export const BY_OTHERS = 'others'
/** Set while this tab stays signed out although the browser has a session, which may belong to another account. */
const KEPT_OUT = 'orvena:auth:kept-out'
/** Account of this tab. Compared when the page loads: somebody else may have signed in elsewhere in the browser since. */
const OWNER = 'orvena:auth:owner'
/** Id of an account that has just been deleted. Set for a moment, to inform the other tabs. */
export const DELETED_KEY = 'orvena:auth:deleted'
export const REVISION_KEY = 'orvena:auth:revision'
const CLOCK = 'orvena:auth:clock'
/** Shortest lifetime of a new token in seconds, assumed if it has no `iat`. */
const SHORTEST_LIFE = 300
const seconds = () => Date.now() / 1000

/**
 * Keeps the tokens: in browser storage on the web and in the desktop shell, where the refresh token is a cookie that the
 * page never sees; only in memory in the phone app.
 */
export function createAuthSession(
  native: boolean,
  local: Storage,
  session: Storage,
  accessChanged: (token: string) => void = () => {},
) {
  let version = 0
  let access = ''
  let refresh = ''
  let remembered = local.getItem(REMEMBER) === '1' || local.getItem(REFRESH_COOKIE) === '1'
  /** Other tabs have ended or replaced the remembered session: this tab keeps its own token in `sessionStorage`. */
  let isApart = false
  let loggedOut = local.getItem(SIGNED_OUT_KEY) === '1' || session.getItem(KEPT_OUT) === '1'
  const stored = (key: string) => local.getItem(key) || session.getItem(key) || ''

  if (!native) {
    if (!remembered && local.getItem(ACCESS)) write(ACCESS, local.getItem(ACCESS)!)
    const [owner, account] = [session.getItem(OWNER), readTokenUserId(stored(ACCESS))]
    if (owner && account && owner !== account) abandon()
    else noteOwner(getAccess())
  }

  return {
    /** Incremented when the session is cleared or replaced, not when its access token is renewed. */
    get version() {
      return version
    },
    /** Changes with every new access token, in all tabs of the browser. */
    get sharedRevision() {
      return native ? undefined : (local.getItem(REVISION_KEY) ?? undefined)
    },
    getAccess,
    secondsLeft,
    clockDifference,
    getRefresh: () => (native ? refresh : ''),
    setAccess,
    setRefresh,
    setRemembered,
    hasRefreshCookie: () => stored(REFRESH_COOKIE) === '1',
    setRefreshCookie: (present: boolean) => write(REFRESH_COOKIE, present ? '1' : ''),
    isLoggedOut,
    /** Changes whenever a session ends, in all tabs of the browser. */
    get lastEnd() {
      return local.getItem(LAST_END) ?? ''
    },
    /** The account that signed out last, in any tab, or `BY_OTHERS`. */
    endedBy: () => (local.getItem(LAST_END) ?? '').split(' ')[0]!,
    /** Whether the person chose to stay signed in. */
    isRemembered: () => remembered,
    isTakenOver,
    markLoggedOut,
    markLoggedIn,
    abandon,
    keepOwn,
    followRemembered,
    rejoin,
    replaceTokens,
    clear,
    removeLegacyNativeTokens,
  }

  /** Writes to `localStorage` if this tab shares a remembered session, else to `sessionStorage`. Clears the other one. */
  function write(key: string, value: string) {
    const [chosen, other] = remembered && !isApart ? [local, session] : [session, local]
    other.removeItem(key)
    if (!value) return chosen.removeItem(key)
    try {
      chosen.setItem(key, value)
    } catch {
      // People can sign in even if the storage is full: the session then ends with the tab.
      chosen.removeItem(key)
      writeStored(key, value, () => other)
    }
  }

  /** Whether the session has ended, also by a sign-out in another tab. */
  function isLoggedOut() {
    return loggedOut || local.getItem(SIGNED_OUT_KEY) === '1'
  }

  /** Whether this page's session has ended and another tab has signed in since. */
  function isTakenOver() {
    return loggedOut && local.getItem(SIGNED_OUT_KEY) !== '1'
  }

  function getAccess() {
    if (isLoggedOut()) return ''
    return native ? access : stored(ACCESS)
  }

  /**
   * Returns the seconds until the access token expires; 0 or less without one. The device's clock may be
   * wrong, so its difference from the server's, measured when a token last arrived, is taken into account.
   */
  function secondsLeft() {
    const { exp = 0 } = decodeTokenPayload(getAccess()) ?? {}
    return exp && exp - seconds() - clockDifference()
  }

  /** Seconds by which the server's clock was ahead of the device's when a token last came. */
  function clockDifference() {
    return Number(local.getItem(CLOCK))
  }

  function compareClocks(token: string) {
    const { iat, exp = 0 } = decodeTokenPayload(token) ?? {}
    const made = iat ?? Math.min(seconds(), exp - SHORTEST_LIFE)
    writeStored(CLOCK, String(made - seconds()), () => local)
  }

  function setAccess(token = '') {
    if (token && token !== (native ? access : stored(ACCESS))) compareClocks(token)
    if (native) {
      access = token
      removeStored(ACCESS)
    } else {
      const before = stored(ACCESS)
      write(ACCESS, token)
      noteOwner(token)
      if (token !== before) writeStored(REVISION_KEY, `${Date.now()}-${Math.random()}`, () => local)
    }
    accessChanged(token)
  }

  function noteOwner(token: string) {
    const account = readTokenUserId(token)
    if (account) writeStored(OWNER, account, () => session)
  }

  function setRefresh(token = '') {
    refresh = native ? token : ''
  }

  function setRemembered(on: boolean) {
    const [token, cookie] = [stored(ACCESS), stored(REFRESH_COOKIE)]
    remembered = on
    isApart = false
    writeStored(REMEMBER, on ? '1' : null, () => local)
    if (!native) write(ACCESS, token)
    write(REFRESH_COOKIE, cookie)
  }

  function markLoggedOut(by: string) {
    loggedOut = true
    // Another tab has already recorded the end of this session.
    if (local.getItem(SIGNED_OUT_KEY) === '1') return
    // Keep this order: other tabs react to the second key, and then read the first.
    writeStored(LAST_END, `${by} ${Date.now()}-${Math.random()}`, () => local)
    writeStored(SIGNED_OUT_KEY, '1', () => local)
  }

  function markLoggedIn() {
    loggedOut = false
    removeStored(SIGNED_OUT_KEY, KEPT_OUT)
  }

  /**
   * Signs out this tab only, because the browser's session belongs to another account, or may do so. The tab
   * stays signed out after a reload.
   */
  function abandon() {
    loggedOut = true
    session.removeItem(ACCESS)
    session.removeItem(REFRESH_COOKIE)
    writeStored(KEPT_OUT, '1', () => session)
  }

  /** Keeps this page signed in with its own token after a sign-in in another tab has ended the remembered session. */
  function keepOwn(token: string) {
    if (!token || isLoggedOut() || stored(ACCESS)) return
    isApart = true
    write(ACCESS, token)
  }

  /** Reads again whether the user stays signed in: another tab of the same account may have changed it. */
  function followRemembered() {
    remembered = local.getItem(REMEMBER) === '1'
    isApart = false
  }

  /** Continues with the session that another tab has begun. */
  function rejoin() {
    followRemembered()
    markLoggedIn()
    write(REFRESH_COOKIE, '1')
  }

  function replaceTokens(tokens: AuthTokens) {
    if (!tokens?.access || (native && !tokens.refresh)) throw new Error('Missing session tokens')
    version++
    setAccess(tokens.access)
    setRefresh(tokens.refresh)
  }

  /**
   * Ends the session. `owner`: its account, if the server or others ended it. It is remembered, so that this tab doesn't continue
   * with another account's session after a reload.
   */
  function clear(owner = '') {
    version++
    access = refresh = ''
    remembered = false
    local.removeItem(REMEMBER)
    removeStored(ACCESS, OLD_REFRESH, REFRESH_COOKIE, KEPT_OUT)
    writeStored(OWNER, owner || null, () => session)
  }

  function removeStored(...keys: string[]) {
    for (const key of keys) {
      local.removeItem(key)
      session.removeItem(key)
    }
  }

  /** Removes the tokens that earlier phone apps kept in storage, where every script can read them. */
  function removeLegacyNativeTokens() {
    if (!native) return
    removeStored(ACCESS, OLD_REFRESH)
    try {
      const user = JSON.parse(local.getItem('user') ?? 'null')
      if (!user) return
      delete user.accessToken
      delete user.refreshToken
      local.setItem('user', JSON.stringify(user))
    } catch {
      local.removeItem('user')
    }
  }
}
export type AuthSession = ReturnType<typeof createAuthSession>

/**
 * Reactive copy of the access token for watchers and templates; requests read `authSession`. When a
 * session ends, the copy is cleared only after the screens have been left: they would react to the change.
 */
export const accessTokenCopy = shallowRef('')
export const authSession = createAuthSession(isNativeApp(), localStorage, sessionStorage, (token) => {
  accessTokenCopy.value = token
})
accessTokenCopy.value = authSession.getAccess()

/** Account whose data the screens show, also after the session has ended. */
export const currentAccount = () => readTokenUserId(accessTokenCopy.value)

export function decodeTokenPayload(token: string): TokenPayload | undefined {
  try {
    const part = token.split('.')[1]!.replace(/-/g, '+').replace(/_/g, '/')
    const bytes = Uint8Array.from(atob(part.replace(/=+$/, '')), (char) => char.charCodeAt(0))
    const payload = JSON.parse(new TextDecoder().decode(bytes))
    return typeof payload === 'object' && payload ? payload : undefined
  } catch {
    return undefined
  }
}

/** Returns the account id in a token; empty if it has none. */
export function readTokenUserId(token: string): string {
  const id = decodeTokenPayload(token)?.user_id
  return typeof id === 'number' || typeof id === 'string' ? String(id) : ''
}
