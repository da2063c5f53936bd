import { expect, it, vi } from 'vitest'
import { announceKiosk, isKioskRunning } from './runningKiosk'

it('finds no kiosk in a browser that refuses locks, and starts one without an error', async () => {
  const refused = () => Promise.reject(new DOMException('Access denied', 'SecurityError'))
  vi.stubGlobal('navigator', { locks: { request: refused, query: refused } })
  announceKiosk()()
  expect(await isKioskRunning()).toBe(false)
})
