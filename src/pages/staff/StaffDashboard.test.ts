import { expect, it, vi } from 'vitest'
import { staffAccess } from '../../../local-server/tables/centers'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { buttons, press, says } from '../../../tests/page'
import type { LessonState } from '@/api/lessons'
import { eventsOn } from '@/api/schedulePresentation'
import { mergeLessons } from '@/components/staff/home/useStaffHome'
import StaffDashboard from './StaffDashboard.vue'

const server = useLocalServer()
async function open(account: string) {
  await server.signIn(account)
  await mountApp(StaffDashboard, {}, '/center/A1/staff-mine')
  await settled()
}
const shortcuts = () =>
  [...document.querySelectorAll('nav[aria-label="내 업무"] a')].map((one) => one.textContent!.trim())

it('shows an instructor the own lessons and the actions available there', async () => {
  await open('teacher')
  expect(shortcuts()).toEqual(['회원', '수업', '일정', '편의도구'])
  await says('담당 수업')
  expect([buttons('유아부 수강 명단').length, buttons('유아부 출석 처리').length]).toEqual([1, 1])
})

it('shows a driver the own vehicle, and says if there are no permissions', async () => {
  await open('driver')
  expect(shortcuts()).toEqual(['운행', '일정'])
  server.world.rows(staffAccess, 'A1').get(4).resources = []
  await open('driver')
  await says('사용할 수 있는 업무가 없습니다. 관리자에게 권한을 요청해 주세요.')
})

it('has no empty card for somebody who only sees attendance', async () => {
  const row = server.world.rows(staffAccess, 'A1').get(3)
  row.resources = row.resources.filter(({ key }) => key === 'attendance')
  await open('teacher')
  await says('출결')
  expect(document.body.textContent).not.toContain('내 업무')
})

it('keeps the rest usable while the lessons fail, and loads them again', async () => {
  server.world.faults.push({ route: 'GET /lesson/mine/', status: 500 })
  await open('teacher')
  await says('불러오지 못했습니다.')
  await press('다시 시도')
  await says('유아부')
})

it('shows the events of the new day after it stayed open overnight', async () => {
  await open('teacher')
  await says('강사 회의')
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 2 * 86_400_000 })
  window.dispatchEvent(new Event('focus'))
  await says('대회 준비 훈련')
  expect(document.body.textContent).not.toContain('강사 회의')
})

const lesson = (id: number, title: string, state?: LessonState, end_day?: string) => ({
  id,
  title,
  state,
  end_day,
})
const OVER = lesson(4, '지난 학기', 'completed')
it('lists a lesson from both responses once, and none that is over', () =>
  expect(
    mergeLessons(
      [lesson(2, '나', 'published', '2026-03-04'), lesson(1, '가'), OVER],
      [
        lesson(3, '다'),
        lesson(1, '옛 이름'),
        lesson(OVER.id, OVER.title),
        lesson(5, '겨울', 'published', '2026-03-03'),
      ],
      '2026-03-04',
    ),
  ).toEqual([
    { id: 2, title: '나', canLesson: true, canAttendance: false },
    { id: 1, title: '가', canLesson: true, canAttendance: true },
    { id: 3, title: '다', canLesson: false, canAttendance: true },
  ]))

it.each([
  ['2026-03-03T22:00', '2026-03-04T01:00', true],
  ['2026-03-03T22:00', '2026-03-04T00:00', false],
  ['2026-03-04T23:00', null, true],
  ['2026-03-04', '2026-03-04', true],
  ['2026-03-05T00:00', null, false],
  ['soon', null, false],
])('an event from %s to %s touches the day: %s', (start, end, touches) =>
  expect(eventsOn('2026-03-04', [{ id: 1, title: '', start, end }])).toHaveLength(touches ? 1 : 0),
)
