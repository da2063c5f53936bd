import { beforeEach, expect, it, vi } from 'vitest'
import { staffAccess } from '../../../local-server/tables/centers'
import { rides } from '../../../local-server/tables/transport'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { buttons, press, says } from '../../../tests/page'
import type { DayPlan, TransportSession } from '@/api/transport'
import DriverDashboard from './DriverDashboard.vue'
import { nextRun, runProgress, unfinished, untoldCount } from './driverDay'

const server = useLocalServer()
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-05T14:10+09:00') })
})
async function open(account = 'driver', props = {}) {
  await server.signIn(account)
  await mountApp(DriverDashboard, props, '/center/A1/transport/dashboard')
  await settled()
}

it('shows a driver the next run and the missing riders, and links to the list of riders', async () => {
  await open()
  await says('오늘 운행')
  await says('다음 회차탑승 14:20')
  expect(['승하차 처리', '지금 처리', '전체 보기'].map((name) => buttons(name).length)).toEqual([1, 1, 1])
  await says('오늘 일정')
})

it('hides runs without the permission, and the schedule inside another screen', async () => {
  await server.signIn('driver')
  const transport = server.world
    .rows(staffAccess, 'A1')
    .get(4)
    .resources.find(({ key }) => key === 'transport')!
  transport.permissions!.manage = false
  await open('driver', { embedded: true })
  await says('다음 회차')
  expect(document.body.textContent).not.toContain('오늘 일정')
  expect(
    ['승하차 처리', '지금 처리', '처리 화면 열기', '전체 보기'].flatMap((name) => buttons(name)),
  ).toEqual([])
})

it('keeps the schedule when the runs fail to load, and loads them again', async () => {
  server.world.faults.push({ route: 'GET /transport/dashboard/', status: 500 })
  await open()
  await says('운행 정보불러오지 못했습니다.')
  await says('확인하지 못했습니다')
  await says('오늘 일정')
  await press('다시 시도')
  await says('회차 진행')
})

it('shows rides recorded elsewhere when the window gets the focus again', async () => {
  await open()
  const { rows } = server.world.rows(rides, 'A1')
  await says('탑승3/16')
  rows.find(({ date }) => date === '2026-03-05')!.boarding_time = null
  window.dispatchEvent(new Event('focus'))
  await says('탑승2/16')
})

it('shows the new day on a screen that stays open overnight', async () => {
  vi.useFakeTimers({
    toFake: ['Date', 'setInterval', 'clearInterval'],
    now: new Date('2026-03-05T22:00+09:00'),
  })
  await open()
  await says('2026. 03. 05. 운행')
  vi.setSystemTime('2026-03-06T07:00+09:00')
  vi.advanceTimersByTime(60_000)
  await says('2026. 03. 06. 운행')
  await says('오늘 운행')
})

const RUNS: TransportSession[] = [
  { id: 1, name: '아침', start_time: '08:00' },
  { id: 2, start_time: '14:00' },
  { id: 3, name: '언제', start_time: null },
  { id: 4, name: '저녁', start_time: '18:00' },
]
const BOTH = { boarding_time: '08:01', off_time: '09:00', sent_boarding_alert: true }
const rider = (id: number, session_id: number | null, record?: DayPlan['record']): DayPlan => ({
  id,
  session_id,
  record,
})

it.each<[string, DayPlan[], number | undefined, string]>([
  ['due with somebody left', [rider(1, 1), rider(2, 2, BOTH), rider(3, 4)], 600, '저녁'],
  ['missed, when nobody is left later', [rider(1, 1), rider(2, 4, BOTH)], 600, '아침'],
  ['first of all when everybody is home', [rider(1, 2, BOTH), rider(2, 4, BOTH)], 1000, '이름 없는 회차'],
  [
    'first with somebody left on another day',
    [rider(1, 1, BOTH), rider(2, 2), rider(3, 4)],
    undefined,
    '이름 없는 회차',
  ],
  ['a timed one before those without a time', [rider(1, null), rider(2, 3)], 600, '언제'],
  ['none with a time', [rider(1, null)], 600, '시간 미정'],
  ['no longer driven', [rider(1, null), rider(2, 9)], 600, '기타 회차'],
])('picks the run that is %s', (_case, plans, now, label) =>
  expect(nextRun(runProgress(plans, RUNS), now)?.label).toBe(label),
)

it('counts each run that is no longer driven separately', () => {
  const plans = [rider(1, 9), rider(2, 8), rider(3, null), rider(4, 9)]
  expect(runProgress(plans, RUNS).map(({ label, total }) => [label, total])).toEqual([
    ['시간 미정', 1],
    ['기타 회차', 2],
    ['기타 회차', 1],
  ])
})

it('counts riders who have not boarded or got off, and alerts that are due', () => {
  const plans = [rider(1, 1, BOTH), rider(2, 1, { off_time: '09:00', sent_off_alert: true }), rider(3, 1)]
  expect(unfinished(plans).map(({ id }) => id)).toEqual([2, 3])
  expect(untoldCount(plans)).toBe(1)
})
