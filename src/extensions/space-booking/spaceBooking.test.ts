import { beforeEach, expect, it, vi } from 'vitest'
import { staffAccess } from '../../../local-server/tables/centers'
import { members } from '../../../local-server/tables/members'
import { bookings, facilities } from '../../../local-server/tables/spaceBooking'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, choose, field, fill, press, says } from '../../../tests/page'
import SpaceBookingApp from './SpaceBookingApp.vue'

const server = useLocalServer()
// 10:00 on a Monday in Korea.
beforeEach(() => void (server.world.now = new Date('2027-03-08T01:00:00Z')))
const rows = () => server.world.rows(bookings, 'A1').rows
const named = (name: string) => rows().filter((entry) => entry.name === name)
const rooms = () => server.world.rows(facilities, 'A1')
async function open(account = 'owner') {
  await server.signIn(account)
  await mountApp(SpaceBookingApp, {}, '/center/A1/extensions/space-booking')
  await settled()
}
const dialog = () => [...document.querySelectorAll('[role=dialog]')].at(-1)!
const tick = async (name: string | RegExp) => {
  const box = [...dialog().querySelectorAll('label')].find((label) => label.textContent.match(name))!
  const control = document.getElementById(box.htmlFor) ?? box.querySelector<HTMLElement>('[role=radio]')
  control!.click()
  await settled()
}
/** Adds a booking as a colleague would. */
const book = (date: string, start: number, name: string) =>
  server.world.rows(bookings, 'A1').add({
    ...rows()[0]!,
    facility_id: 1,
    date,
    start,
    end: start + 60,
    occupied_end: start + 70,
    name,
    series: null,
    cancelled: false,
  })

it('books a room every week except on a date that is taken', async () => {
  await open()
  book('2027-03-22', 840, '졸업 공연')
  await press('예약 가능 연습실 A 14:00')
  await fill('예약자·사용명', '합주')
  await tick('매주 반복')
  await press('등록')
  await says('2027-03-22 · 14:00–15:00 졸업 공연 일정과 겹칩니다.')
  expect(named('합주')).toHaveLength(0)
  await tick('졸업 공연')
  await press('등록')
  await says('4건의 일정을 저장했습니다.')
  expect(named('합주').map(({ date, start, occupied_end }) => [date, start, occupied_end])).toEqual(
    ['2027-03-08', '2027-03-15', '2027-03-29', '2027-04-05'].map((date) => [date, 840, 910]),
  )
})

it('includes all dates of a series after it moves to a time that is available on all of them', async () => {
  await open()
  book('2027-03-22', 840, '졸업 공연')
  await press('예약 가능 연습실 A 14:00')
  await fill('예약자·사용명', '합주')
  await tick('매주 반복')
  await press('등록')
  await says('졸업 공연 일정과 겹칩니다.')
  await tick('졸업 공연')
  await choose(await vi.waitFor(() => field('시작 시간', dialog())), '16:00')
  await press('등록')
  await says('5건의 일정을 저장했습니다.')
})

it('refuses a booking in a room that is out of use by now', async () => {
  await open()
  await press('예약 가능 연습실 A 14:00')
  await fill('예약자·사용명', '합주')
  rooms().get(1).active = false
  await press('등록')
  await says('사용을 중지한 공간입니다.')
})

it('explains errors in the dates of a series', async () => {
  await open()
  await press('예약 가능 연습실 A 14:00')
  await fill('예약자·사용명', '합주')
  await tick('매주 반복')
  await fill('반복 종료일', '2028-03-20')
  await press('등록')
  await says('반복 일정은 최대 1년까지 등록할 수 있습니다.')
  await tick('화요일')
  await tick('목요일')
  await fill('반복 종료일', '2028-02-28')
  await press('등록')
  await vi.waitFor(() => expect(dialog().querySelector('[role=alert]')?.textContent).toContain('100회까지'))
  await settled()
  await fill('반복 종료일', '2027-03-08')
  await tick('월요일')
  await press('등록')
  await says('선택한 기간에 등록할 날짜가 없습니다.')
})

it('doesn’t cancel a booking that has ended while it was on screen', async () => {
  book('2027-03-08', 840, '합주')
  await open()
  await press(/^합주 \d/)
  await press('일정 취소')
  server.world.now = new Date('2027-03-08T09:00:00Z')
  await press('일정 취소')
  await says('이미 끝났거나 취소된 일정입니다.')
})

it.each([
  ['of the room for a new booking', '예약 등록', '15:00', '14:00', 60],
  ['of a stored booking', /^합주 \d/, '20:00', '19:00', 90],
])('keeps the length %s after a start time with less room', async (_whose, opener, short, start, length) => {
  rows().length = 0
  book('2027-03-08', 940, '졸업 공연')
  Object.assign(book('2027-03-08', 1140, '합주'), { end: 1230, occupied_end: 1240 })
  await open()
  await press(opener)
  if (typeof opener !== 'string') await press('수정')
  for (const time of [short, start]) await choose(await vi.waitFor(() => field('시작 시간', dialog())), time)
  const minutes = (name: string) =>
    Number(field(name, dialog()).value.replace(/(\d+):(\d+)/, (_, h, m) => String(h * 60 + +m)))
  expect(minutes('종료 시간') - minutes('시작 시간')).toBe(length)
})

it('keeps a booking’s time after the room’s interval has changed', async () => {
  book('2027-03-08', 870, '합주')
  rooms().change(1, { step: 120 })
  await open()
  await press(/^합주 \d/)
  await press('수정')
  await fill('운영진 메모', '드럼 조율')
  await press('저장')
  await says('1건의 일정을 저장했습니다.')
  expect(rows().at(-1)).toMatchObject({ note: '드럼 조율', start: 870, end: 930 })
})

it('shows conflicts of a single booking after the user no longer wants a series', async () => {
  await open()
  book('2027-03-15', 840, '졸업 공연')
  await press('예약 가능 연습실 A 14:00')
  await fill('예약자·사용명', '합주')
  await tick('매주 반복')
  await press('등록')
  await says('2027-03-15 · 14:00–15:00 졸업 공연 일정과 겹칩니다.')
  await tick('매주 반복')
  book('2027-03-08', 840, '먼저 온 사람')
  await press('등록')
  await says('2027-03-08 · 14:00–15:00 먼저 온 사람 일정과 겹칩니다.')
  expect(dialog().textContent).not.toContain('체크하면 이 날짜를 제외하고 등록합니다.')
})

it('doesn’t replace a booking that the user has begun to type meanwhile', async () => {
  book('2027-03-08', 840, '합주')
  await open()
  const late = server.hold('GET /space-booking/bookings/{id}/')
  await press('합주 14:00–15:00 연습실 A')
  await late.asked
  await press('예약 등록')
  await fill('예약자·사용명', '졸업 공연')
  late.release()
  await settled()
  expect(field('예약자·사용명').value).toBe('졸업 공연')
})

it('doesn’t save the reason of a block as a member’s name', async () => {
  await open()
  await press('예약 가능 연습실 A 14:00')
  const chooseMember = async () => {
    await choose(await vi.waitFor(() => field('예약자', dialog())), '회원 선택')
    const search = field('예약자 검색')
    search.dispatchEvent(new FocusEvent('focus'))
    search.click()
    const options = () => document.querySelectorAll<HTMLElement>('[role=option]')
    await vi.waitFor(() => expect(options().length).toBeGreaterThan(1))
    options()[1]!.click()
    await settled()
  }
  await chooseMember()
  await tick('사용 불가')
  await fill('사용 불가 사유', '시설 점검')
  await tick(/^예약$/)
  await press('등록')
  await says('1건의 일정을 저장했습니다.')
  expect(named('시설 점검')).toMatchObject([{ kind: 'booking', person_kind: 'custom', person_id: '' }])

  await press('예약 가능 연습실 A 16:00')
  await chooseMember()
  await press('등록')
  await vi.waitFor(() => expect(rows().at(-1)).toMatchObject({ start: 960, person_kind: 'member' }))
  const { person_id, name } = rows().at(-1)!
  expect(server.world.rows(members, 'A1').get(person_id).name).toBe(name)
})

it('gives a slot to only one of two users, and shows the other what is still available', async () => {
  await open()
  await press('예약 가능 연습실 A 14:00')
  await fill('예약자·사용명', '합주')
  book('2027-03-08', 840, '먼저 온 사람')
  await press('등록')
  await says('2027-03-08 · 14:00–15:00 먼저 온 사람 일정과 겹칩니다.')
  // The refusal is in the footer, in sight however long the form is.
  expect(dialog().querySelector('[data-slot=footer]')!.textContent).toContain('먼저 온 사람')
  await says('14:00 (예약 불가)')
  await choose(await vi.waitFor(() => field('시작 시간', dialog())), '15:30')
  await press('등록')
  await says('1건의 일정을 저장했습니다.')
  expect(named('합주')).toMatchObject([{ start: 930, end: 990 }])
})

it('books once when the request without a response is repeated', async () => {
  await open()
  await press('예약 가능 연습실 B 11:00')
  await fill('예약자·사용명', '합주')
  server.world.faults.push({ route: 'POST /space-booking/bookings/', lost: true })
  await press('등록')
  await says('처리 결과를 확인하지 못했습니다. 내용을 바꾸기 전에 같은 요청으로 다시 시도해 주세요.')
  await settled()
  // The form's own booking isn't shown as a conflict.
  expect(document.body.textContent).not.toContain('예약 불가')
  expect(document.querySelector('[role=dialog] [aria-invalid=true]')).toBeNull()
  await press('취소')
  await says('결과를 확인하지 않고 닫을까요?')
  await press('계속 확인')
  await press('같은 요청 다시 시도')
  await says('1건의 일정을 저장했습니다.')
  expect(named('합주')).toHaveLength(1)
})

it('moves one date of a series, and cancels the rest from another date on', async () => {
  await open()
  await press('다음 날짜')
  await press(/^성인 밴드 \d/)
  await press('수정')
  await choose(await vi.waitFor(() => field('시작 시간', dialog())), '17:00')
  await press('저장')
  await says('1건의 일정을 저장했습니다.')
  const dates = () => named('성인 밴드').filter(({ date }) => date > '2027-03-08')
  expect(dates().map(({ start }) => start)).toEqual([
    1020,
    ...dates()
      .slice(1)
      .map(() => 1140),
  ])

  await press(/^성인 밴드 \d/)
  await press(/^반복 일정/)
  await press(/^2027-03-23/)
  await vi.waitFor(() => expect(dialog().querySelectorAll('dd')[1]!.textContent).toBe('2027-03-23'))
  await choose(await vi.waitFor(() => field('변경·취소 범위', dialog())), '이번부터 이후 일정')
  await press('일정 취소')
  await says('이번부터 이후의 남은 반복 일정을 모두 취소합니다.')
  await press('일정 취소')
  await says('건의 일정을 취소했습니다.')
  expect(
    dates()
      .filter(({ cancelled }) => !cancelled)
      .map(({ date }) => date),
  ).toEqual(['2027-03-09', '2027-03-16'])
})

it('keeps the clicked time although a colleague has taken it, and repeats on the weekday of the booked date', async () => {
  await open()
  book('2027-03-08', 840, '먼저 온 사람')
  await press('예약 가능 연습실 A 14:00')
  await says('14:00 (예약 불가)')
  await fill('예약자·사용명', '합주')
  await tick('매주 반복')
  await press('등록')
  await says('예약 가능한 시작·종료 시간을 선택해 주세요.')
  await fill('날짜', '2027-03-10')
  await settled()
  await press('등록')
  await says('4건의 일정을 저장했습니다.')
  expect(named('합주').map(({ date, start }) => [date, start])).toEqual(
    ['2027-03-10', '2027-03-17', '2027-03-24', '2027-03-31'].map((date) => [date, 840]),
  )
})

it('lists later dates that were moved individually before the whole series is changed', async () => {
  await open()
  const [, moved] = named('성인 밴드').filter(({ date }) => date > '2027-03-09')
  server.world.rows(bookings, 'A1').change(moved!.id, { start: 1020, end: 1080, occupied_end: 1090 })
  await press('다음 날짜')
  await press(/^성인 밴드 \d/)
  await press('수정')
  await choose(await vi.waitFor(() => field('변경 범위', dialog())), '이번부터 이후 일정')
  await fill('운영진 메모', '드럼 조율')
  await press('저장')
  await says(`${moved!.date} · 17:00–18:00`)
  await press('저장')
  await says('건의 일정을 저장했습니다.')
  expect(moved).toMatchObject({ start: 1020, note: '드럼 조율' })
})

it('prevents overwriting a booking that a colleague has changed', async () => {
  await open()
  await press('다음 날짜')
  await press(/^성인 밴드 \d/)
  await press('수정')
  const [entry] = named('성인 밴드').filter(({ date }) => date === '2027-03-09')
  server.world.rows(bookings, 'A1').change(entry!.id, { note: '드럼 조율' })
  await fill('예약자·사용명', '밴드')
  await press('저장')
  await says('다른 곳에서 일정이 변경되었습니다.')
  expect(button('저장').disabled).toBe(true)
  await press('최신 예약으로 다시 작성')
  await press('나가기')
  await says('드럼 조율')
  expect(entry!.name).toBe('성인 밴드')
})

it('treats 00:00 as the end of the day in a block', async () => {
  await open()
  await press('예약 등록')
  await tick('사용 불가')
  await fill('시작 시간', '21:30')
  await fill('종료 시간', '21:00')
  await fill('사용 불가 사유', '소독')
  await press('등록')
  await says('종료 시간은 시작 시간보다 늦어야 합니다.')
  await fill('종료 시간', '00:00')
  await press('등록')
  await says('1건의 일정을 저장했습니다.')
  expect(named('소독')).toMatchObject([{ start: 1290, end: 1440, kind: 'block' }])
})

it('guides the user to create the first room', async () => {
  await server.signIn()
  rooms().rows.length = 0
  rows().length = 0
  await open()
  await says('공간명과 운영시간을 등록하면 예약을 시작할 수 있습니다.')
  await press('공간 등록')
  await press('등록')
  await says('공간명을 입력해 주세요.')
  await fill('공간명', '합주실')
  await press('등록')
  await says('공간을 저장했습니다.')
  await vi.waitFor(() => button('예약 가능 합주실 10:00'))
  expect(rooms().rows).toMatchObject([{ name: '합주실', step: 30, duration: 60, buffer: 0, active: true }])
})

it('merges the changes of two administrators to one room', async () => {
  await open()
  await press('공간 관리')
  await press('연습실 B')
  rooms().change(2, { description: '방음 공사를 마쳤습니다.' })
  await fill('공간명', '녹음실')
  await press('저장')
  await press('최신 설정 불러오기')
  await says('최신 정보를 반영했습니다.')
  await press('저장')
  await says('공간을 저장했습니다.')
  expect(rooms().get(2)).toMatchObject({ name: '녹음실', description: '방음 공사를 마쳤습니다.' })
})

it('keeps a room in use while it has bookings', async () => {
  await open()
  await press('공간 관리')
  await press('연습실 A')
  await tick('이 공간 사용')
  await press('저장')
  await says('성인 밴드 일정이 남아 있습니다.')
  expect(rooms().get(1).active).toBe(true)
})

it('keeps the scroll position for the next day, even if the scroll event arrives late', async () => {
  await open()
  const timetable = () => document.querySelector('[aria-label^="공간 예약 시간표"]')!
  const former = timetable()
  former.scrollLeft = 120
  former.dispatchEvent(new Event('scroll'))
  await press('다음 날짜')
  await settled()
  expect(timetable()).not.toBe(former)
  former.scrollLeft = 0
  former.dispatchEvent(new Event('scroll'))
  await press('다음 날짜')
  await settled()
  expect(timetable().scrollLeft).toBe(120)
})

it('hides actions from users who may only read', async () => {
  await server.signIn()
  const access = server.world.rows(staffAccess, 'A1').get(2).resources
  access.find(({ key }) => key === 'space-booking')!.permissions = { view: true }
  await open('staff')
  await says('조회 권한으로 이용 중입니다.')
  expect(button('예약 가능 연습실 A 14:00').disabled).toBe(true)
  expect([...buttons('예약 등록'), ...buttons('공간 관리')]).toHaveLength(0)
  await press(/^정기 수업 \d/)
  await says('일정 상세')
  expect([...buttons('수정'), ...buttons('일정 취소')]).toHaveLength(0)
})

it('moves to the new day on every tab of a page left open overnight', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'], now: server.world.now })
  await open()
  await press('예약 내역')
  await says('2027-03-08–2027-04-07 · 취소 제외')
  server.world.now = new Date('2027-03-08T15:00:30Z')
  vi.setSystemTime(server.world.now)
  vi.advanceTimersByTime(60_000)
  await says('2027-03-09–2027-04-08 · 취소 제외')
})
