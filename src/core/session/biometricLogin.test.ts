import { beforeEach, describe, expect, it, vi } from 'vitest'
import { createAuthSession } from './authSession'
import { biometricErrorMessage } from './biometricErrors'
import { createBiometricLogin } from './biometricLogin'

const failure = (code: string) => Object.assign(new Error(code), { code })
const ENROLLMENT = { biometric_token: 'key', biometric_id: 3, biometric_user_id: 5 }

/** A phone whose vault remembers one token, like the real one, across runs of the app. */
function phone() {
  let token: string | undefined
  const vault = {
    getStatus: vi.fn(async () => ({ available: true, enrolled: !!token, label: '지문' })),
    save: vi.fn(async (entry: { token: string }) => void (token = entry.token)),
    load: vi.fn(async () => ({ token })),
    clear: vi.fn(async () => void (token = undefined)),
  }
  const open = (native = true) => {
    const session = createAuthSession(native, localStorage, sessionStorage)
    return { session, ...createBiometricLogin(native, vault, session, localStorage) }
  }
  return { vault, open }
}
let device: ReturnType<typeof phone>
beforeEach(() => {
  device = phone()
})

it('does nothing outside the phone app', async () => {
  const web = device.open(false)
  await web.initialize()
  expect([web.canAutoLogin(), web.consumeAutomaticLogin(), web.shouldOffer(5)]).toEqual([true, false, false])
  await expect(web.login(async () => 1)).rejects.toMatchObject({ code: 'UNAVAILABLE' })
  await expect(web.enroll(ENROLLMENT)).rejects.toMatchObject({ code: 'INVALID_DATA' })
  expect(device.vault.clear).not.toHaveBeenCalled()
})

it('signs in automatically once a run, until the person signs out', async () => {
  const first = device.open()
  await first.initialize()
  expect([first.shouldOffer(5), first.canAutoLogin()]).toEqual([true, true])
  await first.enroll(ENROLLMENT)
  expect([first.shouldOffer(5), first.canAutoLogin()]).toEqual([false, false])

  const second = device.open()
  await second.initialize()
  expect([second.consumeAutomaticLogin(), second.consumeAutomaticLogin()]).toEqual([true, false])
  expect(await second.login(async (token) => `signed in with ${token}`)).toBe('signed in with key')
  second.suspendAutomaticLogin()

  const third = device.open()
  await third.initialize()
  expect(third.consumeAutomaticLogin()).toBe(false)
})

it('lets one check run at a time', async () => {
  const login = device.open()
  await login.enroll(ENROLLMENT)
  const running = login.login(async () => 'first')
  await expect(login.login(async () => 'second')).rejects.toMatchObject({ code: 'BUSY' })
  expect([await running, login.state.busy]).toEqual(['first', false])
})

describe('an enrolment that', () => {
  it.each([
    ['the server refuses is removed', { response: { status: 401 } }, false],
    ['only met a bad connection stays', new Error('Network Error'), true],
  ])('%s', async (_, error, enrolled) => {
    const login = device.open()
    await login.enroll(ENROLLMENT)
    await expect(login.login(() => Promise.reject(error))).rejects.toBe(error)
    expect(login.state.enrolled).toBe(enrolled)
  })

  it('could not be removed is removed at the next start', async () => {
    const login = device.open()
    await login.enroll(ENROLLMENT)
    device.vault.clear.mockRejectedValueOnce(failure('STORAGE_ERROR'))
    await expect(login.disable()).rejects.toThrow()
    expect(login.canAutoLogin()).toBe(false)
    const next = device.open()
    await next.initialize()
    expect([next.state.enrolled, next.canAutoLogin()]).toEqual([false, true])
  })

  it('cannot be read still keeps the session from renewing itself', async () => {
    await device.open().enroll(ENROLLMENT)
    device.vault.getStatus.mockRejectedValueOnce(failure('UNAVAILABLE'))
    const next = device.open()
    await next.initialize()
    expect([next.state.supported, next.canAutoLogin()]).toEqual([false, false])
  })
})

it('shows no message when the person has cancelled', () => {
  const said = ['CANCELLED', 'BUSY', 'NOT_ENROLLED'].map((code) => biometricErrorMessage(failure(code)))
  expect(said).toEqual(['', '', '휴대폰 설정에서 지문 또는 얼굴을 등록해 주세요.'])
})
