import type { BrowserWindow } from 'electron'
import { expect, test } from 'vitest'
import { changeZoom, resetZoom, shortcutOf } from './shortcuts'

/** Returns the event that Electron reports for keys such as "Ctrl Shift r". */
function press(keys: string) {
  const parts = keys.split(' ')
  const key = parts.pop()!
  return {
    type: 'keyDown',
    key,
    code: /^(Numpad|F)\d|^Numpad/.test(key) ? key : '',
    isAutoRepeat: parts.includes('Held'),
    control: parts.includes('Ctrl'),
    meta: parts.includes('Cmd'),
    alt: parts.includes('Alt'),
    shift: parts.includes('Shift'),
  } as const
}

test.each([
  ['Ctrl p', 'print'],
  ['Cmd P', 'print'],
  ['Ctrl Shift P', undefined],
  ['Ctrl Alt p', undefined],
  ['Ctrl Shift R', 'reloadIgnoringCache'],
  ['Ctrl r', 'reload'],
  ['Ctrl Alt r', 'reload'],
  ['Ctrl F5', 'reload'],
  ['Shift F5', 'reload'],
  ['r', undefined],
  ['Ctrl 0', 'resetZoom'],
  ['Ctrl Numpad0', 'resetZoom'],
  ['Ctrl Shift 0', undefined],
  ['Ctrl =', 'zoomIn'],
  ['Ctrl Shift +', 'zoomIn'],
  ['Ctrl NumpadAdd', 'zoomIn'],
  ['Held Ctrl +', undefined],
  ['Ctrl -', 'zoomOut'],
  ['Ctrl NumpadSubtract', 'zoomOut'],
  ['Ctrl Alt -', undefined],
  ['F11', 'fullScreen'],
  ['Ctrl Alt m', undefined],
])('%s: %s', (keys, shortcut) => {
  expect(shortcutOf(press(keys))).toBe(shortcut)
  expect(shortcutOf({ ...press(keys), type: 'keyUp' })).toBeUndefined()
})

test('zoom steps stop at the ends', () => {
  let level = 2.8
  const page = {
    isDestroyed: () => false,
    getZoomLevel: () => level,
    setZoomLevel: (next: number) => (level = next),
  }
  const window = { webContents: page } as unknown as BrowserWindow
  const after = (change: () => void) => {
    change()
    return level
  }
  expect([
    after(() => changeZoom(window, 0.5)),
    after(() => changeZoom(window, 0.5)),
    after(() => resetZoom(window)),
    after(() => changeZoom(window, -2.5)),
  ]).toEqual([3, 3, 0, -2])
})
