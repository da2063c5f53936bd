import { EventEmitter } from 'node:events'
import { expect, test, vi } from 'vitest'
import { askBeforeInputIsLost } from './unsavedInput'

test.each([
  ['계속 작성', false],
  ['나가기', true],
])('asks before a window with unsaved input closes: "%s"', (chosen, goes) => {
  const webContents = new EventEmitter()
  askBeforeInputIsLost({ webContents } as never, (_window, { buttons }) => buttons!.indexOf(chosen))
  const leave = vi.fn()
  webContents.emit('will-prevent-unload', { preventDefault: leave })
  expect(leave.mock.calls.length > 0).toBe(goes)
})
