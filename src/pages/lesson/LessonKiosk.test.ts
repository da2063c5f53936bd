import { beforeEach, expect, it, vi } from 'vitest'
import { isAttendanceLocked } from '@/core/center/attendanceLock'
import { verifyUserAttendancePin } from '@/components/attendance/kiosk/attendancePin'
import { lessons } from '../../../local-server/tables/lessons'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { field, fill, press, says } from '../../../tests/page'
import LessonList from './LessonList.vue'

const server = useLocalServer()
const openWindow = vi.fn()
beforeEach(() => {
  openWindow.mockReset().mockReturnValue({})
  vi.spyOn(window, 'open').mockImplementation(openWindow)
  vi.stubGlobal('innerWidth', 1280)
})

async function open() {
  await server.signIn()
  const { router } = await mountApp(LessonList, {}, '/center/A1/lesson')
  await says('총')
  await settled()
  return () => router.currentRoute.value
}
async function openSettings() {
  await press('출결', document.querySelector('article[aria-label="초등부"]')!)
  await press('번호입력 출결')
  await says('번호 입력 출결 설정')
  await settled()
}
const KIOSK =
  '/center/A1/lesson/2/attendance/user?mode=both&fullscreen=1&sound=0&soundPreset=classic&skin=classic&lock=1&remember=1'

/** Fills in everything that a launch needs, and more characters than the fields accept. */
async function choose() {
  const mode = document.querySelector<HTMLElement>('[role=radio][value=both]')!
  mode.click()
  await press(/^화면·효과음/)
  await press('효과음 사용')
  await fill('관리자 PIN', 'a4829 11223')
  await fill('하원 제한 시간 (분)', '30분')
}

it('locks this window while the kiosk opens in a new one, and remembers everything but the PIN', async () => {
  const place = await open()
  await openSettings()
  await press('적용')
  await says('PIN은 숫자 4~8자리로 입력해 주세요.')
  await choose()
  await press('적용')
  await vi.waitFor(() => expect(place().name).toBe('AttendanceLock'))
  expect(openWindow).toHaveBeenCalledExactlyOnceWith(KIOSK, '_blank', 'width=1024,height=768')
  expect(isAttendanceLocked('A1')).toBe(true)
  expect(server.world.rows(lessons, 'A1').get(2).quick_leave_min_minutes).toBe(30)
  expect(JSON.stringify({ ...localStorage, ...sessionStorage })).not.toContain('48291122')
  expect(await verifyUserAttendancePin('A1', 2, '48291122')).toBe('match')

  await openSettings()
  expect([field('관리자 PIN').value, field('하원 제한 시간 (분)').value]).toEqual(['', '30'])
  await says('기본 · 효과음 끔')
})

it('keeps the limit that a colleague has set since the list was loaded', async () => {
  const place = await open()
  server.world.rows(lessons, 'A1').get(2).quick_leave_min_minutes = 45
  await openSettings()
  await fill('관리자 PIN', '4829')
  await press('적용')
  await vi.waitFor(() => expect(place().name).toBe('AttendanceLock'))
  expect(server.world.rows(lessons, 'A1').get(2).quick_leave_min_minutes).toBe(45)
})

it.each([
  ['on a narrow screen', 767, {}],
  ['where no second window opens', 1280, null],
])('opens the kiosk in the only window %s', async (_case, innerWidth, opened) => {
  vi.stubGlobal('innerWidth', innerWidth)
  openWindow.mockReturnValue(opened)
  const place = await open()
  await openSettings()
  await choose()
  await press('적용')
  await vi.waitFor(() => expect(place().fullPath).toBe(KIOSK))
})

it.each([
  [
    'the lesson cannot be saved',
    () => void server.world.faults.push({ route: 'PUT /lesson/{id}/update/', status: 400 }),
  ],
  [
    'the device stores nothing',
    () => {
      const full = () => {
        throw new DOMException('full', 'QuotaExceededError')
      }
      const get = (storage: Storage, name: string) => (name === 'setItem' ? full : storage[name])
      vi.stubGlobal('localStorage', new Proxy(localStorage, { get: get as never }))
    },
  ],
])('opens no kiosk when %s, and keeps the input', async (_case, fail) => {
  const place = await open()
  await openSettings()
  await choose()
  fail()
  await press('적용')
  await says('번호입력 출결 설정을 저장하지 못했습니다. 현재 설정을 다시 확인해 주세요.')
  expect([place().name, openWindow.mock.calls, isAttendanceLocked('A1')]).toEqual(['LessonList', [], false])
  expect(field('관리자 PIN').value).toBe('48291122')
})

it('cancels a launch when somebody has left the list meanwhile', async () => {
  await server.signIn()
  const { wrapper } = await mountApp(LessonList, {}, '/center/A1/lesson')
  await settled()
  await openSettings()
  await choose()
  const answer = server.hold('PUT /lesson/{id}/update/')
  await press('적용')
  await answer.asked
  wrapper.unmount()
  answer.release()
  await settled()
  expect([isAttendanceLocked('A1'), openWindow.mock.calls]).toEqual([false, []])
})
