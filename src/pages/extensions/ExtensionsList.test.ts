import { beforeEach, expect, it, vi } from 'vitest'
import { toolUsage } from '../../../local-server/tables/tools'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, press, says } from '../../../tests/page'
import ExtensionsList from './ExtensionsList.vue'

const server = useLocalServer()
const text = () => document.body.textContent
const switchOf = (tool: string) => server.world.rows(toolUsage, 'A1').rows.find((row) => row.tool === tool)!
beforeEach(() => void (switchOf('tournament-bracket').enabled = false))
const fault = (how: object) => server.world.faults.push({ route: 'PATCH /tools/usage/{id}/', ...how })
const comeBack = async () => {
  window.dispatchEvent(new Event('focus'))
  await settled()
}

async function open(account = 'owner') {
  await server.signIn(account)
  const { router } = await mountApp(ExtensionsList, {}, '/center/A1/extensions')
  await settled()
  return () => router.currentRoute.value.fullPath.replace('/center/A1/extensions', '')
}

const UNSURE = '사용을 시작하지 못했습니다. 다시 시도해 주세요.'
it.each([
  ['opens it', () => {}, '/tournament-brackets', ''],
  ['also when the answer is lost', () => fault({ lost: true }), '/tournament-brackets', ''],
  ['tells a fault of the server', () => fault({ status: 500 }), '', UNSURE],
  [
    'tells that a colleague was first',
    () => (switchOf('tournament-bracket').enabled = true),
    '',
    '다른 관리자가 사용 상태를 변경했습니다.',
  ],
])('an administrator starts a tool: %s', async (_case, happen, address, message) => {
  const at = await open()
  await press('대진표 사용 시작')
  happen()
  await press('사용 시작')
  if (message) await says(message)
  await vi.waitFor(() => expect(at()).toBe(address))
  expect(buttons('대진표 사용 시작').length).toBe(message === UNSURE ? 1 : 0)
})

it('does not start a tool that somebody else has started while the question was open', async () => {
  const at = await open()
  await press('대진표 사용 시작')
  switchOf('tournament-bracket').enabled = true
  await comeBack()
  fault({ status: 500 })
  await press('사용 시작')
  await vi.waitFor(() => expect(document.querySelector('[role=dialog]')).toBeNull())
  await settled()
  expect([at(), server.world.faults.length]).toEqual(['', 1])
})

it('starts the homepage again through its own dialog, and opens it', async () => {
  switchOf('homepage').enabled = false
  const at = await open()
  await press('홈페이지 사용 시작')
  await says('기존 내용과 주소로 홈페이지가 다시 공개됩니다.')
  await press('사용 시작')
  await vi.waitFor(() => expect(at()).toBe('/homepage'))
})

async function askToStop(tool: string) {
  await press(`${tool} 메뉴`)
  await press('사용 중단')
}

it('says how many people are taking an exam before exams are stopped, and returns the focus to the card’s menu', async () => {
  await open()
  const count = server.hold('GET /tools/usage/{id}/')
  await askToStop('시험·문제 출제')
  await says('응시 현황을 확인하고 있습니다.')
  expect(button('사용 중단').disabled).toBe(true)
  count.release()
  await says('현재 응시 중 3명 · 이 회원들은 마감 시각까지 저장·제출할 수 있습니다.')
  await press('사용 중단')
  await vi.waitFor(() => expect(document.activeElement).toBe(button('시험·문제 출제 메뉴')))
  expect(switchOf('exam-builder').enabled).toBe(false)
  expect(button('시험·문제 출제 사용 시작').disabled).toBe(false)
})

it.each([
  ['stopped by a colleague', () => (switchOf('inventory').enabled = false), false],
  ['stopped without an answer', () => fault({ lost: true }), false],
  ['refused', () => fault({ status: 403, body: { detail: '권한 없음' } }), true],
])('closes the question about stopping once the tool is off: %s', async (_case, happen, stays) => {
  await open()
  await askToStop('물품 관리')
  happen()
  await press('사용 중단')
  if (stays) await says('권한 없음')
  else await vi.waitFor(() => expect(document.querySelector('[role=dialog]')).toBeNull())
  expect(buttons('물품 관리 사용 시작').length).toBe(stays ? 0 : 1)
})

it('shows employees the tools that they may use, without any way to start or stop them', async () => {
  const at = await open('staff')
  expect(buttons(/ (사용 시작|살펴보기)$/)).toEqual([])
  expect([text().includes('물품 관리'), text().includes('전자 근로계약')]).toEqual([true, false])
  await press('물품 관리 메뉴')
  expect([buttons('즐겨찾기 등록').length, buttons('사용 중단').length]).toEqual([1, 0])
  await press('물품 관리 열기')
  expect(at()).toBe('/inventory')
})

it('offers no extension while it is unknown which are in use', async () => {
  server.world.faults = [{ route: 'GET /tools/usage/', status: 500 }]
  await open()
  expect(text()).toContain('도구 사용 상태를 확인하지 못했습니다. 다시 불러와 주세요.')
  expect(buttons(/ 메뉴$/)).toEqual([])
  await press('다시 시도')
  await says('사용 중인 도구')
})
