import { beforeAll, expect, test, vi } from 'vitest'
import BaseDatePicker from '@/components/common/BaseDatePicker.vue'
import { fetchPanels } from '@/components/common/panelOnDemand'
import { seoulMinute } from '@/utils/dates'
import { centerSettings } from '../../../local-server/tables/centerSettings'
import { messageHistory, scheduledSms } from '../../../local-server/tables/messages'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, field, fill, press, says } from '../../../tests/page'
import NotificationReservationList from './NotificationReservationList.vue'

beforeAll(fetchPanels)
const server = useLocalServer()
const LIST = 'GET /notification/reservations/'
const scheduled = () => server.world.rows(scheduledSms, 'A1')
const sent = () => server.world.rows(messageHistory, 'A1').rows.slice(46)
const dialog = () => document.querySelector('[role=dialog]')!
const rowOf = (id: number) => {
  const { message } = scheduled().get(id)
  return [...document.querySelectorAll('tbody tr')].find((row) =>
    row.textContent.includes(message.slice(0, 9)),
  )!
}

async function open(account = 'owner') {
  await server.signIn(account)
  const address = '/center/A1/notification/reservations'
  const { wrapper } = await mountApp(NotificationReservationList, {}, address)
  await says('총 6건')
  return wrapper
}

test('shows the recipients of each message, and the actions that it still allows', async () => {
  scheduled().get(1).phone_number = '0212345678'
  await open()
  expect(rowOf(1).textContent).toContain('02-1234-5678')
  const offered = [1, 3, 4, 5, 6].map((id) => [
    rowOf(id).querySelector('[data-cell=plain]:nth-last-child(2)')!.textContent.trim(),
    ...buttons(/^(예약|지금|결과)/, rowOf(id)).map((one) => one.getAttribute('aria-label')),
  ])
  const changeable = ['예약 수정', '지금 보내기', '예약 취소']
  expect(offered).toEqual([
    ['예약됨', ...changeable],
    ['발송 대기', ...changeable],
    ['발송 실패', ...changeable],
    ['결과 미확인', '예약 보기', '결과 확인'],
    ['발송 중', '예약 보기'],
  ])
})

test('saves only to the version that was opened, and never overwrites a colleague’s change', async () => {
  const wrapper = await open()
  await press('예약 수정', rowOf(1))
  await says('예약 날짜/시간')
  const choose = (days: number) => {
    const minute = seoulMinute(new Date(Date.now() + days * 86_400_000))
    wrapper.findComponent(BaseDatePicker).vm.$emit('update:modelValue', minute)
    return minute
  }
  choose(-1)
  await fill('메시지', '수업이 6시에 시작합니다.')
  await press('저장')
  await says('예약 시간은 현재보다 이후여야 합니다.')

  choose(2)
  Object.assign(scheduled().get(1), { reservation_version: 2, message: '동료가 고친 글' })
  await press('저장')
  await says('다른 곳에서 예약이 변경되었습니다.')
  expect([field('메시지').value, scheduled().get(1).message]).toEqual([
    '수업이 6시에 시작합니다.',
    '동료가 고친 글',
  ])

  await press('취소')
  await press('나가기')
  await settled()
  await press('예약 수정', rowOf(1))
  await says('예약 날짜/시간')
  expect(field('메시지').value).toBe('동료가 고친 글')
  const minute = choose(2)
  button('저장').click()
  button('저장').click()
  await says('저장했습니다.')
  expect(scheduled().get(1).reservation_version).toBe(3)
  expect(seoulMinute(scheduled().get(1).reserved_at)).toBe(minute)
})

test('saves what is typed after a request without a response, and reports no conflict', async () => {
  await open()
  await press('예약 수정', rowOf(1))
  await says('예약 날짜/시간')
  await fill('메시지', '수업이 6시에 시작합니다.')
  server.world.faults = [{ route: 'PATCH /notification/reservations/{id}/', lost: true }]
  await press('저장')
  await says('처리 결과를 확인하지 못했습니다.')
  await fill('메시지', '수업이 7시에 시작합니다.')
  await press('저장')
  await says('저장했습니다.')
  expect(scheduled().get(1).message).toBe('수업이 7시에 시작합니다.')
})

test('shows that a time was rejected before the old one is saved', async () => {
  await open()
  const before = { ...scheduled().get(1) }
  await press('예약 수정', rowOf(1))
  await says('예약 날짜/시간')
  const year = dialog().querySelector('[role=spinbutton][aria-label="연도"]')!
  year.dispatchEvent(new KeyboardEvent('keydown', { key: 'Backspace', bubbles: true }))
  await settled()
  year.dispatchEvent(new FocusEvent('focusout', { bubbles: true }))
  await press('저장')
  await says('이전 값을 유지합니다.')
  await settled()
  expect(scheduled().get(1)).toEqual(before)
  await press('저장')
  await says('저장했습니다.')
  expect(seoulMinute(scheduled().get(1).reserved_at)).toBe(seoulMinute(before.reserved_at))
})

test('cancels once, and the focus stays at the list', async () => {
  await open()
  const opener = button('예약 취소', rowOf(1))
  opener.focus()
  opener.click()
  await says('에게 보낼 문자가 취소됩니다.')
  await press('예약 취소', dialog())
  await says('예약을 취소했습니다.')
  await says('총 5건')
  await settled()
  expect(document.activeElement!.getAttribute('aria-label')).toBe('문자 발송 예약 목록')
})

test('cancels a message to a class at once, and names the people who have already received it', async () => {
  const { message, reserved_at } = scheduled().get(1)
  const add = (receiver_name: string, more = {}) =>
    scheduled().add({ ...scheduled().get(1), receiver_name, message, reserved_at, ...more })
  const [, sent] = ['01011112222', '01033334444'].map((phone_number) => add('정도윤', { phone_number }))
  add('강은우', { message: `${message} 꼭 오세요.` })
  await server.signIn()
  await mountApp(NotificationReservationList, {}, '/center/A1/notification/reservations')
  await says('총 9건')
  await press('예약 취소', rowOf(1))
  await says('내용과 시각이 같은 예약 2건도 함께 취소정도윤(010-1111-2222), 정도윤(010-3333-4444)')
  scheduled().remove(sent!.id)
  await press('내용과 시각이 같은 예약 2건도 함께 취소')
  await press('예약 취소', dialog())
  await says('1건은 취소를 확인하지 못했습니다: 정도윤(010-3333-4444).')
  await says('총 6건')
  expect(scheduled().rows.map(({ receiver_name }) => receiver_name)).toContain('강은우')
})

test.each([
  ['taken', '01029548813', '발송을 접수했습니다.', '총 5건'],
  ['refused', '01000000001', '결번이거나 사용하지 않는 번호입니다.', '총 6건'],
])('a message sent at once that is %s', async (_case, phone_number, told, count) => {
  await open()
  scheduled().get(1).phone_number = phone_number
  await press('지금 보내기', rowOf(1))
  await says('지금 발송할까요?')
  await press('지금 보내기', dialog())
  await says(told)
  await says(count)
  expect(sent()).toHaveLength(1)
})

test('applies the rules of new messages to a changed number and text, and keeps unchanged ones', async () => {
  const old = '가'.repeat(900)
  Object.assign(scheduled().get(1), { phone_number: '0212345678', message: old })
  await open()
  await press('예약 수정', rowOf(1))
  await fill('전화번호', '010-1234')
  await press('저장')
  await says('휴대폰 번호 형식이 올바르지 않습니다.')
  await fill('전화번호', '02-1234-5678')
  await fill('메시지', `${old}가`)
  await press('저장')
  await says('메시지는 최대 2000Byte까지 보낼 수 있습니다.')
  await fill('메시지', old)
  await fill('수신자', '이바다')
  const { release } = server.hold(LIST)
  await press('저장')
  await says('저장했습니다.')
  const stored = { receiver_name: '이바다', phone_number: '0212345678', message: old }
  expect(scheduled().get(1)).toMatchObject(stored)

  // Continue at once, while the list is still loading and the previous dialog is closing.
  await vi.waitFor(() => expect(dialog()).toBeNull())
  await press('예약 수정', rowOf(1))
  await fill('전화번호', '010-1234-5678')
  await fill('메시지', '#{이름} 님, 휴강입니다.')
  await press('저장')
  await says('변수가 그대로 발송됩니다')
  await press('그대로 보내기')
  await vi.waitFor(() => expect(scheduled().get(1).phone_number).toBe('01012345678'))
  release()
})

test('looks up in the history a message that was sent without a response', async () => {
  await open()
  await press('지금 보내기', rowOf(1))
  await says('지금 발송할까요?')
  server.world.faults = [{ route: 'POST /notification/reservations/{id}/send-now/', lost: true }]
  await press('지금 보내기')
  await says('발송 접수 여부를 확인하지 못했습니다. 발송 내역을 확인해 주세요.')
  await says('총 5건')
  await press('지금 보내기')
  await says('이미 발송되었거나 취소되었습니다.')
  expect(sent()).toHaveLength(1)
  await press('발송 내역')
  await says('총 47건')
})

test('refers people to the history if a message is sent while they edit it, and keeps the text', async () => {
  await open()
  await press('예약 수정', rowOf(1))
  await fill('메시지', '수업이 6시에 시작합니다.')
  const due = Date.parse(scheduled().get(1).reserved_at)
  const clock = vi.spyOn(Date, 'now').mockReturnValue(due + 1000)
  await press('저장')
  await says('예약 시간이 지나 이미 발송되었을 수 있습니다. 발송 내역을 확인해 주세요.')
  clock.mockRestore()
  scheduled().remove(1)
  await press('저장')
  await says('이미 발송되었거나 취소되었습니다.')
  await press('발송 내역')
  await says('총 46건')
  expect(field('메시지').value).toBe('수업이 6시에 시작합니다.')
})

test('shows all objections of the server', async () => {
  await open()
  await press('예약 수정', rowOf(1))
  await says('예약 날짜/시간')
  const body = { phone_number: ['번호를 확인해 주세요.'], message: ['내용이 너무 깁니다.'] }
  server.world.faults = [{ route: 'PATCH /notification/reservations/{id}/', status: 400, body }]
  await press('저장')
  await says('번호를 확인해 주세요. 내용이 너무 깁니다.')
})

test('requests an open result, and shows it in the list', async () => {
  await open()
  await press('결과 확인', rowOf(5))
  await says('발송이 확인되었습니다.')
  await says('총 5건')
})

test('loads the list again automatically after a failure', async () => {
  await open()
  server.world.faults = [{ route: LIST, status: 500, times: 2 }]
  const showAgain = async () => {
    for (const state of ['hidden', 'visible'] as const) {
      vi.spyOn(document, 'visibilityState', 'get').mockReturnValue(state)
      document.dispatchEvent(new Event('visibilitychange'))
    }
    await settled()
  }
  await showAgain()
  await says('예약 목록을 불러오지 못했습니다.')
  await press('다시 시도')
  await says('예약 목록을 불러오지 못했습니다.')
  await showAgain()
  await says('총 6건')
})

test('shows employees the history, and only administrators the texts of automatic messages', async () => {
  server.world.rows(centerSettings).get(1).sender_number = ''
  await open('staff')
  await says('문자 발송 전에 연동과 발신번호를 확인해 주세요.')
  await press('더보기')
  await says('발송 내역')
  expect(document.body.textContent).not.toContain('알림 메시지 설정')
  await press('발송 내역')
  await says('총 46건')
  await says('장문 문자')
})
