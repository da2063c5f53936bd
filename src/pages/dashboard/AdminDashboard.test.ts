import { beforeAll, expect, it, vi } from 'vitest'
import { employees } from '../../../local-server/tables/employees'
import { members } from '../../../local-server/tables/members'
import { payssamConnections } from '../../../local-server/tables/payssam'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, fill, press, says } from '../../../tests/page'
import { fetchPanels } from '@/components/common/panelOnDemand'
import {
  closeWorkAssistant,
  workAssistantActionCount,
  workAssistantPendingQuestion,
} from '@/core/overlay/workAssistant'
import AdminDashboard from './AdminDashboard.vue'

const server = useLocalServer()
beforeAll(fetchPanels)

async function open(center = 'A1') {
  await server.signIn('owner', center)
  return mountApp(AdminDashboard, {}, `/center/${center}/dashboard`)
}
const page = () => document.body.textContent!.replace(/\s+/g, ' ')
const labels = (of: string) => [...document.querySelectorAll(of)].map((one) => one.getAttribute('aria-label'))
const waits = () => labels('[role=status][aria-label$="불러오는 중"]')
const alerts = () => labels('[role=alert]')

it('shows each card as soon as its own response has arrived', async () => {
  const stats = server.hold('GET /member/stat/')
  const points = server.hold('GET /notification/balance/')
  await open()
  await settled()
  expect(waits()).toEqual([
    '회원 현황 불러오는 중',
    '이번 달 생일자 불러오는 중',
    '일반 알림 포인트 불러오는 중',
  ])
  await says('재등록 확인 필요')
  expect(page()).toContain('오늘 일정')
  stats.release()
  points.release()
  await settled()
  expect(waits()).toEqual([])
  expect(page()).toMatch(/이용중 회원 ?\d+명 ?전체 87명/)
})

it('shows the events of the new day after it stayed open overnight', async () => {
  await open()
  await says('강사 회의')
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 2 * 86_400_000 })
  window.dispatchEvent(new Event('focus'))
  await says('대회 준비 훈련')
  expect(page()).not.toContain('강사 회의')
})

it('loads one source again, and shows that in both of its cards', async () => {
  server.world.faults.push({ route: 'GET /member/stat/', status: 500 })
  vi.spyOn(console, 'error').mockReturnValue()
  await open()
  await settled()
  expect(alerts()).toEqual(['회원 현황 조회 오류', '이번 달 생일자 조회 오류'])
  expect(page()).not.toContain('0명 전체')

  const again = server.hold('GET /member/stat/')
  await press('다시 시도')
  await again.asked
  expect(buttons('불러오는 중').map(({ disabled }) => disabled)).toEqual([true, true])
  again.release()
  await settled()
  expect(alerts()).toEqual([])
  expect(page()).toContain('전체 87명')
})

it('loads the members again once the work assistant has done something', async () => {
  await open()
  await settled()
  server.world.rows(members, 'A1').remove(30)
  workAssistantActionCount.value++
  await says('전체 86명')
})

it.each([
  ['its record', { member: { id: 30, name: '옛 이름' } }, true],
  ['its key', { member_pk: 30, member_id: '1002', name: '옛 이름' }, true],
  ['a number for people', { member_id: '2', name: '옛 이름' }, false],
])('a payment that names its member by %s never opens another one', async (_by, target, opens) => {
  const body = { payment_targets: [{ id: 2, payment_detail_id: 2, ...target }] }
  server.world.faults.push({ route: 'GET /payment/dashboard/', status: 200, body })
  await open()
  await press(/^옛 이름/)
  const dialog = () => document.querySelector('[role=dialog]')
  if (opens) return says(server.world.rows(members, 'A1').get(30).name)
  await settled()
  expect(dialog()).toBeNull()
})

it('offers a phone call to a guardian after one click', async () => {
  await open()
  await says('재등록 확인 필요')
  await press('연락 옵션')
  expect(button('전화 걸기').getAttribute('href')).toMatch(/^tel:010\d{8}$/)
})

it('opens the details of an employee from the birthdays, and of everybody in their full list', async () => {
  for (const { rows } of [server.world.rows(members, 'A1'), server.world.rows(employees, 'A1')])
    for (const row of rows) row.birth = null
  server.world.rows(employees, 'A1').get(2).birth = `1988${server.world.today.slice(4)}`
  await open()
  await press(/^이번 달 생일자 전체 보기/)
  await says('오늘 생일')
  await press(/이직원.*오늘/, document.querySelector('[role=dialog]')!)
  await says('직원번호: 1002')
})

it('shows at the end of a month whose birthdays come early in the next one', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-28T10:00:00+09:00') })
  server.world.now = new Date()
  for (const { rows } of [server.world.rows(members, 'A1'), server.world.rows(employees, 'A1')])
    for (const row of rows) row.birth = null
  server.world.rows(members, 'A1').get(2).birth = '2015-04-02'
  server.world.rows(employees, 'A1').get(2).birth = '1990-04-03'
  await open()
  await press(/^이번 달 생일자 전체 보기/)
  await vi.waitFor(() =>
    expect(document.querySelector('[role=dialog]')?.textContent).toMatch(/이번 주2명.*이번 달0명/),
  )
})

it('passes a question to the work assistant', async () => {
  await open()
  const box = document.querySelector('textarea')!
  await fill(box, '   ')
  expect(button('요청하기').disabled).toBe(true)
  await fill(box, ' 이번 주 결석자 ')
  await press('요청하기')
  expect(workAssistantPendingQuestion.value).toBe('이번 주 결석자')
  // Clear the question: no assistant is mounted that would take it, and the next tests share the same
  // state.
  closeWorkAssistant()
})

it.each([
  [{ requested: false }, undefined],
  [{ review_status: 'P' }, '심사 중 연동 관리'],
  [{ review_status: 'S', can_manage: false }, '보완 필요'],
  [{}, '15,300P 충전'],
  [{ active: false, enabled: false }, '15,300P 충전 연동 해제'],
])('shows the points for bills: %o', async (state, text) => {
  Object.assign(server.world.rows(payssamConnections, 'B2').get(1), state)
  await open('B2')
  await settled()
  const part = document.querySelector('[aria-label="쌤포인트"]')
  const shown =
    part &&
    [...part.children]
      .map((one) => one.textContent.trim())
      .filter(Boolean)
      .join(' ')
  if (text) expect(shown).toBe(`쌤포인트 · 결제선생${text} 청구서TALK 발송`)
  else expect(part).toBeNull()
})

it.each([
  { balance: -1, charge_url: 'https://payssam.invalid/' },
  { balance: '100', charge_url: 'https://payssam.invalid/' },
  { balance: 100, charge_url: 'http://payssam.invalid/' },
])('treats %o as no balance, and loads it again', async (body) => {
  server.world.faults.push({ route: 'GET /payment/payssam/balance/', status: 200, body })
  await open('B2')
  await says('쌤포인트를 불러오지 못했습니다.')
  expect(page()).toContain('조회 실패')
  await press('쌤포인트 다시 시도')
  await says('15,300P')
})
