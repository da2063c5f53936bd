import { beforeEach, expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { attendance } from '../../../../local-server/tables/attendance'
import { lessons } from '../../../../local-server/tables/lessons'
import { attends, members } from '../../../../local-server/tables/members'
import { settled, useLocalServer } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import { button, fill, notices, press, says } from '../../../../tests/page'
import type { AttendanceRoster } from '@/api/attendance'
import { request } from '@/api/request'
import { normalizeLeaveTime } from '@/components/attendance/rosterRows'
import BaseDatePicker from '@/components/common/BaseDatePicker.vue'
import { timestampOf, todayInSeoul, WEEKDAYS, weekdayOf } from '@/utils/dates'
import AttendanceLeave from './AttendanceLeave.vue'

const server = useLocalServer()
const ROUTE = 'POST /lesson/{id}/attendance/leave/'
const boxes = () => [...document.querySelectorAll<HTMLInputElement>('input[aria-label$="하원 선택"]')]
const box = (name: string) => boxes().find((one) => one.getAttribute('aria-label') === `${name} 하원 선택`)!

const entryOf = (index: number) => server.world.rows(attendance, 'A1').rows[index]!
const open = async () => {
  const { wrapper } = await mountApp(AttendanceLeave, {}, '/center/A1/lesson/1/leave')
  await says('총 3명')
  return wrapper
}

/** Three children are there and one is missing; nobody has left yet. */
beforeEach(async () => {
  await server.signIn()
  const date = todayInSeoul()
  const children = server.world.rows(members, 'A1').rows.filter(attends(1)).slice(0, 4)
  const entries = server.world.rows(attendance, 'A1')
  entries.rows.splice(0)
  for (const [index, child] of children.entries()) {
    child.name = ['가온', '나윤', '다은', '라온'][index]!
    const status = (['출석', '지각', '조퇴', '결석'] as const)[index]!
    entries.add({ date, status, member_id: child.id, lesson_id: 1, leave_time: null })
  }
})

/** Sets the clock to `time`. Of the three children who are there, two have their lesson at 17:00 and the last one at 18:00. */
function splitInGroups(time: string) {
  const today = todayInSeoul()
  vi.useFakeTimers({ toFake: ['Date'], now: timestampOf(`${today}T${time}`) })
  Object.assign(server.world.rows(lessons, 'A1').get(1), {
    lesson_days: [...WEEKDAYS],
    lesson_times: ['17:00', '18:00'],
  })
  const children = server.world.rows(members, 'A1').rows.filter(attends(1)).slice(0, 3)
  for (const [at, child] of children.entries()) {
    child.status = '이용중'
    child.lesson_schedules = child.lesson_schedules.map((one) => ({
      ...one,
      attendance_days: [weekdayOf(today)],
      time_slot_map: { [weekdayOf(today)]: at < 2 ? '17:00' : '18:00' },
    }))
  }
}

it('records departures in two rounds, and informs only the guardians of children who have just left', async () => {
  const first = await open()
  box('가온').click()
  await settled()
  button('저장').click()
  button('저장').click()
  await says('1명에게 하원 알림을 전송합니다.')
  await press('전송 안함')
  first.unmount()
  await open()
  expect([box('가온').checked, box('가온').disabled]).toEqual([true, true])
  await press('전체 하원/해제')
  await press('저장')
  await says('2명에게 하원 알림을 전송합니다.')
})

it.each([
  ['17:57', '나머지만 저장', 2],
  ['17:57', '모두 하원으로 저장', 3],
  ['18:30', undefined, 3],
])(
  'asks at %s about the group of 18:00 that is sent home with all others: %s',
  async (time, answer, count) => {
    splitInGroups(time)
    await open()
    await press('전체 하원/해제')
    await press('저장')
    if (answer) {
      await says('18:00 1명은 아직 수업 시간입니다.')
      await press(answer)
    }
    await says(`${count}명에게 하원 알림을 전송합니다.`)
  },
)

it.each([
  [
    'all others have left already',
    () => {
      for (const index of [0, 1]) entryOf(index).leave_time = `${todayInSeoul()}T17:50:00`
    },
    1,
  ],
  [
    'the lesson has moved, and members still have their former hours',
    async () => {
      const params = { attendance_date: todayInSeoul() }
      const body = await request.get<AttendanceRoster>('A1', '/lesson/1/attendance/', { params })
      const route = 'GET /lesson/{id}/attendance/'
      server.world.faults.push({ route, status: 200, body, times: Infinity })
      server.world.rows(lessons, 'A1').get(1).lesson_times = ['16:00']
    },
    3,
  ],
])('sends home the group of 18:00 without asking if %s', async (_when, arrange, count) => {
  splitInGroups('17:57')
  await arrange()
  await open()
  await press('전체 하원/해제')
  await press('저장')
  await says(`${count}명에게 하원 알림을 전송합니다.`)
})

it('asks about the next group also if a child is taken out right after "전체 하원"', async () => {
  splitInGroups('17:57')
  await open()
  button('전체 하원/해제').click()
  await nextTick()
  box('가온').click()
  await press('저장')
  await says('18:00 1명은 아직 수업 시간입니다.')
})

it('asks again about messages of departures if the question was closed', async () => {
  const first = await open()
  box('가온').click()
  await press('저장')
  await says('1명에게 하원 알림을 전송합니다.')
  first.unmount()
  await open()
  await press('저장')
  await says('1명에게 하원 알림을 전송합니다.')
  await press('전송 안함')
  await open()
  await press('저장')
  await says('하원 처리할 회원을 선택해 주세요.')
})

it('names no hour for a child who was absent after all', async () => {
  entryOf(3).leave_time = `${todayInSeoul()}T18:00:00`
  await open()
  await press('결석자')
  await says('라온')
  expect(document.body.textContent).not.toContain('18:00')
})

it('still offers messages about departures that were saved without a response', async () => {
  await open()
  box('가온').click()
  server.world.faults.push({ route: ROUTE, lost: true })
  await settled()
  await press('저장')
  await says('하원 저장 결과를 확인하지 못했습니다. 출결 기록을 확인한 뒤 다시 시도해 주세요.')
  expect(box('가온').checked).toBe(true)
  await press('저장')
  await says('1명에게 하원 알림을 전송합니다.')
})

it.each([
  ['when somebody comes back to it', () => window.dispatchEvent(new Event('focus'))],
  ['before all are sent home', () => press('전체 하원/해제')],
])('includes children who came and left meanwhile %s', async (_when, act) => {
  await open()
  entryOf(0).leave_time = `${todayInSeoul()}T18:00:00`
  entryOf(3).status = '지각'
  await act()
  await says('총 4명')
  expect([box('가온').disabled, box('라온').disabled]).toEqual([true, false])
  if (!box('라온').checked) await press('전체 하원/해제')
  await press('저장')
  await says('3명에게 하원 알림을 전송합니다.')
})

it('ignores taps for a moment when somebody who has come meanwhile moves the others, but not after a search', async () => {
  await open()
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  const ignores = () => !!boxes()[0]!.closest('.pointer-events-none')
  const search = document.querySelector<HTMLInputElement>('input[placeholder="검색"]')!
  await fill(search, '지각')
  expect([boxes().length, ignores()]).toEqual([1, false])
  entryOf(3).status = '지각'
  window.dispatchEvent(new Event('focus'))
  await settled()
  expect([boxes().length, ignores()]).toEqual([2, true])
})

it('shows that it is saving while it still checks who else has come', async () => {
  await open()
  const look = server.hold('GET /lesson/{id}/attendance/')
  await press('전체 하원/해제')
  await press('저장')
  await look.asked
  expect(button(/^저장/).disabled).toBe(true)
  look.release()
  await says('3명에게 하원 알림을 전송합니다.')
  expect(notices()).toEqual(['하원 저장 완료 (3명)'])
})

it('keeps the selection when somebody comes back', async () => {
  await open()
  box('가온').click()
  await settled()
  window.dispatchEvent(new Event('focus'))
  await settled()
  expect(box('가온').checked).toBe(true)
})

it.each([false, true])('follows a new day, unless somebody is chosen: %s', async (isChosen) => {
  const wrapper = await open()
  const before = todayInSeoul()
  if (isChosen) box('가온').click()
  await settled()
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3 * 86_400_000 })
  window.dispatchEvent(new Event('focus'))
  await settled()
  const shown = wrapper.findComponent(BaseDatePicker).props('modelValue')
  expect(shown).toBe(isChosen ? before : todayInSeoul())
  if (!isChosen) return
  await says('명단을 보고 있습니다.')
  await press('저장')
  await says('기록으로 저장할까요?')
  await press('취소')
  await settled()
  expect(entryOf(0).leave_time).toBeNull()
  await press('저장')
  await press(/요일로 저장$/)
  // The server records the time of saving, although the selected day is over.
  await says('하원 시각이 저장한 때로 기록되었습니다.')
})

it('clears the selection when the search changes', async () => {
  await open()
  await press('전체 하원/해제')
  await fill(document.querySelector<HTMLInputElement>('input[placeholder="검색"]')!, '지각')
  await vi.waitFor(() => expect(boxes().map(({ checked }) => checked)).toEqual([false]))
  await press('저장')
  await says('하원 처리할 회원을 선택해 주세요.')
})

it('shows those who are still there last, whichever way departures are sorted', async () => {
  entryOf(1).leave_time = `${todayInSeoul()}T18:00:00`
  entryOf(2).leave_time = `${todayInSeoul()}T08:30:00Z`
  await open()
  const order = () => boxes().map((one) => one.getAttribute('aria-label')!.slice(0, 2))
  await press('하원 시각 정렬')
  expect(order()).toEqual(['다은', '나윤', '가온'])
  await press('하원 시각 정렬')
  expect(order()).toEqual(['나윤', '다은', '가온'])
  expect(document.body.textContent).toContain('17:30')
})

it.each([
  ['0000-00-00T00:00:00Z', null],
  ['None', null],
  ['—', null],
  ['00:00:00', null],
  [' 2026-03-04T18:00:00 ', '2026-03-04T18:00:00'],
])('reads the departure %s', (value, time) => expect(normalizeLeaveTime(value)).toBe(time))
