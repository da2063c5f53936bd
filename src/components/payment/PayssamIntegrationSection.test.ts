import { DOMWrapper } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { payssamConnections } from '../../../local-server/tables/payssam'
import { useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, press, says } from '../../../tests/page'
import PayssamIntegrationSection from './PayssamIntegrationSection.vue'

const server = useLocalServer()
const page = new DOMWrapper(document.body)
const stored = () => server.world.rows(payssamConnections, 'A1').get(1)

async function open(connection = {}) {
  await server.signIn('owner', 'A1')
  Object.assign(stored(), connection)
  await mountApp(PayssamIntegrationSection, { centerCode: 'A1' })
  await vi.waitFor(() => expect(page.text()).not.toMatch(/확인 중|조회 중/))
}

const ON = { requested: true, enabled: true }
test.each([
  [{}, '미연동', ['연동 시작', '결제선생 가입하기']],
  [{ ...ON, review_status: 'P' }, '심사 중', ['연동 계속하기']],
  [{ ...ON, review_status: 'O' }, '연동 완료', []],
  [{ ...ON, review_status: 'N' }, '확인 필요', ['연동 시작', '결제선생 가입하기']],
  [{ can_manage: false }, '미연동', []],
  [{ available: false }, '사용 불가', []],
])('a connection with %o reads %s', async (connection, status, actions) => {
  await open(connection)
  await says(status)
  const offered = page.findAll('section button').map((found) => found.text())
  expect(offered.filter(Boolean)).toEqual(actions)
})

test('applies with a valid number, continues in a window, and updates the review when the user returns', async () => {
  await open()
  await press('연동 시작')
  await vi.waitFor(() => expect(page.find('#payssam-number').exists()).toBe(true))
  const target = { closed: false, opener: window, location: { replace: vi.fn() }, close: vi.fn() }
  const opening = vi.spyOn(window, 'open').mockReturnValue(target as unknown as Window)
  await page.get('#payssam-number input').setValue('123-45-6789')
  await page.get('#payssam-number').trigger('submit')
  await says('사업자등록번호 10자리를 입력해 주세요.')
  expect(opening).not.toHaveBeenCalled()

  await page.get('#payssam-number input').setValue('1234567890')
  await page.get('#payssam-number').trigger('submit')
  await vi.waitFor(() => expect(target.location.replace).toHaveBeenCalledOnce())
  expect(target.opener).toBeNull()
  await says('사업장 정보 작성 중')

  target.closed = true
  Object.assign(stored(), { review_status: 'O', active: true })
  await vi.waitFor(() => expect(button('연동 화면 열기').hasAttribute('aria-disabled')).toBe(false))
  window.dispatchEvent(new Event('focus'))
  await says('연동 완료')
  expect(buttons('연동 화면 열기')).toEqual([])
})

test('a refused application closes its window and stays in the dialog', async () => {
  await open()
  await press('결제선생 가입하기')
  await says('오르베나 전용 가입 경로로 이동합니다.')
  const target = { closed: false, opener: window, location: { replace: vi.fn() }, close: vi.fn() }
  vi.spyOn(window, 'open').mockReturnValue(target as unknown as Window)
  server.world.faults = [{ route: 'POST /payment/payssam/connection/', status: 500 }]
  await page.findAll('[role=dialog] button').at(-1)!.trigger('click')
  await vi.waitFor(() => expect(target.close).toHaveBeenCalledOnce())
  await says('연동 요청 결과를 확인하지 못했습니다.')
  expect(page.get('[role=dialog]').text()).toContain('연동 요청 결과를 확인하지 못했습니다.')
})

test('shows only a retry button when the connection cannot be loaded', async () => {
  server.world.faults = [{ route: 'GET /payment/payssam/connection/', status: 503 }]
  await open()
  await says('연동 상태를 불러오지 못했습니다.')
  expect(page.findAll('section button').map((found) => found.text())).toEqual(['다시 확인'])
  await press('다시 확인')
  await says('연동 시작')
})
