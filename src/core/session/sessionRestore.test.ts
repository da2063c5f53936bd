import { flushPromises } from '@vue/test-utils'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { createAuthSession, type AuthSession } from './authSession'
import { createRefreshAccess, createSessionRestore } from './sessionRestore'

const NOW = 1_000_000_000
const token = (secondsLeft: number) =>
  `x.${btoa(JSON.stringify({ iat: NOW / 1000, exp: NOW / 1000 + secondsLeft }))}.x`
const refused = { response: { status: 401 } }
const answer = (access: string) => ({ data: { access } }) as never

let session: AuthSession
beforeEach(() => {
  session = createAuthSession(false, localStorage, sessionStorage)
})

describe('restoring', () => {
  const setup = (renew: () => Promise<never>, canAutoLogin = true) => {
    const clock = { now: NOW }
    const refreshAccess = vi.fn(renew)
    const setAuthorization = vi.fn()
    const restore = createSessionRestore({
      session,
      initialize: async () => {},
      canAutoLogin: () => canAutoLogin,
      refreshAccess,
      setAuthorization,
      now: () => clock.now,
    })
    return { clock, refreshAccess, setAuthorization, restore }
  }

  it.each([
    [61, 0],
    [60, 1],
  ])('a token with %i seconds left is renewed %i times', async (left, renewals) => {
    session.setAccess(token(left))
    const { restore, refreshAccess } = setup(async () => answer(token(900)))
    expect(await restore()).toBe('authenticated')
    expect(refreshAccess).toHaveBeenCalledTimes(renewals)
  })

  it('sends no request without a token and without a way to renew', async () => {
    const { restore, refreshAccess } = setup(async () => answer('new'))
    expect(await restore()).toBe('anonymous')
    session.setRefreshCookie(true)
    expect(await setup(async () => answer('new'), false).restore()).toBe('anonymous')
    session.markLoggedOut('7')
    expect(await restore()).toBe('logged-out')
    expect(refreshAccess).not.toHaveBeenCalled()
  })

  it('shares one renewal within a session, but not with the next session', async () => {
    session.setRefreshCookie(true)
    const { restore, refreshAccess } = setup(async () => answer(token(900)))
    const first = [restore(), restore()]
    session.clear()
    session.setRefreshCookie(true)
    expect(await Promise.all([...first, restore()])).toEqual(['changed', 'changed', 'authenticated'])
    expect(refreshAccess).toHaveBeenCalledTimes(1)
  })

  it.each([
    ['pauses one second', 1_000],
    ['tries anew once the clock is set back', -20 * 60_000],
  ])('keeps the session through a lost connection and %s', async (_what, passed) => {
    session.setAccess(token(10))
    const { clock, restore, refreshAccess } = setup(() => Promise.reject(new Error('Network Error')))
    expect([await restore(), await restore()]).toEqual(['unavailable', 'unavailable'])
    expect(refreshAccess).toHaveBeenCalledTimes(1)
    clock.now += passed
    await restore()
    expect(refreshAccess).toHaveBeenCalledTimes(2)
    expect(session.getAccess()).toBe(token(10))
  })

  it('forgets a refused token', async () => {
    session.setAccess(token(10))
    session.setRefreshCookie(true)
    const { restore, setAuthorization } = setup(() => Promise.reject(refused))
    expect(await restore()).toBe('expired')
    expect([session.getAccess(), session.hasRefreshCookie()]).toEqual(['', false])
    expect(setAuthorization).toHaveBeenLastCalledWith('')
  })
})

describe('renewing', () => {
  const setup = (call: () => Promise<never>) => {
    const calls = vi.fn(call)
    const ended = vi.fn()
    let before: Promise<unknown> = Promise.resolve()
    const lock = <Result>(work: () => Promise<Result>) => {
      const result = before.then(work)
      before = result.catch(() => {})
      return result
    }
    return { calls, ended, refresh: createRefreshAccess({ session, call: calls, ended, lock }) }
  }

  it('sends one request for all callers', async () => {
    const { refresh, calls } = setup(async () => answer('new'))
    await Promise.all([refresh(), refresh(), refresh()])
    expect(calls).toHaveBeenCalledTimes(1)
  })

  it('ends a session that the server refuses to renew', async () => {
    session.setAccess('old')
    const { refresh, ended } = setup(() => Promise.reject(refused))
    await expect(refresh()).rejects.toBe(refused)
    expect([session.isLoggedOut(), session.getAccess()]).toEqual([true, ''])
    expect(ended).toHaveBeenCalledExactlyOnceWith(session.version)
  })

  it.each([
    ['another tab has renewed it', () => localStorage.setItem('orvena:auth:revision', 'theirs')],
    ['somebody has signed in anew', () => session.clear()],
  ])('does not end the session when %s meanwhile', async (_, meanwhile) => {
    session.setAccess('old')
    const { refresh, ended } = setup(async () => {
      meanwhile()
      throw refused
    })
    await expect(refresh()).rejects.toBeTruthy()
    expect(session.isLoggedOut()).toBe(false)
    expect(ended).not.toHaveBeenCalled()
  })

  it('drops the response for a session that was replaced', async () => {
    const { refresh } = setup(async () => {
      session.clear()
      return answer('late')
    })
    await expect(refresh()).rejects.toMatchObject({ code: 'SESSION_CHANGED' })
  })

  it('runs one session change at a time, between renewals', async () => {
    const order: string[] = []
    const { refresh } = setup(async () => {
      order.push('renewal')
      return answer('new')
    })
    const running = refresh()
    const change = refresh.withSessionChange(async () => {
      order.push('change begins')
      await flushPromises()
      order.push('change ends')
    })
    await expect(refresh.withSessionChange(async () => {})).rejects.toMatchObject({ code: 'BUSY' })
    await Promise.all([running, change, refresh()])
    expect(order).toEqual(['renewal', 'change begins', 'change ends', 'renewal'])
  })
})
