import { afterEach, expect, it, vi } from 'vitest'
import { h } from 'vue'
import { setUserAttendanceLocked, startAttendanceLock } from '@/core/center/attendanceLock'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { says } from '../../../tests/page'
import HelpShortcuts from './HelpShortcuts.vue'
import { useAppHelp } from './useAppHelp'

const server = useLocalServer()
const Root = { setup: useAppHelp, render: () => null }
afterEach(() => void delete window.desktopBridge)

it.each([
  ['/center/A1/member', '/center/A1/help'],
  ['/center/A1/lesson/2/attendance/user', ''],
  ['/center/A1/attendance/lock', ''],
])('on %s F1 opens "%s"', async (address, help) => {
  await server.signIn()
  const { router } = await mountApp(Root, {}, address)
  await settled()
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'F1', bubbles: true }))
  await settled()
  expect(router.currentRoute.value.path).toBe(help || address)
})

it('offers no screens in the desktop application while a kiosk runs', async () => {
  const setQuickNavigationContext = vi.fn()
  Object.assign(window, { desktopBridge: { isDesktopShell: true, setQuickNavigationContext } })
  const told = () => {
    const { role, centerCode } = setQuickNavigationContext.mock.lastCall![0]
    return [role, centerCode]
  }
  await server.signIn()
  startAttendanceLock('A1', { lessonId: 2, url: '/' })
  await mountApp(Root, {}, '/center/A1/help')
  await settled()
  // An empty role would be replaced with the stored one.
  expect(told()).toEqual(['locked', ''])
  setUserAttendanceLocked('A1', false)
  await settled()
  expect(told()).toEqual(['admin', 'A1'])
})

it('offers only permitted screens by keys and in the desktop application', async () => {
  const setQuickNavigationContext = vi.fn()
  Object.assign(window, { desktopBridge: { isDesktopShell: true, setQuickNavigationContext } })
  await server.signIn('teacher')
  await mountApp({ setup: useAppHelp, render: () => h(HelpShortcuts) }, {}, '/center/A1/help')
  await says('수업 목록')
  expect(document.body.textContent).not.toContain('수업 등록')
  expect(setQuickNavigationContext.mock.lastCall![0].closedPaths).toEqual([
    '/center/A1/lesson/create',
    '/center/A1/schedule/new',
  ])
})
