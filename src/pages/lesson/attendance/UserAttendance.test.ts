import { beforeEach, expect, it, vi } from 'vitest'
import { isAttendanceLocked, startAttendanceLock } from '@/core/center/attendanceLock'
import { storeUserAttendancePin } from '@/components/attendance/kiosk/attendancePin'
import { useUserStore } from '@/core/session/userStore'
import { attendance } from '../../../../local-server/tables/attendance'
import { lessons } from '../../../../local-server/tables/lessons'
import { members } from '../../../../local-server/tables/members'
import { settled, useLocalServer } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import { button, fill, press, says } from '../../../../tests/page'
import { nextTick } from 'vue'
import { todayInSeoul } from '@/utils/dates'
import UserAttendance from './UserAttendance.vue'

const server = useLocalServer()
const LESSON = 2
/** Children of the lesson; today none of them has come yet. */
let children: { name: string; number: string }[]
const heard: string[] = []

beforeEach(async () => {
  heard.length = 0
  vi.stubGlobal('AudioContext', silentContext())
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (address) => new Response(String(address)))
  await server.signIn()
  const visits = server.world.rows(attendance, 'A1').rows
  visits.splice(0, Infinity, ...visits.filter(({ date }) => date !== server.world.today))
  children = server.world
    .rows(members, 'A1')
    .rows.filter(({ lesson_schedules }) => lesson_schedules.some(({ lesson_id }) => lesson_id === LESSON))
    .map(({ name, member_id }) => ({ name: name!, number: String(member_id) }))
})

/** Returns a fake `AudioContext` that plays nothing, but records the names of the sounds. */
function silentContext() {
  return class {
    state = 'running'
    destination = {}
    decodeAudioData = async (bytes: ArrayBuffer) => new TextDecoder().decode(bytes)
    createBufferSource() {
      const source = { buffer: '', connect() {}, disconnect() {}, stop() {}, addEventListener() {} }
      return {
        ...source,
        start: function (this: typeof source) {
          heard.push(this.buffer.split('/').at(-1)!)
        },
      }
    }
    close = async () => {}
  }
}

async function open(query = 'mode=att', lesson = LESSON) {
  const { router, wrapper } = await mountApp(
    UserAttendance,
    {},
    `/center/A1/lesson/${lesson}/attendance/user?fullscreen=0&${query}`,
  )
  await settled()
  return { router, wrapper }
}
let clock = 1_000
function key(name: string, pause: number) {
  const event = new KeyboardEvent('keydown', { key: name, bubbles: true, cancelable: true })
  Object.defineProperty(event, 'timeStamp', { value: (clock += pause) })
  document.body.dispatchEvent(event)
}
const type = (keys: Iterable<string>) => [...keys].forEach((one) => key(one, 300))
const scan = (text: string) => [...text, 'Enter'].forEach((one, index) => key(one, index ? 8 : 300))
const enter = async () => {
  key('Enter', 300)
  await settled()
}
const digits = () =>
  [1, 2, 3, 4, 5]
    .map((box) => button(`${box}번째 자리`).textContent.trim())
    .join('')
    .replaceAll('•', '')
const message = () => document.querySelector('[role=status]')!.textContent.trim()

it('says that its lesson has ended if it stayed open from one term to the next', async () => {
  await open()
  server.world.rows(lessons, 'A1').get(LESSON).end_day = todayInSeoul()
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 86_400_000 })
  window.dispatchEvent(new Event('focus'))
  await says('에 끝난 수업입니다.')
})

it('shows and plays the result of each number to everybody in the queue', async () => {
  await open()
  const [typing, withCard] = children as [(typeof children)[0], (typeof children)[0]]
  type(typing.number)
  await enter()
  // Somebody in a hurry presses twice.
  await enter()
  await press('출석하기')
  expect([message(), digits(), heard]).toEqual([`${typing.name}님 출석 처리되었습니다.`, '', ['success.wav']])

  type('99')
  scan(withCard.number)
  await settled()
  expect([message(), digits()]).toEqual([`${withCard.name}님 출석 처리되었습니다.`, ''])

  type('9999')
  await enter()
  expect([message(), digits(), heard.at(-1)]).toEqual(['등록되지 않은 번호입니다.', '9999', 'error.wav'])

  // The next child begins a new number instead of adding to the refused one.
  type('10')
  await settled()
  expect(digits()).toBe('10')

  scan('ab12')
  await settled()
  expect([message(), digits()]).toEqual(['출석카드의 회원번호를 확인해 주세요.', ''])

  type('100')
  await enter()
  expect([message(), digits()]).toEqual(['회원 번호를 4자리 이상 입력해 주세요.', '100'])
})

it.each([
  ['24013', 2, '5', '24015'],
  ['24013', 4, '24027', '24027'],
  [[...'24013', 'ArrowLeft'], 4, '5', '24053'],
  ['240', 9, '13', '24013'],
  ['240', 11, '24013', '24013'],
])('takes %s and, %i seconds later, %s for the number %s', async (before, seconds, after, number) => {
  vi.useFakeTimers({ toFake: ['Date'] })
  await open()
  type(before)
  vi.setSystemTime(Date.now() + seconds * 1000)
  type(after)
  await settled()
  expect(digits()).toBe(number)
})

it('ignores a card that is read while the kiosk is busy, however late its last characters arrive', async () => {
  await open()
  const [first, second] = children as [(typeof children)[0], (typeof children)[0]]
  const answer = server.hold('POST /lesson/{id}/attendance/quick/')
  scan(first.number)
  await answer.asked
  expect([button('출석하기').disabled, button('7').disabled]).toEqual([true, true])
  key(second.number[0]!, 300)
  answer.release()
  await settled()
  for (const one of [...second.number.slice(1), 'Enter']) key(one, 8)
  await settled()
  expect([message(), digits()]).toEqual([`${first.name}님 출석 처리되었습니다.`, ''])
})

it.each([
  ['a refusal', { status: 400, body: { message: '오늘은 수업이 없습니다.' } }, '오늘은 수업이 없습니다.', ''],
  [
    'a broken server',
    { status: 500 },
    '처리 결과를 확인하지 못했습니다.',
    '처리 결과를 확인하지 못했습니다.',
  ],
  ['a lost answer', { lost: true }, '처리 결과를 확인하지 못했습니다.', '처리 결과를 확인하지 못했습니다.'],
])(
  'reports %s, and keeps only an unknown result on screen until the next number',
  async (_case, fault, text, later) => {
    await open()
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    server.world.faults = [{ route: 'POST /lesson/{id}/attendance/quick/', ...fault }]
    type('1005')
    await enter()
    expect(message()).toContain(text)
    vi.advanceTimersByTime(3_000)
    await settled()
    vi.advanceTimersByTime(1_000)
    expect(message()).toContain(later)
    if (!later) expect(message()).toBe('')
  },
)

it('records departures if it is set to, and says from when on, also after it was opened again', async () => {
  server.world.rows(lessons, 'A1').get(LESSON).quick_leave_min_minutes = 30
  const { wrapper } = await open('mode=both')
  await says('하원은 출석 후 30분부터 가능')
  const { name, number } = children[0]!
  scan(number)
  await settled()
  await press('하원으로 설정')
  wrapper.unmount()
  await open('mode=both')
  scan(number)
  await settled()
  expect(message()).toMatch(new RegExp(`^${name}님은 아직 하원할 수 없습니다.가능 시간 \\d\\d:\\d\\d$`))
  expect(heard.at(-1)).toBe('error.wav')
})

it('rejects children who have come or left already, who never came, or who belong to another lesson', async () => {
  await open('mode=both')
  const [child, other] = children as [(typeof children)[0], (typeof children)[0]]
  const stranger = server.world
    .rows(members, 'A1')
    .rows.find(({ lesson_schedules }) => lesson_schedules.every(({ lesson_id }) => lesson_id !== LESSON))!
  const scanned = async (number: unknown) => {
    scan(String(number))
    await settled()
    return message()
  }
  await scanned(child.number)
  expect(await scanned(child.number)).toBe(`${child.name}님은 이미 출석했습니다.`)
  expect(await scanned(stranger.member_id)).toBe(`${stranger.name}님은 이 수업에 등록되어 있지 않습니다.`)
  await press('하원으로 설정')
  await scanned(child.number)
  expect(await scanned(child.number)).toBe(`${child.name}님은 이미 하원했습니다.`)
  expect(await scanned(other.number)).toBe(`${other.name}님의 출석 기록이 없습니다.`)
})

it('ends with the session, instead of rejecting every child', async () => {
  const { router } = await open()
  useUserStore().endLocalSession()
  await vi.waitFor(() => expect(router.currentRoute.value.path).toBe('/login'))
})

it('can be left at once without a PIN, and unlocks the centre', async () => {
  startAttendanceLock('A1', { lessonId: LESSON, url: '/' })
  const { router } = await open()
  const left = vi.spyOn(router, 'replace')
  const close = button('닫기')
  close.click()
  close.click()
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('Dashboard'))
  expect([isAttendanceLocked('A1'), left.mock.calls.length]).toEqual([false, 1])
})

it('continues for the queue when somebody has only asked to leave it', async () => {
  await storeUserAttendancePin('A1', LESSON, '4829')
  await open()
  const [child] = children as [(typeof children)[0]]
  const isAsked = () => !!document.querySelector('[role=dialog]')
  await press('닫기')
  await says('종료 잠금')
  await fill('관리자 PIN', child.number)
  scan(child.number)
  await press('확인')
  await vi.waitFor(() => expect([isAsked(), heard]).toEqual([false, ['error.wav']]))
  scan(child.number)
  await settled()
  expect(message()).toBe(`${child.name}님 출석 처리되었습니다.`)

  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  await press('닫기')
  await says('종료 잠금')
  vi.advanceTimersByTime(15_000)
  await fill('관리자 PIN', '48')
  vi.advanceTimersByTime(15_000)
  await nextTick()
  expect(isAsked()).toBe(true)
  vi.advanceTimersByTime(5_000)
  await vi.waitFor(() => expect(isAsked()).toBe(false))
})

it.each([
  ['its own lesson', LESSON],
  ['another lesson, whose kiosk keeps the lock', 3],
])('can be left only with the PIN of %s', async (_case, locked) => {
  await storeUserAttendancePin('A1', locked, '4829')
  startAttendanceLock('A1', { lessonId: locked, url: '/' })
  const { router } = await open()
  await press('닫기')
  await says('관리자 PIN을 입력해야 화면을 닫을 수 있습니다.')
  await fill('관리자 PIN', '1234')
  type('77')
  await press('확인')
  await says('PIN이 일치하지 않습니다.')
  expect([isAttendanceLocked('A1'), digits(), heard]).toEqual([true, '', ['error.wav']])
  await fill('관리자 PIN', ' 4829 ')
  await press('확인')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('Dashboard'))
  expect(isAttendanceLocked('A1')).toBe(false)
})
