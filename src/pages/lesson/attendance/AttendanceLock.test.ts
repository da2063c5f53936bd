import { expect, it, vi } from 'vitest'
import {
  attendanceLockKey,
  isAttendanceLocked,
  readAttendanceLock,
  startAttendanceLock,
} from '@/core/center/attendanceLock'
import { storeUserAttendancePin } from '@/components/attendance/kiosk/attendancePin'
import { useUserStore } from '@/core/session/userStore'
import { settled, useLocalServer } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import { fill, press, says } from '../../../../tests/page'
import AttendanceLock from './AttendanceLock.vue'

const server = useLocalServer()
const KIOSK = '/center/A1/lesson/7/attendance/user?mode=both'

async function open() {
  await server.signIn()
  const { router } = await mountApp(AttendanceLock, {}, '/center/A1/attendance/lock')
  await settled()
  return () => router.currentRoute.value
}

it('continues at once if no kiosk is running', async () => {
  expect((await open())().name).toBe('Dashboard')
})

it('opens with the PIN of the running kiosk, and says what is wrong with any other', async () => {
  startAttendanceLock('A1', { lessonId: 7, url: KIOSK })
  const place = await open()
  await press('관리자 화면')
  await says('관리자 PIN을 입력해 주세요.')
  await fill('관리자 PIN', '1234')
  await press('관리자 화면')
  await says('관리자 PIN을 확인할 수 없습니다.')
  await storeUserAttendancePin('A1', 7, '4829')
  await press('관리자 화면')
  await says('PIN이 일치하지 않습니다.')
  expect(isAttendanceLocked('A1')).toBe(true)
  await fill('관리자 PIN', '4829')
  await press('관리자 화면')
  await vi.waitFor(() => expect(place().name).toBe('Dashboard'))
  expect(isAttendanceLocked('A1')).toBe(false)
})

it('opens when the kiosk was left in another window', async () => {
  startAttendanceLock('A1', { lessonId: 7, url: KIOSK })
  const place = await open()
  const key = attendanceLockKey('A1')
  localStorage.setItem(key, JSON.stringify({ ...readAttendanceLock('A1'), locked: false }))
  window.dispatchEvent(new StorageEvent('storage', { key }))
  await vi.waitFor(() => expect(place().name).toBe('Dashboard'))
})

it.each([
  ['a window of its own', {}, '/center/A1/attendance/lock'],
  ['this window, where no other opens', null, KIOSK],
])('shows the kiosk again in %s', async (_case, opened, address) => {
  const openWindow = vi.spyOn(window, 'open').mockReturnValue(opened as Window | null)
  startAttendanceLock('A1', { lessonId: 7, url: KIOSK })
  const place = await open()
  await press('출결 화면')
  await settled()
  expect(openWindow).toHaveBeenCalledWith(KIOSK, '_blank', 'width=1024,height=768')
  expect(place().fullPath).toBe(address)
})

it('lets people who have forgotten the PIN sign out, after a question', async () => {
  startAttendanceLock('A1', { lessonId: 7, url: KIOSK })
  const place = await open()
  await press('로그아웃')
  await says('번호 입력 출결도 함께 종료됩니다.')
  expect(useUserStore().isLoggedIn).toBe(true)
  await press('로그아웃')
  await vi.waitFor(() => expect(place().path).toBe('/login'))
  await settled()
  expect(useUserStore().isLoggedIn).toBe(false)
})
