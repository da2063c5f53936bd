import { DOMWrapper } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { memberships } from '../../../local-server/tables/centers'
import { useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { field, paste, press } from '../../../tests/page'
import CenterCreate from './CenterCreate.vue'

const server = useLocalServer()
const page = new DOMWrapper(document.body)
const CREATE = 'POST /center/create-with-setting/'
const alert = () => page.find('[role=alert]')

async function open() {
  await server.signIn('newcomer', '')
  const uncertain = vi.fn()
  const { router } = await mountApp(CenterCreate, { onUncertain: uncertain }, '/select-center/create')
  return { router, uncertain }
}
async function create(name: string) {
  await page.get('input').setValue(name)
  await page.get('form').trigger('submit')
  await page.get('form').trigger('submit')
}

test('a new centre opens at once, with its administrator inside', async () => {
  const { router } = await open()
  await create('   ')
  expect(page.text()).toContain('교육기관명을 입력해 주세요.')
  await create(' 새봄 미술학원 ')
  await vi.waitFor(() =>
    expect(router.currentRoute.value.fullPath).toMatch(/^\/center\/\w+\/dashboard\?setup=1$/),
  )
  const own = server.world.rows(memberships).rows.filter(({ user }) => user === 7)
  expect(own).toMatchObject([{ center_name: '새봄 미술학원', role: 'admin' }])
  expect(localStorage.getItem('active_center')).toBe(own[0]!.center_code)
})

test('converts a pasted number with a country code', async () => {
  await open()
  await paste('전화번호', '+82 10-1234-5678')
  expect(field('전화번호').value).toBe('010-1234-5678')
})

const UNKNOWN = '교육기관을 개설하지 못했습니다. 기관 목록에서 생성 여부를 확인해 주세요.'
test.each([
  [{ lost: true }, UNKNOWN],
  [{ status: 500, body: { detail: '<html>oops</html>' } }, UNKNOWN],
  [{ status: 400, body: { detail: '이미 있는 이름입니다.' } }, '이미 있는 이름입니다.'],
  [
    { status: 400, body: { center_name: ['너무 짧습니다.', '이미 있습니다.'], contact: '형식 오류' } },
    '교육기관명: 너무 짧습니다., 이미 있습니다. / 전화번호: 형식 오류',
  ],
])('shows for %j the message "%s" and keeps the input', async (fault, sentence) => {
  const { uncertain } = await open()
  server.world.faults = [{ route: CREATE, ...fault }]
  await create('새봄')
  await vi.waitFor(() => expect(alert().text()).toBe(sentence))
  await vi.waitFor(() => expect(document.activeElement).toBe(alert().element))
  expect(page.get('input').element.value).toBe('새봄')
  // The page asks for the list of centres to be loaded again: the centre may exist.
  expect(uncertain).toHaveBeenCalledOnce()
})

test('does not report a failed creation when the new centre does not open', async () => {
  const { router } = await open()
  router.beforeResolve((to) => {
    if (to.name === 'Dashboard') throw new Error('No connection')
  })
  await create('새봄')
  await vi.waitFor(() => expect(router.currentRoute.value.fullPath).toBe('/select-center'))
  expect(page.text()).toContain('교육기관으로 이동하지 못했습니다. 다시 선택해 주세요.')
})

test('enters a centre whose creation got no response, instead of creating it twice', async () => {
  const { router } = await open()
  server.world.faults = [{ route: CREATE, lost: true }]
  await create('새봄')
  await vi.waitFor(() => expect(alert().text()).toBe(UNKNOWN))
  await page.get('form').trigger('submit')
  await press('등록된 내용 보기')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('Dashboard'))
  expect(server.world.rows(memberships).rows.filter(({ user }) => user === 7)).toHaveLength(1)
})
