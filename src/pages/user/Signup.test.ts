/*
 * Drives the sign-up page through its real form against the local test server, and checks what
 * ends up in the accounts table, the address and the focus. A test opens the page with `open`, may
 * plant a fault in `server.world.faults`, then calls `submit`, which fills the fields, ticks boxes
 * and sends the form. Outcomes arrive asynchronously, so the first check after a submit waits with
 * `vi.waitFor`. A fault has to be planted before the submit that should meet it.
 */
import { DOMWrapper } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { accounts } from '../../../local-server/tables/accounts'
import { useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { authSession } from '@/core/session/authSession'
import Signup from './Signup.vue'

const server = useLocalServer()
const page = new DOMWrapper(document.body)
const field = (name: string) => page.get<HTMLInputElement>(`input[name=${name}]`)
const created = () => server.world.rows(accounts).rows.find(({ username }) => username === 'saebyeok')
/**
 * Falls back to the role for an element without a name, so a focused consent box reads as
 * `checkbox` and a text field as its own name, such as `phone_number`.
 */
const focused = () => document.activeElement?.getAttribute('name') ?? document.activeElement?.role
const alert = () => page.find('[role=alert]').text()

const filled = {
  username: 'saebyeok',
  email: 'saebyeok@example.com',
  password: 'orvena2026',
  password_confirm: 'orvena2026',
  user_name: '오새벽',
  phone_number: '010 1234 5678',
}

async function open(address = '/signup') {
  // Drops any session an earlier test left behind, so that the page opens signed out.
  authSession.clear()
  const { router } = await mountApp(Signup, {}, address)
  return router
}
/**
 * `changes` overrides single fields of `filled`. `consents` holds positions among the checkboxes,
 * and the default ticks the first two.
 */
async function submit(changes: Partial<typeof filled> = {}, consents = [0, 1]) {
  for (const [name, value] of Object.entries({ ...filled, ...changes })) await field(name).setValue(value)
  // A click toggles the box, so a second submit on the same page passes an empty list to leave the
  // boxes ticked.
  for (const index of consents) await page.findAll('[role=checkbox]')[index]!.trigger('click')
  await page.get('form').trigger('submit')
}

test('signs in a new account and follows its invite', async () => {
  const router = await open('/signup?invite=spring-2026')
  expect(page.text()).toContain('계정을 만들고 초대받은 기관으로 연결을 이어갑니다.')
  await submit()
  await vi.waitFor(() => expect(router.currentRoute.value.fullPath).toBe('/select-center?invite=spring-2026'))
  // The phone number typed as `010 1234 5678` is stored without its spaces, and neither of the two
  // boxes ticked by default sets `marketing_agree`.
  expect(created()).toMatchObject({ phone_number: '01012345678', marketing_agree: false })
  expect(authSession.getAccess()).not.toBe('')
})

test('opens the sign-in page with the same target if a new account cannot be signed in', async () => {
  const router = await open('/signup?next=/help')
  // Only the sign-in request fails; the sign-up before it succeeds, which is why the account
  // exists at the end.
  server.world.faults = [{ route: 'POST /user/login/', status: 503 }]
  await submit()
  await vi.waitFor(() => expect(page.text()).toContain('가입이 완료되었습니다. 로그인해 주세요.'))
  await vi.waitFor(() => expect(router.currentRoute.value.fullPath).toBe('/login?next=/help'))
  expect(created()).toBeDefined()
})

test('creates one account, also when a response is lost and another name is tried', async () => {
  const router = await open('/signup?invite=spring-2026')
  server.world.faults = [{ route: 'POST /user/signup/', lost: true }]
  await submit()
  await vi.waitFor(() => expect(alert()).toContain('회원가입이 완료되었는지 확인하지 못했습니다.'))
  // Counted after the lost response, when the first account is already stored. The retry under
  // `saebyeok2` must leave this number as it is and end in the account `saebyeok`.
  const { length } = server.world.rows(accounts).rows
  await submit({ username: 'saebyeok2' }, [])
  await vi.waitFor(() => expect(router.currentRoute.value.fullPath).toBe('/select-center?invite=spring-2026'))
  expect(page.text()).toContain('아이디는 saebyeok입니다.')
  expect(server.world.rows(accounts).rows).toHaveLength(length)
})

test.each([
  [
    'passwords differ',
    { password_confirm: 'orvena2027' },
    [0, 1],
    'password_confirm',
    '비밀번호와 비밀번호 확인이 일치하지 않습니다.',
  ],
  ['a consent is missing', {}, [0], 'checkbox', '이용약관 및 개인정보 처리방침에 동의해 주세요.'],
  [
    'the phone holds no digit',
    { phone_number: '--' },
    [0, 1],
    'phone_number',
    '전화번호를 올바르게 입력해 주세요.',
  ],
])('when %s, nothing is sent and the focus moves there', async (_what, changes, consents, place, text) => {
  await open()
  await submit(changes, consents)
  await vi.waitFor(() => expect(focused()).toBe(place))
  expect(page.text()).toContain(text)
  expect(created()).toBeUndefined()
})

test('shows refusals at their fields, and keeps the input', async () => {
  await open()
  await submit({ username: 'owner', email: 'owner@example.com' })
  await vi.waitFor(() => expect(alert()).toBe('표시된 항목을 확인해 주세요.'))
  expect(page.text()).toContain('이미 사용 중인 아이디입니다.')
  expect(page.text()).toContain('이미 사용 중인 이메일입니다.')
  expect([focused(), field('password').element.value]).toEqual(['username', 'orvena2026'])

  server.world.faults = [
    { route: 'POST /user/signup/', status: 400, body: { detail: '가입이 중단되었습니다.' } },
  ]
  // Sends the form without filling it again, which relies on the input having survived the first
  // refusal.
  await page.get('form').trigger('submit')
  await vi.waitFor(() => expect(alert()).toBe('가입이 중단되었습니다.'))
})
