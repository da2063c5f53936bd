import { beforeEach, expect, it, vi } from 'vitest'
import { cardNumber } from '@/api/cardNumber'
import { assignments } from '../../../../local-server/tables/assignments'
import { attendance } from '../../../../local-server/tables/attendance'
import { members } from '../../../../local-server/tables/members'
import { bookings } from '../../../../local-server/tables/reservations'
import { settled, useLocalServer } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import { button, buttons, press, says } from '../../../../tests/page'
import { useCenterSettingStore } from '@/core/center/centerAppearance'
import MemberDashboard from './MemberDashboard.vue'

const server = useLocalServer()
const ATTENDANCE = 'GET /lesson/attendance/member/{id}/'
const ASSIGNMENTS = 'GET /lesson/enrolled/with-assignments/{id}/'
const CARD = 'GET /member/my/{id}/attendance-card/'
const [YOUNGER, ELDER] = [12, 15]
const text = () => document.body.textContent!.replace(/\s+/g, ' ')
const panel = (title: string) =>
  document.querySelector(`section[aria-label="${title}"]`)?.textContent?.replace(/\s+/g, ' ')
const picker = () => document.querySelector<HTMLButtonElement>('[aria-label="회원 선택"]')

// The test page can neither draw nor load fonts. The look of the card isn't tested here.
beforeEach(() => {
  Object.defineProperty(document, 'fonts', { value: {}, configurable: true })
  const context = new Proxy({}, { get: () => () => ({}) })
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(context as never)
  vi.spyOn(HTMLCanvasElement.prototype, 'toDataURL').mockReturnValue('data:image/png;base64,AQI=')
  return () => Reflect.deleteProperty(document, 'fonts')
})

/** Today's attendance as the centre has recorded it. */
function record(member_id: number, lesson_id: number, status: '출석' | '지각', time: string) {
  const date = server.world.today
  const rows = server.world.rows(attendance, 'A1')
  rows.rows.splice(
    0,
    Infinity,
    ...rows.rows.filter((row) => row.date !== date || row.member_id !== member_id),
  )
  rows.add({ date, member_id, lesson_id, status, time: `${date}T${time}:00`, leave_time: null })
}
async function open() {
  await server.signIn('member')
  const settings = useCenterSettingStore()
  settings.activateCenter('A1')
  settings.setAppearance('A1', { attendance_card_format: 'barcode' })
  await mountApp(MemberDashboard, {}, '/center/A1/mine')
  return settings
}
async function choose(name: string) {
  picker()!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
  await vi.waitFor(() => button(name))
  button(name).dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
}

it("never shows one child's day under the other's name", async () => {
  record(YOUNGER, 1, '출석', '14:58')
  record(ELDER, 2, '지각', '18:07')
  const { rows } = server.world.rows(assignments, 'A1')
  rows.splice(0, Infinity, ...rows.filter(({ id }) => id === 3))
  await open()
  await says('유아부14:58출석')
  expect(panel('제출할 과제')).toContain('제출할 과제가 없습니다')

  const [late, homework] = [server.hold(ATTENDANCE), server.hold(ASSIGNMENTS)]
  await choose('정도윤')
  await Promise.all([late.asked, homework.asked])
  expect(document.querySelector('h2')!.textContent).toBe('정도윤')
  expect(text()).not.toMatch(/14:58|제출할 과제가 없습니다|출석 기록이 없습니다/)
  expect(picker()!.disabled).toBe(true)
  late.release()
  homework.release()
  await says('초등부18:07지각')
  await says('겨루기 규칙 읽고 느낀 점 쓰기')
  expect(button('성적 이력').getAttribute('href')).toMatch(/member=15$/)
  expect(picker()!.disabled).toBe(false)
})

it('shows a booking for today only on the page of its child, and says if bookings could not be loaded', async () => {
  server.world.faults = [{ route: 'GET /lesson/{id}/reservations/', status: 500 }]
  await open()
  await says('예약한 시간을 불러오지 못했습니다.')
  server.world.faults = []
  await press('다시 시도')
  await settled()
  expect(panel('오늘 일정')).not.toMatch(/예약/)
  await choose('정도윤')
  await says('개인 레슨 예약20:00–20:50')
  const booked = server.world.rows(bookings, 'A1')
  for (const { id } of booked.rows) booked.change(id, { status: 'cancelled' })
  window.dispatchEvent(new Event('focus'))
  await vi.waitFor(() => expect(panel('오늘 일정')).not.toMatch(/예약/))
})

it('shows a booking also if it is unknown whether the centre takes any', async () => {
  server.world.faults = [{ route: 'GET /lesson/member-navigation/', status: 500, times: 9 }]
  await open()
  await settled()
  await choose('정도윤')
  await says('개인 레슨 예약20:00–20:50')
})

it('shows the events of the centre also where a family may not see reservations', async () => {
  server.world.faults = [{ route: 'GET /lesson/{id}/reservations/', status: 403 }]
  await open()
  await settled()
  expect(panel('오늘 일정')).not.toContain('못했습니다')
})

it('shows a corrected name, and that the child has arrived, when somebody comes back to the page', async () => {
  record(YOUNGER, 1, '출석', '14:58')
  const { rows } = server.world.rows(attendance, 'A1')
  const arrival = rows.pop()!
  await open()
  await says('오늘 출석 기록이 없습니다')
  rows.push(arrival)
  server.world.rows(members, 'A1').get(YOUNGER).name = '정하윤'
  window.dispatchEvent(new Event('focus'))
  await says('유아부14:58출석')
  await vi.waitFor(() => expect(document.querySelector('h2')!.textContent).toBe('정하윤'))
})

it('shows the card of the chosen child, and draws it again in another format', async () => {
  const settings = await open()
  const card = () => document.querySelector<HTMLImageElement>('[role=dialog] img')?.alt
  await press('출석카드')
  await vi.waitFor(() => expect(card()).toBe('정하린 출석카드 1012'))

  const again = server.hold(CARD)
  settings.setAppearance('A1', { attendance_card_format: 'qr' })
  await again.asked
  expect(card()).toBeUndefined()
  again.release()
  await vi.waitFor(() => expect(card()).toBe('정하린 출석카드 1012'))
  settings.setAppearance('A1', { attendance_card_format: 'disabled' })
  await vi.waitFor(() => expect(document.querySelector('[role=dialog]')).toBeNull())
  expect(buttons('출석카드')).toEqual([])
})

it.each([
  [400, '출석용 번호를 확인해 주세요. 관리자에게 문의해 주세요.', 0],
  [403, '이 기관의 출석카드를 사용할 수 없습니다.', 0],
  [404, '연결된 회원 정보를 확인할 수 없습니다.', 0],
  [429, '출석카드를 불러오지 못했습니다. 다시 시도해 주세요.', 0],
  [500, '출석카드를 불러오지 못했습니다. 다시 시도해 주세요.', 1],
])('explains a card request that fails with %i: %s', async (status, said, retries) => {
  await open()
  server.world.faults = [{ route: CARD, status }]
  await press('출석카드')
  await says(said)
  expect(buttons('다시 불러오기')).toHaveLength(retries)
  if (!retries) return
  await press('다시 불러오기')
  await says('기관의 출결 리더기에 보여 주세요.')
})

it('offers no card to a member without a number', async () => {
  server.world.rows(members, 'A1').get(YOUNGER).member_id = cardNumber('12')
  await open()
  await settled()
  expect(button('출석카드').disabled).toBe(true)
})

it('loads again what has failed, and hides assignments that a centre keeps from members', async () => {
  await server.signIn('member')
  server.world.faults = [
    { route: 'GET /member/my/', status: 500 },
    { route: 'GET /schedule/public/', status: 500 },
    { route: ATTENDANCE, status: 500 },
    { route: ASSIGNMENTS, status: 500 },
  ]
  await open()
  await says('연결된 회원 정보를 불러오지 못했습니다. 다시 시도해 주세요.')
  await says('교육기관 일정을 불러오지 못했습니다. 잠시 후 다시 시도해 주세요.')
  expect(text()).not.toContain('출석 기록이 없습니다')
  await press('다시 시도', document.querySelector('[aria-label="연결된 회원 조회 오류"]')!)
  await says('출석 정보를 불러오지 못했습니다')
  await says('과제 정보를 불러오지 못했습니다')

  server.world.faults = [{ route: ASSIGNMENTS, status: 403 }]
  await press('다시 시도', document.querySelector('section[aria-label="제출할 과제"]')!)
  await vi.waitFor(() => expect(panel('제출할 과제')).toBeUndefined())
  expect(text()).not.toContain('정보를 불러오지 못했습니다')
})

it('leads an account without members to the invitation', async () => {
  for (const id of [YOUNGER, ELDER]) server.world.rows(members, 'A1').get(id).linked_users = []
  await open()
  await says('등록된 회원 정보가 없습니다')
  expect(button('초대 코드 입력').getAttribute('href')).toBe('/select-center?action=invite')
  expect(panel('오늘 출석')).toContain('오늘 출석 기록이 없습니다')
  expect([panel('제출할 과제'), buttons('출석카드'), buttons('오늘 출석')]).toEqual([undefined, [], []])
})
