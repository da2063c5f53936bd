/*
 * Checks that scoreboard preferences survive a round trip through document.cookie or, with the
 * desktop bridge present, through localStorage, and that malformed data is refused. The tests
 * share the page's cookies and the bridge on window, so afterEach clears both.
 */
import { afterEach, expect, it, vi } from 'vitest'
import {
  defaultPreferences,
  normalizePreferences,
  preferenceCookieName,
  readPreferences,
  writePreferences,
} from './preferences'

afterEach(() => {
  for (const entry of document.cookie.split(';'))
    document.cookie = `${entry.split('=')[0]}=; Max-Age=0; Path=/`
  delete window.desktopBridge
})

it('stores rules and switches for each centre, but no names', () => {
  const preferences = {
    ...defaultPreferences(),
    blue: '하은',
    rounds: 3,
    showControls: false,
    keyboard: false,
  }
  expect(writePreferences('가1', preferences)).toBe(true)
  // keyboard went in as false but comes back true, because hidden controls force it on.
  expect(readPreferences('가1')).toMatchObject({ blue: '', rounds: 3, showControls: false, keyboard: true })
  expect(readPreferences('')).toEqual(defaultPreferences())
})

it.each([[{ showControls: 'false' }], [{ rounds: 12 }], [{ points: [1] }], [[]], [null]])(
  'does not trust %o',
  (stored) => expect(() => normalizePreferences(stored)).toThrow(),
)

it("uses local storage in the desktop application, where cookies don't work", () => {
  // With this getter the written cookie can't be read back, so the write counts as failed until
  // the bridge makes the localStorage fallback available.
  vi.spyOn(document, 'cookie', 'get').mockReturnValue('')
  const preferences = { ...defaultPreferences(), rounds: 5 }
  expect(writePreferences('', preferences)).toBe(false)
  window.desktopBridge = { isDesktop: true, isDesktopShell: true } as typeof window.desktopBridge
  expect(writePreferences('', preferences)).toBe(true)
  expect(localStorage.getItem(preferenceCookieName(''))).toBeTruthy()
  expect(readPreferences('').rounds).toBe(5)
})
