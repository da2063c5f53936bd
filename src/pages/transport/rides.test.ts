import { beforeEach, expect, it, vi } from 'vitest'
import { members } from '../../../local-server/tables/members'
import { plans, rides, runs } from '../../../local-server/tables/transport'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, fill, press, says } from '../../../tests/page'
import { saveMemberBoardingPlans } from '@/api/transport'
import { apiClient } from '@/core/apiClient'
import { useNotifications } from '@/core/overlay/notifications'
import { todayInSeoul, weekdayOf } from '@/utils/dates'
import DriverBoarding from './DriverBoarding.vue'
import TransportToday from './TransportToday.vue'

const server = useLocalServer()
const BOARD = 'POST /transport/boarding/{id}/'

/** Sets the time on a Thursday, when many children ride, in the server's time zone. */
const setClock = (time: string) => vi.setSystemTime(`2026-03-05T${time}+09:00`)
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] })
  setClock('14:10:00')
})

async function open(screen: typeof TransportToday | typeof DriverBoarding, account = 'owner') {
  await server.signIn(account)
  await mountApp(screen, { centerCode: 'A1' }, '/center/A1/transport/today')
  await settled()
}
const today = () => server.world.rows(rides, 'A1').rows.filter(({ date }) => date === todayInSeoul())
const boarded = () => today().filter(({ boarding_time }) => boarding_time).length
const riders = () =>
  server.world
    .rows(plans, 'A1')
    .rows.filter((plan) => plan.vehicle === 1 && plan.day === weekdayOf(todayInSeoul()))
const pressed = () => document.querySelector('[aria-label="회차"] [aria-pressed=true]')!.textContent!.trim()
const rowOf = (name: string) =>
  [...document.querySelectorAll('li, tr')].find((row) => row.textContent!.includes(name))!

it('opens the run that is due, and records a click once although its response is lost', async () => {
  await open(TransportToday)
  expect(pressed()).toMatch('탑승 14:20')
  const before = boarded()
  server.world.faults.push({ route: BOARD, lost: true })
  const board = button('탑승', rowOf('장은우'))
  board.click()
  board.click()
  await says('승하차를 처리하지 못했습니다. 현재 승하차 상태를 확인해 주세요.')
  await settled()
  expect(boarded()).toBe(before + 1)
  // Only people who are still missing are listed.
  expect(rowOf('장은우')).toBeUndefined()
})

it('ignores taps for a moment when the next rider moves up to the place of a recorded one', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout'] })
  setClock('14:10:00')
  await open(TransportToday)
  const next = () => rowOf('정도윤').closest('.pointer-events-none')
  vi.advanceTimersByTime(1000)
  button('탑승', rowOf('장은우')).click()
  await settled()
  expect(rowOf('장은우')).toBeUndefined()
  expect(next()).not.toBeNull()
  vi.advanceTimersByTime(300)
  await settled()
  expect(next()).toBeNull()
})

it.each([
  ['staff', TransportToday, 'owner'],
  ['drivers', DriverBoarding, 'driver'],
])('names the rider of a button to %s with a screen reader', async (_who, screen, who) => {
  await open(screen, who)
  expect(button('탑승', rowOf('장은우')).getAttribute('aria-description')).toBe('장은우')
})

it.each([
  ['staff', TransportToday, 'owner'],
  ['drivers', DriverBoarding, 'driver'],
])('lists for %s the people who get off under the run home', async (_who, screen, who) => {
  await open(screen, who)
  await press('하차')
  await press(/^하차 18:10/)
  expect([!!rowOf('알렉산드라'), !!rowOf('장은우')]).toEqual([true, false])
})

it.each([
  [
    '탑승',
    '14:10:00',
    ['하차만 이용', '지금 탑승 시간이 아님'],
    { due: true, later: false, comes: true, leaves: false },
  ],
  [
    '하차',
    '16:05:00',
    ['탑승만 이용', '오늘 탑승 기록 없음'],
    { due: false, later: false, comes: false, leaves: true },
  ],
])('records %s for the riders whom the button for all includes', async (way, time, doubts, recorded) => {
  setClock(time)
  const [due, later, comes, leaves] = riders().filter(
    ({ id }) => !today().some((ride) => ride.plan_id === id),
  )
  const [boarding, off] = [
    { session_id: 1, boarding_time: null, off_vehicle: null },
    { off_session_id: 3, get_off_place: '집 앞' },
  ]
  Object.assign(due!, { ...boarding, ...off })
  Object.assign(later!, { ...boarding, ...off, session_id: 2, boarding_time: '16:00:00', off_session_id: 4 })
  Object.assign(comes!, { ...boarding, off_session_id: null, get_off_place: '' })
  Object.assign(leaves!, { session_id: null, boarding_time: null, get_on_place: '', ...off })
  await open(DriverBoarding, 'driver')
  await press(way, document.querySelector('[role=tablist]')!)
  await press(/^전체/)
  await press('일괄 처리')
  for (const doubt of doubts) await says(doubt)
  await press(/^나머지 \d+명만 처리/)
  await says('일괄 처리 완료')
  const isRecorded = (plan?: { id: number }) =>
    today().some((ride) => ride.plan_id === plan!.id && (way === '탑승' ? ride.boarding_time : ride.off_time))
  expect({
    due: isRecorded(due),
    later: isRecorded(later),
    comes: isRecorded(comes),
    leaves: isRecorded(leaves),
  }).toEqual(recorded)
})

it('asks a plain question about the way home with a vehicle without runs if most plans name no stop for it', async () => {
  server.world.rows(runs, 'A1').rows.length = 0
  const [ride] = today()
  for (const [at, plan] of riders().entries()) {
    const { id: plan_id, member_id } = plan
    Object.assign(plan, { session_id: null, off_session_id: null, off_vehicle: null })
    if (at % 3) plan.get_off_place = ''
    if (!today().some((one) => one.plan_id === plan_id))
      server.world.rows(rides, 'A1').add({ ...ride!, plan_id, member_id, off_time: null })
  }
  await open(DriverBoarding, 'driver')
  await press('하차', document.querySelector('[role=tablist]')!)
  await press('일괄 처리')
  await press('확인')
  await says('일괄 처리 완료')
  expect(today().filter(({ off_time }) => off_time)).toHaveLength(riders().length)
})

it('also lists for drivers people who get off and whom the server lists only for the way home', async () => {
  await server.signIn('driver')
  const [there, home] = riders().map((plan) => ({ ...plan, member_name: `${plan.id}번` }))
  const body = { vehicles: [{ id: 1 }], today_boarding_plans: [there], today_off_plans: [there, home] }
  server.world.faults.push({ route: 'GET /transport/dashboard/', status: 200, body, times: 9 })
  await mountApp(DriverBoarding, {}, '/center/A1/transport/boarding')
  await press(/^전체/)
  expect([!!rowOf(`${there!.id}번`), !!rowOf(`${home!.id}번`)]).toEqual([true, false])
  await press('하차')
  expect([!!rowOf(`${there!.id}번`), !!rowOf(`${home!.id}번`)]).toEqual([true, true])
})

it('begins with the vehicle chosen on the overview, and without it on the next day', async () => {
  await server.signIn('driver')
  const { router } = await mountApp(DriverBoarding, {}, '/center/A1/transport/boarding?vehicle=2')
  await says('2호차')
  await settled()
  expect(router.currentRoute.value.fullPath).toBe('/center/A1/transport/boarding')
})

it('distinguishes people of the same name by their stops for a driver who may not view members', async () => {
  const [one, other] = riders().filter(({ id }) => !today().some(({ plan_id }) => plan_id === id))
  const people = server.world.rows(members, 'A1')
  people.get(other!.member_id).name = people.get(one!.member_id).name
  one!.get_on_place = '시청 앞'
  await open(DriverBoarding, 'driver')
  await press(/^전체/)
  await press('탑승', rowOf('시청 앞'))
  await says('(시청 앞) 탑승 처리했습니다.')
})

it('stays with the run in which somebody has just boarded, so that this can be undone', async () => {
  await open(DriverBoarding, 'driver')
  await press(/^승하차 20:00/)
  await press('탑승', document.querySelector('tbody')!)
  await says('탑승 처리했습니다.')
  await settled()
  expect(pressed()).toMatch(/^승하차 20:00 \(1\/1\)/)
  expect(buttons('탑승 취소')).toHaveLength(1)
  await press('새로고침')
  await settled()
  expect(pressed()).toMatch(/^탑승 14:20/)
})

it('asks before a driver leaves the screen while a run is being recorded', async () => {
  await server.signIn('driver')
  const { router } = await mountApp(DriverBoarding, {}, '/center/A1/transport/boarding')
  await settled()
  const first = server.hold(BOARD)
  await press('일괄 처리')
  await press('확인')
  await first.asked
  const leave = () => router.push('/center/A1/dashboard')
  const leaving = leave()
  await says('남은 대상은 처리되지 않습니다.')
  await press('계속 처리')
  expect(await leaving).toBeTruthy()
  first.release()
  await says('일괄 처리 완료')
  expect(await leave()).toBeUndefined()
})

it('records a run rider by rider and stops at the first refusal', async () => {
  // The only rider of the run at 16:00 has boarded early: the next run to record is the one after it.
  const early = riders().find(({ session_id }) => session_id === 2)!
  server.world.rows(rides, 'A1').add({ ...today()[0]!, plan_id: early.id, member_id: early.member_id })
  await open(TransportToday)
  const before = boarded()
  server.world.faults.push({ route: BOARD, pass: async () => {}, times: 2 }, { route: BOARD, status: 500 })
  await press('일괄 처리')
  await says('명 처리할까요?')
  await press('확인')
  await says('일부 승하차를 처리하지 못했습니다. 명단에서 각 대상의 처리 상태를 확인해 주세요.')
  await settled()
  expect(boarded()).toBe(before + 2)

  await press('일괄 처리')
  await press('확인')
  await says('처리 완료')
  await settled()
  expect(document.body.textContent).toContain('탑승 14:20 완료')
  await press('승하차 20:00 보기')
  expect(pressed()).toMatch('승하차 20:00')
})

it.each([
  ['minutes ago', '14:15:00'],
  ['before the clock was set back', '13:50:00'],
])('leaves out riders whom somebody else has recorded, when the list was loaded %s', async (_when, time) => {
  await open(TransportToday)
  const waiting = riders().filter(({ id }) => !today().some(({ plan_id }) => plan_id === id))
  const other = waiting.find(({ boarding_time }) => boarding_time === '14:20:00')
  const at = `${todayInSeoul()}T05:12:00Z`
  server.world.rows(rides, 'A1').add({
    ...today()[0]!,
    plan_id: other!.id,
    member_id: other!.member_id,
    boarding_time: at,
  })
  setClock(time)
  await press('일괄 처리')
  await press('확인')
  await says('처리 완료')
  await settled()
  expect(today().find(({ plan_id }) => plan_id === other!.id)!.boarding_time).toBe(at)
})

it('says who was removed from the list meanwhile, instead of reporting them as recorded', async () => {
  await open(DriverBoarding, 'driver')
  const before = boarded()
  const known = server.world.rows(plans, 'A1')
  known.remove(riders().find(({ member_id }) => member_id === 21)!.id)
  setClock('14:15:00')
  await press('탑승', rowOf('장은우'))
  await says('그사이 명단이 바뀌어 처리하지 않았습니다: 장은우')
  await settled()
  expect(document.body.textContent).not.toContain('이미 처리되어 있습니다.')
  expect(boarded()).toBe(before)
})

it.each([
  ['a whole run', false],
  ['a single rider at the door', true],
])(
  'leaves out somebody whom the office has just moved to a later run, but not from %s',
  async (_what, isSingle) => {
    await open(DriverBoarding, 'driver')
    const moved = riders().find(({ member_id }) => member_id === 21)!
    Object.assign(moved, { session_id: 2, boarding_time: '16:00:00' })
    setClock('14:15:00')
    if (isSingle) await press('탑승', rowOf('장은우'))
    else {
      await press('일괄 처리')
      await press('확인')
      await says('그사이 명단이 바뀌어 처리하지 않았습니다: 장은우')
    }
    await says(isSingle ? '장은우 탑승 처리했습니다.' : '일괄 처리 완료')
    expect(today().some(({ plan_id }) => plan_id === moved.id)).toBe(isSingle)
  },
)

it('leaves out of a run whoever now comes with another vehicle, but still goes home with this one', async () => {
  await open(DriverBoarding, 'driver')
  const warning = vi.spyOn(useNotifications(), 'warning')
  const moved = riders().find(({ member_id }) => member_id === 21)!
  Object.assign(moved, { vehicle: 3, off_vehicle: 1 })
  setClock('14:15:00')
  await press('일괄 처리')
  await press('확인')
  // The notice stays until the driver has read it.
  await vi.waitFor(() =>
    expect(warning).toHaveBeenCalledWith('그사이 명단이 바뀌어 처리하지 않았습니다: 장은우', {
      timeout: false,
    }),
  )
  expect(today().some(({ plan_id }) => plan_id === moved.id)).toBe(false)
})

it('records with a run somebody for whom the office has just changed only the vehicle home', async () => {
  await open(DriverBoarding, 'driver')
  const moved = riders().find(({ member_id }) => member_id === 21)!
  moved.off_vehicle = null
  setClock('14:15:00')
  await press('일괄 처리')
  await press('확인')
  await says('일괄 처리 완료')
  expect(today().some(({ plan_id }) => plan_id === moved.id)).toBe(true)
})

it('names who was left out of a run also if the ride of another is refused', async () => {
  await open(DriverBoarding, 'driver')
  riders().find(({ member_id }) => member_id === 21)!.session_id = 2
  server.world.faults.push({ route: BOARD, status: 500 })
  setClock('14:15:00')
  await press('일괄 처리')
  await press('확인')
  await says('일부 승하차를 처리하지 못했습니다.')
  await says('그사이 명단이 바뀌어 처리하지 않았습니다: 장은우')
})

it.each([
  ['staff', TransportToday, 'owner'],
  ['drivers', DriverBoarding, 'driver'],
])(
  'shows %s the people who go home with this vehicle, also if they came with another',
  async (_who, screen, who) => {
    // The office has changed only the vehicle to the lesson, not the one home.
    const moved = riders().find(({ member_id }) => member_id === 9)!
    Object.assign(moved, { vehicle: 2, off_vehicle: 1, session_id: 7, off_session_id: 3 })
    const { name } = server.world.rows(members, 'A1').get(9)
    await open(screen, who)
    await press(/^전체/)
    expect([!!rowOf('장은우'), !!rowOf(name)]).toEqual([true, false])
    await press('하차')
    await press(/^전체/)
    expect([!!rowOf('장은우'), !!rowOf(name)]).toEqual([false, true])
    await press(/^다른 차량 이용/)
    expect([!!rowOf('장은우'), !!rowOf(name)]).toEqual([true, false])
  },
)

it('carries out what was confirmed although the list is loading again', async () => {
  await open(DriverBoarding, 'driver')
  await press(/^전체/)
  await press('일괄 처리')
  await says('모두 탑승 처리할까요?')
  const reading = server.hold('GET /transport/dashboard/')
  setClock('14:15:00')
  document.dispatchEvent(new Event('visibilitychange'))
  await reading.asked
  await press('모두 처리')
  await says('일괄 처리 완료')
  reading.release()
  expect(boarded()).toBe(riders().length)
})

it('records nothing on the list of a past day', async () => {
  setClock('23:59:50')
  await open(TransportToday)
  const [before, board] = [today().length, buttons('탑승').at(-1)!]
  const stored = server.world.rows(rides, 'A1').rows.length
  vi.setSystemTime(Date.now() + 20_000)
  board.click()
  await says('오늘 운행만 처리할 수 있습니다.')
  await settled()
  expect(before).toBeGreaterThan(0)
  expect(server.world.rows(rides, 'A1').rows).toHaveLength(stored)
  expect(board.disabled).toBe(true)
})

it.each([
  ['an employee', TransportToday, '총 대상'],
  ['a driver', DriverBoarding, '총 예정'],
])('shows %s no figures until the riders are known', async (_who, screen, total) => {
  server.world.faults.push({ route: 'GET /transport/dashboard/', status: 500 })
  await open(screen)
  await says('운행 정보를 불러오지 못했습니다.')
  expect(pressed()).toBe('전체')
  await says(`${total} —`)
  await press('다시 시도')
  await vi.waitFor(() => expect(document.body.textContent).toMatch(new RegExp(`${total}\\s*\\d+`)))
})

it('sends fewer and fewer requests to a failing server, and shows the runs once it responds', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] })
  setClock('14:10:00')
  await open(TransportToday)
  server.world.faults.push({ route: 'GET /transport/dashboard/', status: 500, times: 1000 })
  window.dispatchEvent(new Event('offline'))
  const asked = vi.spyOn(apiClient, 'request')
  const waitSeconds = async (seconds: number) => {
    for (let passed = 0; passed < seconds; passed += 5) {
      vi.advanceTimersByTime(5_000)
      await settled()
    }
  }
  await waitSeconds(120)
  expect(asked).toHaveBeenCalledTimes(5)
  server.world.faults = []
  await waitSeconds(60)
  expect(document.body.textContent).not.toContain('다시 연결되면 처리할 수 있습니다.')
})

it.each([
  ['an employee', TransportToday],
  ['a driver', DriverBoarding],
])('shows %s the new day on a screen that nobody touches, once no question is open', async (_who, screen) => {
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] })
  setClock('22:00:00')
  await open(screen)
  await press('하차')
  await press(/^전체/)
  await press('일괄 처리')
  await says('처리할까요?')
  const turn = async () => {
    vi.advanceTimersByTime(60_000)
    await settled()
  }
  vi.setSystemTime('2026-03-06T07:00+09:00')
  await turn()
  const shown = () => document.querySelector('[data-date-picker-mode]')!.textContent
  expect(shown()).toContain('2026.3.5.')
  await press('취소')
  await settled()
  await turn()
  expect(shown()).toContain('2026.3.6.')
  expect(document.body.textContent).not.toContain('오늘 운행만 처리할 수 있습니다.')
  // The new day begins with boarding.
  expect(document.querySelector('[role=tab][aria-selected=true]')!.textContent).toBe('탑승')
})

it('lets a driver find a child by name or stop, record it and undo that', async () => {
  await open(DriverBoarding, 'driver')
  const search = document.querySelector<HTMLInputElement>('[aria-label="이름 또는 위치 검색"]')!
  await fill(search, '정류장')
  await says('(1명)')
  // The run's button shows the numbers of boarded and of all riders, such as "(3/12)".
  const boardedOf = () => /\((\d+)\/\d+\)/.exec(pressed())![1]
  const before = Number(boardedOf())
  await press('탑승', rowOf('정도윤'))
  await says('정도윤 탑승 처리했습니다.')
  await settled()
  expect(boardedOf()).toBe(String(before + 1))
  expect(rowOf('정도윤').textContent).toContain('완료')

  await press('탑승 취소')
  await says('정도윤 님의 탑승 기록을 취소할까요?')
  await press('확인')
  await says('정도윤 탑승을 취소했습니다.')
  await says('탑승 알림을 이미 보냈다면 보호자에게 다시 알려 주세요: 정도윤')
  await settled()
  expect(rowOf('정도윤').textContent).toContain('대기')

  await press('일괄 처리')
  await says('현재 화면에서 미탑승 1명을 모두 탑승 처리할까요?')
  await press('취소')
  await settled()
  expect(rowOf('정도윤').textContent).toContain('대기')
})

it('keeps the run that a driver chose once it no longer follows the clock', async () => {
  await open(DriverBoarding, 'driver')
  document.querySelector<HTMLElement>('[role=switch][aria-checked=true]')!.click()
  await press(/^탑승 16:00/)
  await press('새로고침')
  await settled()
  expect(pressed()).toMatch('탑승 16:00')
})

it('stays with a run that has begun while somebody is missing, and lists them first', async () => {
  setClock('14:25:00')
  await open(DriverBoarding, 'driver')
  expect(pressed()).toMatch(/^탑승 14:20/)
  const states = () =>
    [...document.querySelectorAll('tbody tr')].map((row) => /완료|대기/.exec(row.textContent)![0])
  expect(states()).toEqual([...states()].sort())
  const [first, next] = buttons('탑승', document.querySelector('tbody')!)
  const name = first!.closest('tr')!.children[1]!.textContent
  first!.click()
  await says('탑승 처리했습니다.')
  await settled()
  // Boarded riders keep their place in the list: the finger is on its way to the next one.
  expect(document.querySelector('tbody tr')!.textContent).toContain(name)
  expect(next!.isConnected).toBe(true)
})

it('stays with its run from stop to stop, and after a pause continues with the one that is due', async () => {
  await open(DriverBoarding, 'driver')
  const recheckAt = async (time: string) => {
    setClock(time)
    document.dispatchEvent(new Event('visibilitychange'))
    await settled()
    return pressed()
  }
  expect(await recheckAt('14:35:00')).toMatch(/^탑승 14:20/)
  expect(await recheckAt('15:50:00')).toMatch(/^탑승 16:00/)
})

it('shows changes on a phone that stays on, and continues with the next run, but not right after a click', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] })
  setClock('15:20:00')
  Object.assign(server.world.rows(runs, 'A1').get(5), { name: '탑승 16:45', start_time: '16:45:00' })
  const [child, ...others] = riders().filter(({ id }) => !today().some((ride) => ride.plan_id === id))
  Object.assign(child!, { session_id: 2, boarding_time: null })
  for (const plan of others) Object.assign(plan, { session_id: 5, boarding_time: null })
  await open(DriverBoarding, 'driver')
  const passMinutes = async (minutes: number) => {
    for (let passed = 0; passed < minutes; passed++) {
      vi.advanceTimersByTime(60_000)
      await settled()
    }
  }
  child!.get_on_place = '시청 앞'
  await passMinutes(36)
  expect(pressed()).toMatch('탑승 16:00')
  await press('탑승', rowOf('시청 앞'))
  await settled()
  await says('탑승 16:00 완료')
  expect(pressed()).toMatch('탑승 16:00')
  await passMinutes(4)
  expect(pressed()).toMatch('탑승 16:45')
})

it('keeps the names readable without a connection, and records nobody until it is back', async () => {
  await open(DriverBoarding, 'driver')
  const board = () => buttons('탑승', document.querySelector('tbody')!)[0]!
  expect(board().disabled).toBe(false)
  server.world.faults.push({ route: 'GET /transport/dashboard/', lost: true })
  await press('새로고침')
  await says('14:10 명단입니다.')
  expect(board().disabled).toBe(true)
  window.dispatchEvent(new Event('online'))
  await settled()
  expect(board().disabled).toBe(false)
  expect(document.body.textContent).not.toContain('명단입니다.')
})

it('says when a photo cannot be shown', async () => {
  await open(TransportToday)
  await press('장은우 사진 보기')
  await says('사진 보기')
  document.querySelector('img[alt="사진 확대"]')!.dispatchEvent(new Event('error'))
  await says('사진을 불러오지 못했습니다.')
})

it('keeps a child recorded as aboard when the office changes another day of its week', async () => {
  await open(TransportToday)
  await press('탑승', rowOf('장은우'))
  await says('처리 완료')
  const { member_id } = today().at(-1)!
  const week = server.world.rows(plans, 'A1').rows.filter((plan) => plan.member_id === member_id)
  await saveMemberBoardingPlans(
    'A1',
    member_id,
    week.map((plan) => ({ ...plan, get_on_place: '시청 앞' })),
  )
  for (const name of ['offline', 'online']) window.dispatchEvent(new Event(name))
  await press('미처리만')
  await says('시청 앞')
  expect(rowOf('장은우').textContent).toContain('완료')
})
