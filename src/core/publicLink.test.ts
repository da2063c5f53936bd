import { afterEach, expect, it, vi } from 'vitest'
import { OWN_MACHINE, publicLink } from './publicLink'
import { settings } from './settings'

const pattern = /^\/forms\/[^/?#]+$/
const built = { ...settings }
afterEach(() => {
  Object.assign(settings, built)
  vi.unstubAllGlobals()
})
const link = (path: unknown, webHref = String(path)) =>
  publicLink(path, { pattern, webHref, refusedHosts: OWN_MACHINE })

it.each([
  ['/forms/a1', undefined, `${location.origin}/forms/a1`],
  ['/forms/a1', '/app/#/forms/a1', `${location.origin}/app/#/forms/a1`],
  ['/forms/a1', '', `${location.origin}/forms/a1`],
  ['/forms/a1', 'https://elsewhere.test/forms/a1', ''],
  ['/forms/', undefined, ''],
  ['/forms/a1/b', undefined, ''],
  ['/forms/a1?b', undefined, ''],
  [undefined, undefined, ''],
])('makes of %s, which the router calls %s, "%s"', (path, webHref, address) =>
  expect(link(path, webHref)).toBe(address),
)

it.each([
  ['https://web.test/client', 'https://api.test/v1', 'https://web.test/forms/a1'],
  ['', 'https://api.test/v1', 'https://api.test/forms/a1'],
  ['https://web.test', 'https://api.test', 'https://web.test/forms/a1'],
  ['http://127.0.0.1:5173', 'https://api.test', ''],
  ['', 'http://[::1]:8000', ''],
])(
  'hands on from the phone app, with the client at "%s" and the server at %s, "%s"',
  (client, api, address) => {
    vi.stubGlobal('Capacitor', { isNativePlatform: () => true, getPlatform: () => 'ios' })
    Object.assign(settings, { webClientUrl: client, apiBaseUrl: api })
    expect(link('/forms/a1')).toBe(address)
  },
)

it('returns nothing in the desktop shell, whatever address its page has there', () => {
  vi.stubGlobal('desktopBridge', { isDesktopShell: true })
  expect(link('/forms/a1')).toBe('')
})
