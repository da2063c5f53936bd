import { beforeEach, describe, expect, it, vi } from 'vitest'
import { createAuthSession, readTokenUserId } from './authSession'

const token = (payload: object) =>
  `x.${btoa(JSON.stringify(payload)).replace(/\+/g, '-').replace(/\//g, '_').replace(/=/g, '')}.x`

let tokens: string[]
const open = (native = false) =>
  createAuthSession(native, localStorage, sessionStorage, (access) => tokens.push(access))
const stored = () => [localStorage.getItem('access_token'), sessionStorage.getItem('access_token')]
beforeEach(() => {
  tokens = []
})

it('stores the token by the remember choice, and moves it when the choice changes', () => {
  const session = open()
  session.setAccess('a')
  session.setRefreshCookie(true)
  expect([stored(), session.hasRefreshCookie()]).toEqual([[null, 'a'], true])
  session.setRemembered(true)
  expect([stored(), localStorage.getItem('has_refresh_cookie')]).toEqual([['a', null], '1'])
  session.setRemembered(false)
  expect([stored(), localStorage.getItem('has_refresh_cookie')]).toEqual([[null, 'a'], null])
})

it('moves a token out of localStorage at start when the remember choice is off', () => {
  localStorage.setItem('access_token', 'left over')
  open()
  expect(stored()).toEqual([null, 'left over'])
})

it.each([
  ['its own', '7', true, ''],
  ['somebody else’s', '8', false, ''],
  ['somebody else’s, after others had ended its own', '8', false, '7'],
])('a reloaded tab finds %s session', (_, user_id, goesOn, ended) => {
  const before = open()
  before.setAccess(token({ user_id: '7' }))
  if (ended) before.clear(ended)
  // Another tab has signed in with the remember choice, while this one showed another site.
  localStorage.setItem('orvena:auth:remember', '1')
  localStorage.setItem('access_token', token({ user_id, exp: 1 }))
  expect(!!open().getAccess()).toBe(goesOn)
  expect(!!open().getAccess()).toBe(goesOn)
  sessionStorage.clear()
  expect(!!open().getAccess()).toBe(true)
})

it('keeps its session when a colleague signs in elsewhere, and remembers the choice for the next sign-in', () => {
  const [here, there] = [open(), open()]
  here.setRemembered(true)
  here.setAccess('a')
  there.clear()
  here.keepOwn('a')
  here.setAccess('b')
  expect([stored(), here.isRemembered()]).toEqual([[null, 'b'], true])
})

it('distinguishes sessions by version, and renewals by shared revision', () => {
  const session = open()
  session.setAccess('a')
  const { version, sharedRevision } = session
  session.setAccess('a')
  expect(session.sharedRevision).toBe(sharedRevision)
  session.setAccess('b')
  expect(session.version).toBe(version)
  expect(session.sharedRevision).not.toBe(sharedRevision)
  session.replaceTokens({ access: 'c' })
  session.clear()
  expect(session.version).toBe(version + 2)
  // `accessTokenCopy` is kept after the session; the store clears it once the screens have been left.
  expect(tokens).toEqual(['a', 'a', 'b', 'c'])
})

it('follows a sign-out of another tab at once', () => {
  const [here, there] = [open(), open()]
  here.setAccess('a')
  there.markLoggedOut('7')
  expect([here.isLoggedOut(), here.getAccess()]).toEqual([true, ''])
  there.markLoggedIn()
  expect(here.getAccess()).toBe('a')
})

describe('in the phone app', () => {
  it('keeps tokens only in memory', () => {
    const session = open(true)
    expect(() => session.replaceTokens({ access: 'a' })).toThrow('Missing session tokens')
    session.replaceTokens({ access: 'a', refresh: 'r' })
    expect([session.getAccess(), session.getRefresh(), stored()]).toEqual(['a', 'r', [null, null]])
    expect(open(true).getAccess()).toBe('')
  })

  it('removes the tokens that earlier versions left in storage', () => {
    localStorage.setItem('access_token', 'a')
    localStorage.setItem('user', JSON.stringify({ accessToken: 'a', refreshToken: 'r', activeCenter: 'A1' }))
    open(true).removeLegacyNativeTokens()
    expect(stored()).toEqual([null, null])
    expect(localStorage.getItem('user')).toBe('{"activeCenter":"A1"}')
  })
})

it.each([
  ['a number', token({ user_id: 7, name: 'a?>b' }), '7'],
  ['a text', token({ user_id: '7b' }), '7b'],
  ['something else', token({ user_id: [7] }), ''],
  ['nothing readable', 'nonsense', ''],
])('reads %s as account', (_, value, id) => {
  expect(readTokenUserId(value)).toBe(id)
})

const MINUTE = 60_000
it.each([
  ['is right', 0, 0, 13],
  ['is 20 minutes fast', 20, 0, 13],
  ['is 20 minutes slow', -20, 0, 13],
  // Here the page counts 20 minutes too many. That does no harm: when a request is refused, the token is renewed.
  ['was fast and is set right', 20, -20, 33],
  ['was slow and is set right', -20, 20, -7],
])(
  'counts the minutes left of a 15-minute token after two minutes on a device whose clock %s',
  (_, wrong, set, left) => {
    vi.useFakeTimers({ now: Date.now() + wrong * MINUTE, toFake: ['Date'] })
    const made = Date.now() / 1000 - wrong * 60
    open().setAccess(token({ iat: made, exp: made + 900 }))
    vi.setSystemTime(Date.now() + (2 + set) * MINUTE)
    // A page that is opened later takes the clock's difference into account as well.
    expect(Math.round(open().secondsLeft() / 60)).toBe(left)
  },
)

it('accepts a new token that seems to have expired', () => {
  const session = open()
  session.setAccess(token({ exp: Date.now() / 1000 - 1200 }))
  expect(session.secondsLeft()).toBeGreaterThan(60)
  session.setAccess('unreadable')
  expect(session.secondsLeft()).toBe(0)
})

it('signs out and in while localStorage is full', () => {
  const before = open()
  before.setRemembered(true)
  before.setAccess('before')
  const full = new Proxy(localStorage, {
    get(storage, name) {
      const member = storage[name as keyof Storage]
      if (name === 'setItem') throw new DOMException('full', 'QuotaExceededError')
      return typeof member === 'function' ? member.bind(storage) : member
    },
  })
  const session = createAuthSession(false, full, sessionStorage)
  session.markLoggedOut('7')
  session.clear()
  expect([session.getAccess(), ...stored()]).toEqual(['', null, null])
  session.setRemembered(true)
  session.markLoggedIn()
  session.setAccess('after')
  expect([session.getAccess(), ...stored()]).toEqual(['after', null, 'after'])
})
