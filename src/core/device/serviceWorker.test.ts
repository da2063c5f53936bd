import { readFileSync } from 'node:fs'
import { expect, test, vi } from 'vitest'

/** Runs the worker with the given windows open. Returns where a tapped notice leads. */
async function tap(addresses: string[]) {
  const listeners: Record<string, (event: object) => void> = {}
  const opened = vi.fn()
  const windows = addresses.map((address) => ({
    url: new URL(address, 'https://app.example.com').href,
    frameType: address === '/measure' ? 'nested' : 'top-level',
    postMessage: () => opened(address),
    focus: () => {},
  }))
  const worker = {
    addEventListener: (name: string, listener: () => void) => (listeners[name] = listener),
    clients: { matchAll: async () => windows, openWindow: opened },
  }
  new Function('self', readFileSync('public/service-worker.js', 'utf8'))(worker)
  await new Promise((done) =>
    listeners.notificationclick!({ notification: { close() {} }, waitUntil: (work: unknown) => done(work) }),
  )
  return opened.mock.calls.flat()
}

const KIOSK = '/center/A1/lesson/7/attendance/user?mode=number'
const AUDIENCE = '/center/A1/utilities/match-scoreboard?display=x'
test.each([
  ['no window', [], ['/notification/inbox']],
  ['a centre', ['/measure', '/center/A1/member', '/center/A1/lesson'], ['/center/A1/member']],
  ['the privacy policy alone', ['/privacy.html'], ['/notification/inbox']],
  ['the audience and the operator', [AUDIENCE, '/center/A1/utilities'], ['/center/A1/utilities']],
  ['the audience alone', [AUDIENCE], []],
  ['a kiosk beside a centre', ['/center/A1/member', KIOSK], []],
  ['the lock page', ['/center/A1/attendance/lock'], []],
])('with %s open, a tapped notice opens the inbox only for its owner', async (_case, windows, expected) => {
  expect(await tap(windows)).toEqual(expected)
})
