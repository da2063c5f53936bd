import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { lessons } from '../../../local-server/tables/lessons'
import { members } from '../../../local-server/tables/members'
import { bookings, slots } from '../../../local-server/tables/reservations'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, fill, press, says } from '../../../tests/page'
import LessonReservations from './LessonReservations.vue'

const server = useLocalServer()
const BOOK = 'POST /lesson/{id}/reservations/'
const text = () => document.body.textContent.replace(/\s+/g, ' ')
const dialog = () => document.querySelector<HTMLElement>('[role=dialog]')!
const day = (days: number) =>
  new Date(Date.parse(server.world.today) + days * 86_400_000).toISOString().slice(0, 10)
const booking = (id: number) => server.world.rows(bookings, 'A1').get(id)
const bookingsOf = (slot: number) =>
  server.world.rows(bookings, 'A1').rows.filter((row) => row.slot_id === slot && row.status === 'booked')

async function open(account: string, date = day(1), lesson = 12) {
  await server.signIn(account)
  const query = date === '' ? '' : `?date=${date}`
  const { router } = await mountApp(
    LessonReservations,
    {},
    `/center/A1/lesson/${lesson}/reservations${query}`,
  )
  await settled()
  return router
}
/** Opens the list of a field and chooses the entry that begins with the given text. */
async function choose(label: string, entry: string) {
  const field = dialog().querySelector<HTMLElement>(`[role=combobox][aria-label="${label}"]`)!
  if (field instanceof HTMLInputElement) field.click()
  else field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
  await vi.waitFor(() => {
    const option = [...document.querySelectorAll<HTMLElement>('[role=option]')].find((one) =>
      one.textContent.trim().startsWith(entry),
    )!
    if (field instanceof HTMLInputElement) option.click()
    else option.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
  })
  await flushPromises()
}
const inputOf = (name: string) => dialog().querySelector<HTMLInputElement>(`input[aria-label="${name}"]`)!
async function enterDate(label: string, value: string) {
  await fill(label, value)
  await settled()
}
async function confirm(name: string) {
  await press(name, dialog())
  await settled()
}

it.each([
  [
    'owner',
    12,
    ['시간 추가', '대리 예약', '19:00 시간 취소', '정하린 예약 변경', '정하린 예약 취소'],
    '예약 4건',
  ],
  ['member', 12, ['예약하기', '정도윤 예약 변경', '정도윤 예약 취소'], '변경·취소 기한 마감'],
  ['teacher', 12, ['이 날짜 출석'], '조회만 가능'],
  ['owner', 13, ['09:00 시간 취소', '정하린 예약 취소'], '새 예약이 중단되어 있습니다.'],
  ['member', 13, ['정하린 예약 취소'], '새 예약이 중단되어 있습니다.'],
])('shows %s in lesson %i what the account may do there', async (account, lesson, offered, words) => {
  await open(account, day(1), lesson)
  await says(words)
  const known = /시간 추가|예약하기|대리 예약|시간 취소$|예약 변경$|예약 취소$|이 날짜 출석/
  const found = buttons(known).map((one) => one.getAttribute('aria-label') ?? one.textContent.trim())
  for (const name of offered) expect(found).toContain(name)
  if (account !== 'owner') expect(found).toHaveLength(offered.length)
  if (lesson === 13) expect(found.join()).not.toMatch(/시간 추가|예약 변경|예약하기|대리 예약/)
})

it('distinguishes a booked member from another one of the same name', async () => {
  const namesake = server.world
    .rows(members, 'A1')
    .rows.find(
      ({ id, status, lesson_schedules }) =>
        id !== 15 &&
        status === '이용중' &&
        lesson_schedules.some(({ lesson_id }) => Number(lesson_id) === 12),
    )!
  namesake.name = '정도윤'
  await open('owner')
  expect(button('정도윤(1015) 예약 취소').closest('tr')!.textContent).toContain('정도윤(1015)')
  await press('정도윤(1015) 예약 취소')
  await settled()
  expect(dialog().textContent).toContain('정도윤(1015)')
})

it.each([
  ['owner', '대리 예약', true],
  ['owner', '정도윤 예약 변경', false],
  ['member', '예약하기', false],
])('offers %s a time of today that has begun: %s, %s', async (account, label, isOffered) => {
  const begun = { date: day(0), start_time: '00:00', end_time: '00:50', state: 'open' }
  server.world.rows(slots, 'A1').add({ ...begun, lesson_id: 12, instructor_id: null, capacity: 3 })
  await open(account, day(0))
  await press(label)
  await settled()
  dialog()
    .querySelector('[role=combobox][aria-label="예약 시간"]')!
    .dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
  await settled()
  expect(text().includes('00:00 ~ 00:50 · 잔여')).toBe(isOffered)
})

it('marks open times of a teacher who no longer gives the lesson', async () => {
  server.world.rows(lessons, 'A1').get(12).instructor_ids = [1]
  await open('owner')
  const times = [...document.querySelectorAll('li')].map((line) => line.textContent)
  const marked = times.filter((line) => line.includes('현재 담당자 아님'))
  expect(marked).toEqual([expect.stringContaining('16:00')])
})

it('asks for another date if the one in the address does not exist, and shows today without one', async () => {
  const router = await open('owner', '2027-02-30')
  expect(text()).toContain('조회 날짜를 선택해 주세요.')
  expect(text()).not.toContain('예약 명단')
  await router.push('/center/A1/lesson/12/reservations')
  await says('23:00 ~ 23:50')
  expect(router.currentRoute.value.query).toEqual({})
  server.world.faults = [{ route: 'GET /lesson/{id}/reservations/', status: 500 }]
  await router.push({ query: { date: day(1), view: 'x' } })
  await says('예약을 불러오지 못했습니다.')
  await press('다시 불러오기')
  await says('15:00 ~ 15:50')
})

it('links from a day without bookings to the one that a family has booked', async () => {
  const router = await open('member', day(9))
  await says('에는 예약이 없습니다')
  await press(/정도윤$/)
  await says('변경·취소 기한 마감')
  expect(router.currentRoute.value.query.date).not.toBe(day(9))
})

it('shows today after it stayed open overnight', async () => {
  const tomorrow = day(1)
  await open('owner', '')
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse(`${tomorrow}T09:00+09:00`) })
  window.dispatchEvent(new Event('focus'))
  await says('예약 4건')
  expect(button('이 날짜 출석').getAttribute('href')).toContain(`date=${tomorrow}`)
})

it.each(['owner', 'member'])(
  'shows %s what has changed meanwhile, unless a dialog is open',
  async (account) => {
    await open(account)
    await says('정도윤')
    const own = server.world.rows(bookings, 'A1').rows.filter(({ member_id }) => member_id === 15)
    for (const one of own) server.world.rows(bookings, 'A1').change(one.id, { status: 'cancelled' })
    const isBooked = () => buttons(/^정도윤 예약 취소$/).length > 0
    const comeBack = async () => {
      window.dispatchEvent(new Event('focus'))
      await settled()
    }
    await press(/^(대리 예약|예약하기)$/)
    await comeBack()
    expect(isBooked()).toBe(true)
    await press('취소', dialog())
    await settled()
    await comeBack()
    expect(isBooked()).toBe(false)
  },
)

it('keeps a dialog that was opened before midnight, adds no time to a past day, and then shows the new one', async () => {
  const tomorrow = day(1)
  await open('owner', '')
  await press('시간 추가')
  await settled()
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse(`${tomorrow}T09:00+09:00`) })
  window.dispatchEvent(new Event('focus'))
  await settled()
  expect(button('이 날짜 출석').getAttribute('href')).not.toContain(tomorrow)
  await fill('시작 시간', '09:00')
  await fill('종료 시간', '10:00')
  await choose('담당자 선택', '박강사')
  await press('추가', dialog())
  await says('지난 날짜입니다. 날짜를 확인해 주세요.')
  await press('취소', dialog())
  await press('나가기')
  await says('예약 4건')
  expect(button('이 날짜 출석').getAttribute('href')).toContain(tomorrow)
})

it('gives the last place to one of two people, and tells the other', async () => {
  await open('owner')
  await press('대리 예약')
  await settled()
  await choose('회원 선택', '신채원')
  await choose('예약 시간', '19:00')
  server.world.rows(bookings, 'A1').add({ ...booking(1), slot_id: 8, member_id: 30, status: 'booked' })
  await confirm('예약 확정')
  await says('방금 다른 예약으로 자리가 찼습니다.')
  expect(button('예약 확정').disabled).toBe(true)
  await press('최신 내용 불러오기')
  await settled()
  expect(dialog().textContent).not.toContain('19:00')
  expect(inputOf('회원 선택').value).toBe('신채원')
  await choose('예약 시간', '16:00')
  await confirm('예약 확정')
  expect(bookingsOf(8).map(({ member_id }) => member_id)).toEqual([30])
  expect(bookingsOf(6).map(({ member_id }) => member_id)).toContain(9)
  await says('예약 6건')
})

it('books only one time a day for a member', async () => {
  await open('owner')
  await press('대리 예약')
  await settled()
  await choose('회원 선택', '정하린')
  await choose('예약 시간', '16:00')
  await confirm('예약 확정')
  await says('같은 수업은 하루 한 번 예약할 수 있습니다.')
})

it('books once when the button is pressed again after a request without a response', async () => {
  await open('member', day(2))
  await press('예약하기')
  await settled()
  await choose('회원 선택', '정하린')
  await choose('예약 시간', '16:00')
  server.world.faults = [{ route: BOOK, lost: true }]
  await confirm('예약 확정')
  await says('처리 결과를 확인하지 못했습니다.')
  // Another member or time would be a second booking: both fields are locked.
  expect([inputOf('회원 선택').disabled, button('예약 시간', dialog()).disabled]).toEqual([true, true])
  await confirm('예약 확정')
  expect(bookingsOf(10)).toHaveLength(1)
  await says('예약 1건')
})

it('loads the date again when a booking without a response is not repeated', async () => {
  await open('member', day(2))
  await press('예약하기')
  await settled()
  await choose('회원 선택', '정하린')
  await choose('예약 시간', '16:00')
  server.world.faults = [{ route: BOOK, lost: true }]
  await confirm('예약 확정')
  await press('취소', dialog())
  await press('나가기')
  await settled()
  await says('예약 1건')
})

it('never reports a booking as cancelled that was moved to another date', async () => {
  await open('member')
  await press('정도윤 예약 취소')
  await settled()
  Object.assign(booking(7), { slot_id: 9, revision: 2 })
  await confirm('예약 취소')
  await says('다른 곳에서 예약이 변경되었습니다.')
  await confirm('최신 내용 불러오기')
  await says('이 예약은 더 이상 취소할 수 없습니다. 기관에 현재 상태를 확인해 주세요.')
  expect(buttons('예약 취소', dialog())).toHaveLength(0)
  expect(buttons('정도윤 예약 취소')).toHaveLength(1)
  await press('돌아가기')
  await settled()
  expect(buttons('정도윤 예약 취소')).toHaveLength(0)
  expect(booking(7).status).toBe('booked')
})

it.each([
  [
    'a booking that is cancelled already',
    () => Object.assign(booking(7), { status: 'cancelled', revision: 2 }),
    true,
  ],
  ['a booking that was changed', () => Object.assign(booking(7), { revision: 2 }), false],
])('continues after a conflict over %s', async (_what, change, isDone) => {
  await open('owner')
  await press('정도윤 예약 취소')
  await settled()
  expect(button('예약 취소', dialog()).disabled).toBe(true)
  await fill(dialog().querySelector('textarea')!, ' 개인 사정 ')
  change()
  await confirm('예약 취소')
  await confirm('최신 내용 불러오기')
  if (!isDone) await confirm('예약 취소')
  await vi.waitFor(() => expect(dialog()).toBeNull())
  expect(booking(7).status).toBe('cancelled')
  await says('예약 3건')
})

it('moves a booking after its deadline with a reason, at the revision that its own date has', async () => {
  const router = await open('owner')
  await press('조지호 예약 변경')
  await settled()
  await says('기한 후 변경 사유')
  expect(dialog().textContent).toContain('16:00 ~ 16:50')
  expect(dialog().textContent).toContain('예약 시간시간 선택')
  await enterDate('예약 날짜', day(2))
  await choose('예약 시간', '16:00')
  expect(button('변경 확정').disabled).toBe(true)
  await fill(dialog().querySelector('textarea')!, ' 병원 진료 ')
  booking(9).revision = 4
  await confirm('변경 확정')
  await says('다른 곳에서 예약이 변경되었습니다.')
  await press('최신 내용 불러오기')
  await settled()
  await confirm('변경 확정')
  expect(booking(9)).toMatchObject({ slot_id: 10, revision: 5 })
  expect(router.currentRoute.value.query.date).toBe(day(2))
  await says('예약 1건')
})

it('adds a time on another date and goes there, then cancels it with its bookings', async () => {
  const router = await open('owner')
  await press('시간 추가')
  await settled()
  expect(inputOf('담당자 선택').value).toBe('박강사')
  expect(button('추가', dialog()).disabled).toBe(true)
  await enterDate('날짜', day(3))
  await enterDate('시작 시간', '10:00')
  await enterDate('종료 시간', '10:00')
  await confirm('추가')
  await says('종료 시간은 시작 시간보다 늦어야 합니다.')
  await enterDate('종료 시간', '11:00')
  for (const places of ['0', '1.5', '10001']) {
    await fill(inputOf('예약 정원'), places)
    await confirm('추가')
    await says('정원은 1~10,000명 사이의 정수로 입력해 주세요.')
  }
  await fill(inputOf('예약 정원'), '2')
  await confirm('추가')
  expect(router.currentRoute.value.query.date).toBe(day(3))
  await says('10:00 ~ 11:00박강사 · 0/2명 예약')

  const { id } = server.world.rows(slots, 'A1').rows.at(-1)!
  const { id: booked } = server.world.rows(bookings, 'A1').add({ ...booking(7), slot_id: id })
  server.world.rows(bookings, 'A1').add({ ...booking(1), slot_id: id, member_id: 12 })
  const others = [9, 22].map((member_id) => {
    server.world.rows(bookings, 'A1').add({ ...booking(7), slot_id: id, member_id })
    return server.world.rows(members, 'A1').get(member_id).name
  })
  await press('10:00 시간 취소')
  await says(`예약 4건: 정도윤, 정하린, ${others.join(', ')}`)
  await says('이미 출석한 사람도 함께 취소됩니다: 정하린')
  await fill(dialog().querySelector('textarea')!, '강사 휴가')
  await confirm('시간 전체 취소')
  await says('박강사 · 시간 취소')
  expect(booking(booked)).toMatchObject({ status: 'cancelled', count_state: 'released' })
})
