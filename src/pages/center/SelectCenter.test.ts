import { DOMWrapper } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { changePassword } from '@/api/accounts'
import { authSession } from '@/core/session/authSession'
import { useUserStore } from '@/core/session/userStore'
import { invites } from '../../../local-server/tables/invites'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, press, says } from '../../../tests/page'
import SelectCenter from './SelectCenter.vue'

const server = useLocalServer()
const page = new DOMWrapper(document.body)
const text = () => page.text()
const names = () => page.findAll('article h2').map((name) => name.text())
const cover = () => page.find('[aria-label="교육기관 불러오는 중"]')
const dialog = () => page.find('[role=dialog]')
const DEFAULT = 'default_center_v1:1'

async function open(username: string, address = '/select-center?auto=true') {
  await server.signIn(username, '')
  const { router } = await mountApp(SelectCenter, {}, address)
  const isAt = (path: string) => vi.waitFor(() => expect(router.currentRoute.value.fullPath).toBe(path))
  return { router, isAt }
}
const cardsAreThere = (count: number) =>
  vi.waitFor(() => {
    expect(names()).toHaveLength(count)
    expect(cover().exists()).toBe(false)
  })

test('opens a single centre without showing the list', async () => {
  const { router, isAt } = await open('driver')
  const isCovered = vi.fn(() => void expect(cover().exists()).toBe(true))
  router.beforeResolve(isCovered)
  await isAt('/center/A1/transport/dashboard')
  expect(isCovered).toHaveBeenCalledOnce()
  expect(
    ['active_center', 'active_role', 'active_center_name'].map((key) => sessionStorage.getItem(key)),
  ).toEqual(['A1', 'driver', '한빛 태권도'])
})

test('opens the starred centre among several', async () => {
  const first = await open('owner')
  await cardsAreThere(2)
  await press('기본 기관 지정', page.get('[data-center-code=B2]').element)
  await press('기본 기관 지정', page.get('[data-center-code=A1]').element)
  expect(localStorage.getItem(DEFAULT)).toBe('A1')
  expect(first.router.currentRoute.value.path).toBe('/select-center')

  const second = await open('owner')
  await second.isAt('/center/A1/dashboard')
})

test('keeps the centre that was picked while the default is still loading', async () => {
  localStorage.setItem(DEFAULT, 'A1')
  const user = await server.signIn('owner', '')
  // A new session loads the account again.
  user.replaceTokens({ access: authSession.getAccess() })
  const account = server.hold('GET /user/me/')
  const { router } = await mountApp(SelectCenter, {}, '/select-center?auto=true')
  let arrived = () => {}
  router.beforeResolve(() => new Promise<void>((resolve) => (arrived = resolve)))
  await cardsAreThere(2)
  await page.get('[data-center-code=B2]').trigger('click')
  account.release()
  await vi.waitFor(() => expect(button('기본 기관 해제').disabled).toBe(false))
  arrived()
  await vi.waitFor(() => expect(router.currentRoute.value.path).toBe('/center/B2/dashboard'))
})

test('knows the account in a centre that was picked before the account had loaded', async () => {
  const user = await server.signIn('owner', '')
  user.replaceTokens({ access: authSession.getAccess() })
  user.setUserInfo(null)
  const account = server.hold('GET /user/me/')
  const { wrapper } = await mountApp(SelectCenter, {}, '/select-center')
  await account.asked
  wrapper.unmount()
  account.release()
  await settled()
  expect(user.userInfo?.username).toBe('owner')
})

test('forgets a default centre that no longer exists', async () => {
  localStorage.setItem(DEFAULT, 'GONE')
  await open('owner', '/select-center')
  await vi.waitFor(() => expect(localStorage.getItem(DEFAULT)).toBeNull())
})

test('opens centres after the password was changed on this page', async () => {
  const { isAt } = await open('owner', '/select-center')
  await cardsAreThere(2)
  useUserStore().replaceTokens(await changePassword('orvena', 'orvena2026'))
  await page.get('[data-center-code=A1]').trigger('keydown', { key: 'Enter' })
  await isAt('/center/A1/dashboard')
})

test.each([
  ['owner', 'A1', 'inventory', '/center/A1/extensions/inventory'],
  ['teacher', 'B2', 'inventory', '/center/B2/mine'],
  ['teacher', 'B2', 'timer', '/center/B2/utilities/timer'],
  ['owner', 'A1', 'unknown', '/center/A1/dashboard'],
])('%s continues in %s with the tool %s at %s', async (username, center, tool, target) => {
  const { isAt } = await open(username, `/select-center?tool=${tool}`)
  await cardsAreThere(2)
  await page.get(`[data-center-code=${center}]`).trigger('click')
  await isAt(target)
})

test('reports a list that cannot be loaded, and loads it again', async () => {
  await server.signIn('owner', '')
  server.world.faults = [{ route: 'GET /center/my/', status: 500 }]
  await mountApp(SelectCenter, {}, '/select-center')
  await says('교육기관 목록을 불러오지 못했습니다. 다시 시도해 주세요.')
  await press('다시 시도')
  await cardsAreThere(2)
})

test('shows people without a centre how to begin', async () => {
  const { isAt } = await open('newcomer')
  await says('오르베나 시작하기')
  expect(buttons('교육기관 추가')).toEqual([])
  await page.findAll('main button')[1]!.trigger('click')
  await isAt('/select-center/create')
})

test('opens the chosen option after the dialog has closed', async () => {
  await open('owner', '/select-center')
  await cardsAreThere(2)
  await press('교육기관 추가')
  await vi.waitFor(() => expect(dialog().text()).toContain('교육기관 개설'))
  await dialog().findAll('button')[1]!.trigger('click')
  await vi.waitFor(() => expect(dialog().find('input').exists()).toBe(true))
  expect(page.findAll('[role=dialog]')).toHaveLength(1)
})

test('opens the code dialog from links of other screens, and removes their query from the address', async () => {
  const { isAt } = await open('owner', '/select-center?auto=true&action=invite')
  await vi.waitFor(() => expect(dialog().text()).toContain('교육기관에서 받은 초대코드'))
  await isAt('/select-center?auto=true')
})

test('does not open the creation page again on the way back from it', async () => {
  const { router, isAt } = await open('owner', '/select-center')
  await cardsAreThere(2)
  await router.push('/select-center?action=create')
  await isAt('/select-center/create')
  router.back()
  await isAt('/select-center')
})

const typeCode = async (code: string) => {
  await dialog().get('input').setValue(code)
  await dialog().get('form').trigger('submit')
}

test('shows a typed invite, confirms it once and opens the centre', async () => {
  const { isAt } = await open('newcomer', '/select-center?action=invite')
  await vi.waitFor(() => expect(dialog().exists()).toBe(true))
  await typeCode('short')
  await says('초대코드를 확인해 주세요.')
  await typeCode('https://app.example/#/invite/MEMBER7K2Q4X')
  await says('이도윤')
  expect(text()).toContain('newcomer')
  const acceptance = server.hold('POST /invites/accept/')
  const connect = button('이 계정으로 연결')
  connect.click()
  connect.click()
  acceptance.release()
  await isAt('/center/B2/mine')
  await says('이도윤 님이 소리샘 음악학원에 연결되었습니다.')
})

test('drops an invite that is still loading when the code dialog closes', async () => {
  await open('newcomer', '/select-center?action=invite')
  await vi.waitFor(() => expect(dialog().exists()).toBe(true))
  const invite = server.hold('GET /invites/preview/')
  await typeCode('MEMBER7K2Q4X')
  await invite.asked
  await press('취소')
  invite.release()
  await settled()
  await vi.waitFor(() => expect(dialog().exists()).toBe(false))
})

const INVITE = '/select-center?invite='

test('replaces an open code dialog when an invite link arrives', async () => {
  const { router } = await open('newcomer', '/select-center?action=invite')
  await vi.waitFor(() => expect(dialog().exists()).toBe(true))
  await router.push(`${INVITE}MEMBER7K2Q4X`)
  await says('이도윤')
})

test.each([
  ['', '초대 링크 또는 코드를 확인해 주세요.', false],
  ['UNKNOWN1', '초대를 찾을 수 없습니다. 초대 코드를 확인해 주세요.', false],
  ['EXPIRED6H9VJ', '초대 기간이 지났습니다. 교육기관에 새 초대를 요청해 주세요.', false],
  ['USED1R4N8CBM', '이미 다른 계정이 연결된 초대입니다.', false],
])('shows for the link with "%s" the message "%s"', async (slug, sentence, canRetry) => {
  await open('newcomer', INVITE + slug)
  await says(sentence)
  expect(buttons('다시 시도').length > 0).toBe(canRetry)
})

test('loads an invite again that could not be loaded', async () => {
  server.world.faults = [{ route: 'GET /invites/preview/', status: 503 }]
  await open('newcomer', `${INVITE}MEMBER7K2Q4X`)
  await says('초대 정보와 로그인 계정을 확인하지 못했습니다. 다시 시도해 주세요.')
  await press('다시 시도')
  await says('이도윤')
})

test('opens the member view for an employee who comes for a child', async () => {
  server.world.rows(invites).get(1).center_code = 'A1'
  const { isAt } = await open('staff', `${INVITE}MEMBER7K2Q4X&tool=timer`)
  await says('이도윤')
  await press('이 계정으로 연결')
  await isAt('/switch-center-view/A1/member')
})

test('does not accept an invite twice when only opening the centre failed', async () => {
  const { router, isAt } = await open('newcomer', `${INVITE}MEMBER7K2Q4X`)
  await says('이도윤')
  const stop = router.beforeEach(() => false)
  await press('이 계정으로 연결')
  await says('기관에 연결되었습니다. 다시 시도하면 기관으로 이동합니다.')
  stop()
  server.world.faults = [{ route: 'POST /invites/accept/', status: 500 }]
  await press('연결한 기관 열기')
  await isAt('/center/B2/mine')
})

test('reports an unknown result when there was no response', async () => {
  await open('newcomer', `${INVITE}MEMBER7K2Q4X`)
  await says('이도윤')
  server.world.faults = [{ route: 'POST /invites/accept/', lost: true }]
  await press('이 계정으로 연결')
  await says('연결 여부를 확인하지 못했습니다. 교육기관 선택에서 연결된 기관을 확인해 주세요.')
})

test('shows in the list whether a typed invite without a response has connected the centre', async () => {
  await open('newcomer', '/select-center?action=invite')
  await vi.waitFor(() => expect(dialog().exists()).toBe(true))
  await typeCode('MEMBER7K2Q4X')
  await says('이도윤')
  server.world.faults = [{ route: 'POST /invites/accept/', lost: true }]
  await press('이 계정으로 연결')
  await says('연결 여부를 확인하지 못했습니다. 교육기관 선택에서 연결된 기관을 확인해 주세요.')
  await vi.waitFor(() => expect(names()).toEqual(['소리샘 음악학원']))
})

test('keeps the invite while the account is switched', async () => {
  const { isAt } = await open('newcomer', `${INVITE}MEMBER7K2Q4X`)
  await says('이도윤')
  await press('다른 계정으로 로그인')
  await isAt('/login?invite=MEMBER7K2Q4X')
  expect(useUserStore().isLoggedIn).toBe(false)
})

async function askDeletion(center: string) {
  const menu = page.get(`[data-center-menu=${center}]`)
  ;(menu.element as HTMLElement).focus()
  await menu.trigger('keydown', { key: 'Enter' })
  await vi.waitFor(() => expect(page.find('[role=menuitem]').exists()).toBe(true))
  await page.get('[role=menuitem]').trigger('click')
  await vi.waitFor(() => expect(dialog().find('input').exists()).toBe(true))
  return menu.element
}

test('deletes a centre only with the right password', async () => {
  await open('owner', '/select-center')
  await cardsAreThere(2)
  const menu = await askDeletion('B2')
  expect(button('삭제').disabled).toBe(true)
  await typeCode('wrong')
  await says('비밀번호가 일치하지 않습니다.')
  expect(dialog().get('input').element.value).toBe('wrong')
  await press('취소')
  await vi.waitFor(() => expect(document.activeElement).toBe(menu))

  await askDeletion('B2')
  expect(dialog().get('input').element.value).toBe('')
  await typeCode('orvena')
  await says('삭제 완료')
  await vi.waitFor(() => expect(document.activeElement?.tagName).toBe('MAIN'))
  expect(names()).toEqual(['한빛 태권도'])
})

test('shows in the list whether a deletion without a response has removed the centre', async () => {
  await open('owner', '/select-center')
  await cardsAreThere(2)
  await askDeletion('B2')
  server.world.faults = [{ route: 'POST /center/delete-center/{code}/', lost: true }]
  await typeCode('orvena')
  await says('선택한 항목을 삭제하지 못했습니다. 목록에서 현재 상태를 확인해 주세요.')
  await cardsAreThere(1)
})
