/*
 * Runs the sign-in page against the local server and checks where it leads, where the access token
 * is kept and which message a refusal shows. Tests call open, then usually signIn, and wait for
 * the route or the alert, because signIn returns before the answer is in. The phone tests replace
 * methods of biometricLogin with spies and write to the shared biometricState.
 */
import { DOMWrapper } from '@vue/test-utils'
import { afterEach, describe, expect, test, vi } from 'vitest'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { authSession } from '@/core/session/authSession'
import { biometricLogin, biometricState } from '@/core/session/biometricLogin'
import { press } from '../../../tests/page'
import Login from './Login.vue'

const server = useLocalServer()
/**
 * Wraps the whole body, so content rendered outside the component's own element is found as well.
 */
const page = new DOMWrapper(document.body)
const field = (label: string) => page.get<HTMLInputElement>(`input[placeholder="${label}"]`)

async function open(address = '/login') {
  // The session is shared by the tests of this file, so a token left by an earlier one is dropped
  // before the page mounts.
  authSession.clear()
  const { router, wrapper } = await mountApp(Login, {}, address)
  // Waits until the form is enabled, so that signIn doesn't fill in fields that are still
  // disabled.
  await vi.waitFor(() => expect(page.find('fieldset:disabled').exists()).toBe(false))
  return { router, wrapper }
}
async function signIn(username = 'owner', password = 'orvena') {
  await field('아이디').setValue(username)
  await field('비밀번호').setValue(password)
  await page.get('form').trigger('submit')
}
const alert = () => page.find('[role=alert]')

// The next address decides the target. An invite path turns into a query of the centre choice, and
// an address starting with two slashes, which a browser takes for another host, falls back to the
// default target.
test.each([
  ['/login', '/select-center?auto=true'],
  ['/login?next=/center/A1/member?tab=memo', '/center/A1/member?tab=memo'],
  ['/login?next=/invite/spring-2026', '/select-center?invite=spring-2026'],
  ['/login?next=//elsewhere.example', '/select-center?auto=true'],
])('signing in at %s leads to %s', async (address, target) => {
  const { router } = await open(address)
  // The spaces check that a name typed with blanks around it still signs in.
  await signIn(' owner ')
  await vi.waitFor(() => expect(router.currentRoute.value.fullPath).toBe(target))
  // Without the remember box the token is in the session but not in local storage.
  expect([!!authSession.getAccess(), localStorage.getItem('access_token')]).toEqual([true, null])
  expect(localStorage.getItem('active_center')).toBe(target.startsWith('/center') ? 'A1' : null)
})

test('tells people who follow an invite that it waits, and that they need an account first', async () => {
  await open('/login?next=/select-center?invite=spring-2026')
  expect(page.text()).toContain('초대가 기다리고 있습니다.')
  expect(page.text()).toContain('계정이 없으면 먼저 회원가입을 해 주세요.')
})

test('keeps a remembered session after the window was closed', async () => {
  const { router } = await open()
  await page.get('[role=checkbox]').trigger('click')
  await signIn()
  await vi.waitFor(() => expect(router.currentRoute.value.path).toBe('/select-center'))
  expect(localStorage.getItem('access_token')).toBe(authSession.getAccess())
})

// The server's detail is shown for 400 and 429. For 401, 500 and 503 the page uses its own text,
// so '점검' never appears, and a 400 without detail has a fallback.
test.each([
  [401, {}, '아이디 또는 비밀번호가 일치하지 않습니다.'],
  [400, { detail: '탈퇴한 계정입니다.' }, '탈퇴한 계정입니다.'],
  [400, {}, '아이디 또는 비밀번호가 올바르지 않습니다.'],
  [429, { detail: '5분 뒤에 다시 시도해 주세요.' }, '5분 뒤에 다시 시도해 주세요.'],
  [503, { detail: '점검' }, '로그인 요청을 처리하지 못했습니다. 잠시 후 다시 시도해 주세요.'],
  [500, { detail: '오류' }, '서버와 통신하지 못했습니다. 네트워크 상태를 확인해 주세요.'],
])('shows for status %d with %j the message "%s", until somebody types', async (status, body, text) => {
  await open()
  server.world.faults = [{ route: 'POST /user/login/', status, body }]
  await signIn()
  await vi.waitFor(() => expect(alert().text()).toBe(text))
  // The typed password stays after a refusal, and changing it removes the message.
  expect(field('비밀번호').element.value).toBe('orvena')
  await field('비밀번호').setValue('orvena2')
  expect(alert().exists()).toBe(false)
})

test('ignores a response that arrives after the page was left', async () => {
  const { wrapper } = await open()
  const answer = server.hold('POST /user/login/')
  await signIn()
  // Leaves the page only once the request has reached the server, so that an answer is really
  // outstanding when the component unmounts.
  await answer.asked
  wrapper.unmount()
  answer.release()
  // Lets the released answer be processed first. Checked earlier, the token would be empty in any
  // case.
  await settled()
  expect(authSession.getAccess()).toBe('')
})

describe('on a phone', () => {
  // Copies the values while the tests are being collected, before one of them changes the shared
  // object, and puts them back after each test.
  const { enrolled, userId, label } = biometricState
  afterEach(() => Object.assign(biometricState, { enrolled, userId, label }))

  // The account signing in has the id 1. With owner '1' disable isn't called and there is no
  // refresh cookie; with owner '2' disable is called once and the cookie is there.
  test.each([
    ['keeps its own fingerprint', '1', 0, false],
    ["clears another account's fingerprint", '2', 1, true],
  ])('a password sign-in %s', async (_what, owner, cleared, hasCookie) => {
    Object.assign(biometricState, { enrolled: true, userId: owner, label: '지문' })
    const disable = vi.spyOn(biometricLogin, 'disable').mockResolvedValue()
    const { router } = await open()
    expect(page.text()).toContain('지문 로그인')
    expect(page.text()).not.toContain('자동 로그인')
    await signIn()
    await vi.waitFor(() => expect(router.currentRoute.value.path).toBe('/select-center'))
    expect([disable.mock.calls.length, authSession.hasRefreshCookie()]).toEqual([cleared, hasCookie])
  })

  test.each([
    ['사용하기', 1],
    ['나중에', 0],
  ])('the offered fingerprint sign-in is answered with "%s"', async (answer, keys) => {
    vi.spyOn(biometricLogin, 'shouldOffer').mockReturnValue(true)
    const kept = vi.spyOn(biometricLogin, 'enroll').mockResolvedValue()
    const { router } = await open()
    await signIn()
    await vi.waitFor(() => expect(page.text()).toContain('생체인증 로그인을 사용할까요?'))
    // The sign-in has succeeded, but the page doesn't move on until the question is answered.
    expect(router.currentRoute.value.path).toBe('/login')
    await press(answer)
    await vi.waitFor(() => expect(router.currentRoute.value.path).toBe('/select-center'))
    expect(kept).toHaveBeenCalledTimes(keys)
  })

  test('signs in by fingerprint without a click, and reports a refused key', async () => {
    // Both spies must be in place before open, because the page starts this login by itself. Only
    // the first call is rejected, and the count below shows that there is no second try.
    const login = vi.spyOn(biometricLogin, 'login').mockRejectedValueOnce({ code: 'KEY_INVALIDATED' })
    vi.spyOn(biometricLogin, 'consumeAutomaticLogin').mockReturnValue(true)
    await open()
    await vi.waitFor(() =>
      expect(alert().text()).toContain('생체인증 로그인 정보가 만료되었거나 변경되었습니다.'),
    )
    expect(login).toHaveBeenCalledOnce()
  })
})
