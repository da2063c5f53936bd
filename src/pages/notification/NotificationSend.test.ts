import { defineComponent, h, ref } from 'vue'
import { beforeAll, expect, test, vi } from 'vitest'
import { signIn as requestTokens } from '@/api/accounts'
import { UNCERTAIN_MESSAGE } from '@/api/messages'
import BaseDatePicker from '@/components/common/BaseDatePicker.vue'
import { guardDoubleClicks } from '@/core/doubleClick'
import { useUserStore } from '@/core/session/userStore'
import { seoulMinute } from '@/utils/dates'
import { centerSettings } from '../../../local-server/tables/centerSettings'
import { members } from '../../../local-server/tables/members'
import { messageHistory, messagePoints, scheduledSms } from '../../../local-server/tables/messages'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, field, fill, press, says } from '../../../tests/page'
import NotificationReservationList from './NotificationReservationList.vue'
import NotificationSend from './NotificationSend.vue'

beforeAll(guardDoubleClicks)
const server = useLocalServer()
const SEND = 'POST /notification/send/'
const UNREADABLE = '선택 정보를 확인할 수 없습니다.'
const messages = () => server.world.rows(messageHistory, 'A1').rows.slice(46)
const scheduled = () => server.world.rows(scheduledSms, 'A1').rows.slice(6)
const chips = () => buttons(/\d 삭제$|\) 삭제$/).map((chip) => chip.getAttribute('aria-label'))
const recipient = (name: string, tel: string) => ({ name, tel, source: 'manual' as const })

interface Opening {
  selection?: object | null
  query?: string
}
/** Opens the composer at an address, with the data that another screen has left in the history entry. */
async function open({ selection = {}, query = '' }: Opening = {}) {
  const user = await server.signIn()
  const isShown = ref(false)
  const host = defineComponent({ render: () => (isShown.value ? h(NotificationSend) : null) })
  const { wrapper, router } = await mountApp(host, {}, '/center/A1/notification/reservations')
  const notificationSelection = selection && {
    recipients: [recipient('김하늘', '01011110001'), recipient('이바다', '01011110002')],
    invalid: 0,
    duplicate: 0,
    message: '휴강 안내',
    centerCode: 'A1',
    userId: String(user.userInfo!.id),
    createdAt: Date.now(),
    ...selection,
  }
  const state = notificationSelection ? { notificationSelection: notificationSelection as never } : {}
  await router.push({
    path: '/center/A1/notification/send',
    query: query ? { phone_number: query, name: '김' } : {},
    state,
  })
  isShown.value = true
  await says('받는 사람')
  const schedule = async (minute: string) => {
    await press('예약', wrapper.get('[role=radiogroup]').element)
    wrapper.getComponent(BaseDatePicker).vm.$emit('update:modelValue', minute)
    await settled()
  }
  return { wrapper, router, schedule }
}
const submit = async (label = '발송') => {
  button(label, document.querySelector('.save-bar')!).click()
  button(label, document.querySelector('.save-bar')!).click()
  await settled()
}
const inDays = (days: number) => seoulMinute(new Date(Date.now() + days * 86_400_000))

test('sends to everybody once, and keeps the text and the refused recipients', async () => {
  const { router } = await open({ selection: { invalid: 2, unreached: ['강도윤', ''], duplicate: 1 } })
  await says('연락처 없음·형식 오류 2명 제외: 강도윤 · 중복 번호 1건 제외')
  await fill('전화번호 직접 입력', '010-0000-0009')
  await press('추가')
  await submit()
  await says('발송 접수 2건, 실패 1건입니다. 실패한 대상과 발송 내역을 확인해 주세요.')
  expect(chips()).toEqual(['010-0000-0009 삭제'])
  // The second click of a double click comes after the response.
  const second = new MouseEvent('click', { detail: 2, bubbles: true, cancelable: true })
  // Give the click an early time, so that it counts as part of the double click however long the response took.
  Object.defineProperty(second, 'timeStamp', { value: 0 })
  button('발송', document.querySelector('.save-bar')!).dispatchEvent(second)
  await settled()
  expect([field('메시지').value, messages().length]).toEqual(['휴강 안내', 3])

  await press('010-0000-0009 삭제')
  await fill('전화번호 직접 입력', '01011110003')
  await press('추가')
  await submit()
  await says('발송을 접수했습니다.')
  expect(router.currentRoute.value.name).toBe('NotificationReservationList')
  expect(messages().map(({ phone_number }) => phone_number)).toEqual([
    '01011110001',
    '01011110002',
    '01000000009',
    '01011110003',
  ])
})

test('tells why the page can’t be left while a message is being sent', async () => {
  const { router } = await open()
  const slow = server.hold(SEND)
  await submit()
  await router.push('/center/A1/member')
  await says('처리 중입니다. 결과를 확인한 뒤 이동해 주세요.')
  expect(router.currentRoute.value.name).toBe('NotificationSend')
  slow.release()
  await says('발송을 접수했습니다.')
  expect(document.body.textContent).not.toContain('처리 중입니다.')
})

test('shows what was just sent, and asks before the same people get it a second time', async () => {
  const { wrapper } = await open()
  await submit()
  await says('발송을 접수했습니다.')
  wrapper.unmount()
  const next = await mountApp(NotificationReservationList, {}, '/center/A1/notification/reservations')
  await says('방금 2명에게 문자를 보냈습니다.휴강 안내')
  next.wrapper.unmount()

  await open({
    selection: { recipients: [recipient('김하늘', '01011110001'), recipient('강도윤', '01011110003')] },
  })
  await submit()
  await says('방금 같은 내용을 보낸 1명: 김하늘')
  await press('나머지 1명에게만')
  await vi.waitFor(() => expect(messages()).toHaveLength(3))
  expect(messages().at(-1)).toMatchObject({ phone_number: '01011110003' })
})

test('says at once that there are more people than one message takes, and sends to one part after the other', async () => {
  await open({ selection: { recipients: [] } })
  const { rows } = server.world.rows(members, 'A1')
  const everybody = Array.from({ length: 2100 }, (_, at) => ({
    ...rows[0]!,
    id: at,
    status: '이용중' as const,
    tel: `0${1022220000 + at}`,
  }))
  const former = { ...everybody[0]!, id: 5000, name: '그만둔 아이', status: '이용종료' as const }
  rows.splice(0, Infinity, former, ...everybody)
  await press('전화번호 선택')
  await says('총 2,101명')
  await says('이용종료')
  await press('전체 선택')
  await press('추가 (2100)')
  await says('한 번에 1,000명까지 보냅니다. 나머지 1,100명은 선택된 채로 남으며')

  await submit()
  await says('앞의 1,000명은 접수했습니다. 남은 1,100명에게도 이어서 보내 주세요.')
  expect([field('메시지').value, messages().length]).toEqual(['휴강 안내', 1000])
  // The response for the second thousand recipients is lost. The history shows that they have received the
  // message, so the user continues with the others.
  server.world.faults = [{ route: SEND, lost: true }]
  await submit()
  await says(UNCERTAIN_MESSAGE)
  // Removing one person from the list must not remove others.
  await press(chips()[0]!)
  await press('발송됨, 남은 100명 계속')
  await says('앞의 2,000명은 접수했습니다. 남은 100명에게도')
  await submit()
  await says('발송을 접수했습니다.')
  expect(messages().map(({ phone_number }) => phone_number)).toEqual(everybody.map(({ tel }) => tel))
})

test('children who share a phone get one message, under all their names', async () => {
  await open({ selection: { recipients: [recipient('김하늘', '01011110001')] } })
  const { rows } = server.world.rows(members, 'A1')
  const family = ['김하늘', '김바다', '김가람'].map((name, id) => ({
    ...rows[0]!,
    id: id + 1,
    name,
    status: '이용중' as const,
    tel: '010-1111-0001',
  }))
  rows.splice(0, Infinity, ...family)
  await press('전화번호 선택')
  await says('총 3명')
  await press('전체 선택')
  await press(/^추가/)
  await submit()
  await says('발송을 접수했습니다.')
  expect(messages()).toMatchObject([{ receiver_name: '김하늘, 김바다, 김가람' }])
})

test('does not send while a typed number was not added', async () => {
  await open()
  await fill('전화번호 직접 입력', '01011110003')
  await submit()
  await says('입력한 번호를 추가하거나 지워 주세요.')
  expect(messages()).toEqual([])
  // This number is in the list already, so it needn't be added.
  await fill('전화번호 직접 입력', '01011110002')
  await submit()
  await says('발송을 접수했습니다.')
  expect(messages()).toHaveLength(2)
})

test.each([
  ['a lost answer', { lost: true }, UNCERTAIN_MESSAGE, 2],
  ['a broken server', { status: 500 }, UNCERTAIN_MESSAGE, 0],
  [
    'an answer that counts nobody',
    { status: 200, body: { sent_success: 0, sent_failed: 0 } },
    UNCERTAIN_MESSAGE,
    0,
  ],
  [
    'a refusal',
    { status: 400, body: { detail: '포인트가 부족합니다.' } },
    '전송을 완료하지 못했습니다. 포인트가 부족합니다. 발송 내역을 확인해 주세요.',
    0,
  ],
])('does not report %s as sent, and repeats nothing automatically', async (_case, fault, text, sent) => {
  const { router } = await open()
  server.world.faults = [{ route: SEND, ...fault }]
  await submit()
  await says(text)
  expect([chips().length, messages().length]).toEqual([2, sent])
  expect(router.currentRoute.value.name).toBe('NotificationSend')
  // People can look up the result without leaving the text.
  await press('발송 내역')
  await says(`총 ${46 + sent}건`)
  expect(field('메시지').value).toBe('휴강 안내')
})

test('asks before a message is sent again that may have been sent already', async () => {
  await open()
  server.world.faults = [{ route: SEND, status: 503 }]
  await submit()
  await says(UNCERTAIN_MESSAGE)
  const bar = document.querySelector('.save-bar')!
  expect(buttons('발송', bar)).toEqual([])
  document.querySelector('form')!.requestSubmit()
  await settled()
  expect(messages()).toEqual([])

  await press('다시 발송', bar)
  await says('같은 문자가 두 번 갑니다.')
  await press('다시 발송')
  await says('발송을 접수했습니다.')
  expect(messages()).toHaveLength(2)
})

test('does not send again to people whom the history names after a request without a response', async () => {
  const { router } = await open()
  const points = server.world.rows(messagePoints, 'A1').get(1)
  // Enough points for one message.
  points.balance = 20
  server.world.faults = [{ route: SEND, lost: true }]
  await submit()
  await says('포인트6원')
  points.balance = 1000
  const bar = document.querySelector('.save-bar')!
  await press('다시 발송', bar)
  await says('나머지 1명에게 보낼까요?')
  await says('발송 내역에 접수된 1명은 제외합니다.')
  server.world.faults = [{ route: SEND, lost: true }]
  await press('다시 발송')
  await says(UNCERTAIN_MESSAGE)
  expect(chips()).toEqual(['이바다 (010-1111-0002) 삭제'])
  // Both have received the message by now: the next click sends nothing.
  await press('다시 발송', bar)
  await says('발송을 접수했습니다.')
  expect(messages().flatMap(({ is_success, phone_number }) => (is_success ? phone_number : []))).toEqual([
    '01011110001',
    '01011110002',
  ])
  expect(router.currentRoute.value.name).toBe('NotificationReservationList')
})

test('ignores earlier messages after a failed request, and a number that was not added holds the message back', async () => {
  await open()
  const before = new Date(Date.now() - 5 * 60_000).toISOString()
  for (const phone_number of ['01011110001', '01011110002'])
    server.world
      .rows(messageHistory, 'A1')
      .add({ phone_number, message: '휴강 안내', is_success: true, sent_at: before, created_at: before })
  server.world.faults = [{ route: SEND, status: 503 }]
  await submit()
  const bar = document.querySelector('.save-bar')!
  await press('다시 발송', bar)
  await says('발송되지 않은 것을 확인하셨나요?')
  await press('취소')

  await fill('전화번호 직접 입력', '01011110003')
  await press('다시 발송', bar)
  await says('입력한 번호를 추가하거나 지워 주세요.')
  // Another click moves the focus back to the field.
  button('다시 발송', bar).focus()
  await press('다시 발송', bar)
  expect(document.activeElement).toBe(field('전화번호 직접 입력'))
  await fill('전화번호 직접 입력', '')
  await press('전체 삭제')
  await press('다시 발송', bar)
  await says('받는 사람을 추가해 주세요.')
  expect(messages()).toHaveLength(2)
})

test('sends to a number that a colleague has corrected while the message was written', async () => {
  const family = (tel: string, ...members: [id: string, name: string][]) => ({
    ...recipient(members.map(([, name]) => name).join(', '), tel),
    members: members.map(([id, name]) => ({ id, name })),
  })
  await open({
    selection: {
      recipients: [
        family('01011110001', ['1', '김하늘'], ['2', '김바당']),
        family('01011110003', ['3', '이가람']),
        family('01011110004', ['4', '박새봄']),
        family('01011110005', ['5', '정가온']),
      ],
    },
  })
  const { rows } = server.world.rows(members, 'A1')
  const present = {
    김하늘: '010-1111-0001',
    김바다: '010-1111-0003',
    이가람: '010-1111-0003',
    박새봄: '02-111-0004',
    // Masked, because the user has just lost the right to read phone numbers.
    정가온: '010-****-0005',
  }
  const all = Object.entries(present).map(([name, tel], id) => ({ ...rows[0]!, id: id + 1, name, tel }))
  rows.splice(0, Infinity, ...all)
  server.world.faults = [{ route: 'POST /notification/recipients/', status: 503 }]
  await submit()
  await says('그사이 수신번호가 바뀌었는지 확인하지 못했습니다. 그래도 진행할까요?')
  await press('취소')
  expect(messages()).toEqual([])

  await submit()
  await says('새 번호로 변경 1명: 김바다 · 연락처 없음·형식 오류로 제외 1명: 박새봄')
  expect(messages().map(({ receiver_name, phone_number }) => [receiver_name, phone_number])).toEqual([
    ['김하늘', '01011110001'],
    ['이가람, 김바다', '01011110003'],
    ['정가온', '01011110005'],
  ])
})

test('waits for the response to a scheduled message, and registers it once', async () => {
  const { schedule, router } = await open()
  const tomorrow = inDays(1)
  await schedule(tomorrow)
  server.world.faults = [{ route: SEND, lost: true }]
  await submit('예약')
  await says('내용을 바꾸기 전에 같은 요청으로 다시 시도해 주세요.')
  expect(field('메시지').disabled).toBe(true)
  const stop = router.beforeResolve(() => Promise.reject(new Error('Importing a module script failed.')))
  await submit('같은 요청 다시 시도')
  await says('예약 발송 등록 완료')
  // The message is scheduled, but the page that lists it couldn't be opened. The next click opens it and sends nothing.
  stop()
  await submit('예약')
  expect(router.currentRoute.value.name).toBe('NotificationReservationList')
  expect(
    scheduled().map(({ phone_number, reserved_at }) => [phone_number, seoulMinute(reserved_at)]),
  ).toEqual([
    ['01011110001', tomorrow],
    ['01011110002', tomorrow],
  ])
})

test('registers a scheduled message once, although its repetition was refused for lack of points', async () => {
  // Some servers refuse a request for lack of message points before they notice that it is a repeated one.
  server.world.checksKeysLast = true
  const { schedule } = await open()
  await schedule(inDays(1))
  server.world.faults = [{ route: SEND, lost: true }]
  await submit('예약')
  const have = (balance: number) => (server.world.rows(messagePoints, 'A1').get(1).balance = balance)
  have(0)
  await submit('같은 요청 다시 시도')
  await says('포인트가 부족합니다. 충전한 뒤 다시 보내 주세요. 앞서 보낸 요청이 이미 처리됐을 수 있습니다.')
  // The top of the form shows the new balance.
  await says('포인트0원')
  have(1000)
  await submit('예약')
  await says('예약 발송 등록 완료')
  expect(scheduled()).toHaveLength(2)
})

test('looks up a message that may have been scheduled, and keeps the text', async () => {
  const { schedule } = await open()
  await schedule(inDays(1))
  server.world.faults = [{ route: SEND, lost: true, times: 2 }]
  await submit('예약')
  await submit('같은 요청 다시 시도')
  await says('이미 처리됐는지 먼저 확인해 주세요.')
  await press('예약 목록')
  await says('총 8건')
  expect(document.querySelector('[role=dialog]')!.textContent).toContain('휴강 안내')
  expect(field('메시지').value).toBe('휴강 안내')
})

test('asks before a message with unfilled placeholders is sent', async () => {
  await open({ selection: { message: '{{ 이름 }} 님, 휴강입니다.' } })
  await submit()
  await says('변수가 그대로 발송됩니다')
  await press('취소')
  await settled()
  expect(messages()).toEqual([])
  await submit()
  await press('그대로 보내기')
  await says('발송을 접수했습니다.')
  expect(messages()).toHaveLength(2)
})

test('shows what is missing at its field, also when the chosen time has passed', async () => {
  const { schedule } = await open({ selection: { recipients: [], message: ' ' } })
  await schedule(inDays(-1))
  await submit('예약')
  for (const text of [
    '필수 항목을 확인해 주세요.',
    '받는 사람을 추가해 주세요.',
    '메시지 내용을 입력해 주세요.',
    '예약 시간은 현재보다 이후여야 합니다.',
  ])
    await says(text)
  await fill('메시지', '가'.repeat(667))
  await says('메시지는 최대 2000Byte까지 보낼 수 있습니다. 내용을 줄여 주세요.')
  expect(scheduled()).toEqual([])
})

test.each<[string, Opening, string, number]>([
  ['an address that names somebody', { selection: null, query: '01011110001' }, UNREADABLE, 0],
  ['such an address with a selection', { query: '01011110001' }, '', 2],
  ['a selection of another centre', { selection: { centerCode: 'B2' } }, UNREADABLE, 0],
  ['a reload', { selection: null }, '', 0],
])('opened by %s', async (_case, given, notice, people) => {
  const { router } = await open(given)
  await settled()
  expect(document.body.textContent.includes(UNREADABLE)).toBe(notice !== '')
  expect(chips()).toHaveLength(people)
  expect(router.currentRoute.value.query).toEqual({})
  expect(router.options.history.state.notificationSelection).toBeUndefined()
})

test('keeps a message while the account’s record loads, but not for another account', async () => {
  await open()
  const user = useUserStore()
  const { userInfo } = user
  for (const record of [null, userInfo]) {
    user.setUserInfo(record)
    await settled()
    expect([field('메시지').value, chips().length]).toEqual(['휴강 안내', 2])
  }
  user.setTokens(await requestTokens('staff', 'orvena', true))
  await vi.waitFor(() => expect([field('메시지').value, chips().length]).toEqual(['', 0]))
})

test.each([
  [{ is_popbill_linked: false }, '아직 문자/알림톡이 연동되지 않았습니다.', '연동하기'],
  [{ sender_number: '' }, '발신번호 등록이 필요합니다.', '발신번호 등록'],
])('leads a centre with %o to the missing setting', async (setting, text, link) => {
  await server.signIn()
  Object.assign(server.world.rows(centerSettings).get(1), setting)
  await mountApp(NotificationSend, {}, '/center/A1/notification/send')
  await says(text)
  expect(button(link).getAttribute('href')).toBe('/center/A1/center/setting?tab=integration#popbill')
})

test('loads the points again after a failure, and sends nothing before', async () => {
  await open()
  server.world.faults = [{ route: 'GET /notification/balance/', status: 500, times: 2 }]
  vi.spyOn(window, 'open').mockReturnValue({ closed: false, location: { replace: vi.fn() } } as never)
  await press('팝빌 포인트 충전')
  await settled()
  window.dispatchEvent(new Event('focus'))
  await says('문자 이용 정보를 불러오지 못했습니다.')
  expect(button('발송').disabled).toBe(true)
  await press('다시 시도')
  await settled()
  expect(button('발송').disabled).toBe(false)
  expect(chips()).toHaveLength(2)
  // A colleague uses some points.
  server.world.rows(messagePoints, 'A1').get(1).balance = 140
  window.dispatchEvent(new Event('focus'))
  await says('포인트140원')
  // The centre loses its connection to the message service: the text must be kept.
  server.world.rows(centerSettings).get(1).is_popbill_linked = false
  window.dispatchEvent(new Event('focus'))
  await settled()
  expect(chips()).toHaveLength(2)
})
