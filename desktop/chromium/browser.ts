import { spawn } from 'node:child_process'
import { existsSync, mkdirSync, mkdtempSync, readlinkSync, rmSync, writeFileSync } from 'node:fs'
import { homedir, tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { DevTools } from './devTools'

const executable = process.env.ORVENA_CHROMIUM ?? 'chromium'
export const headless = process.env.ORVENA_HEADLESS === '1'
const asRoot = process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []

let devTools: DevTools
let profile: string
let isTemporary = false

export const send = (method: string, params?: object, session?: string) =>
  devTools.send(method, params, session)
export const on = (method: string, listener: (params: any) => void, session?: string) =>
  devTools.on(method, listener, session)

export async function startBrowser(ended: () => void) {
  profile = process.env.ORVENA_PROFILE ?? join(homedir(), '.config', 'orvena-chromium')
  if (isInUse(profile)) {
    // Each start needs a browser of its own, and Chromium allows only one for each profile.
    profile = mkdtempSync(join(tmpdir(), 'orvena-profile-'))
    isTemporary = true
  }
  writePreferences()
  devTools = new DevTools(executable, [
    `--user-data-dir=${profile}`,
    '--no-startup-window',
    '--no-first-run',
    '--no-default-browser-check',
    '--disable-background-networking',
    '--disable-component-update',
    '--disable-sync',
    '--disable-gpu',
    '--disable-features=Translate,MediaRouter,LocalNetworkAccessChecks',
    '--lang=ko',
    ...asRoot,
    ...(headless ? ['--headless'] : []),
    ...(process.env.ORVENA_DEBUGGING ? ['--remote-debugging-port=0'] : []),
  ])
  devTools.browser.once('exit', ended)
  await send('Browser.getVersion')
  await send('Target.setDiscoverTargets', { discover: true })
}

export async function endBrowser() {
  const { browser } = devTools
  if (browser.exitCode === null && browser.signalCode === null) {
    const ended = new Promise((done) => browser.once('exit', done))
    await send('Browser.close').catch(() => {})
    await ended
  }
  if (isTemporary) rmSync(profile, { recursive: true, force: true, maxRetries: 5, retryDelay: 100 })
}

/** Opens a window without tabs and address bar. Returns the id of its empty page. */
export async function openWindow(width: number, height: number, background: string): Promise<string> {
  if (headless)
    return (await send('Target.createTarget', { url: 'about:blank', newWindow: true, width, height }))
      .targetId
  // Start the browser once more, because only its command line can open such a window. The new process passes the address to the
  // running one and ends.
  const empty = `data:text/html,<body style="background:${encodeURIComponent(background)}">#${Date.now()}`
  const opened = new Promise<string>((resolve) => {
    on('Target.targetCreated', ({ targetInfo }) => {
      if (targetInfo.url === empty) resolve(targetInfo.targetId)
    })
  })
  spawn(executable, [`--user-data-dir=${profile}`, `--app=${empty}`, ...asRoot], { stdio: 'ignore' })
  const targetId = await opened
  const { windowId } = await send('Browser.getWindowForTarget', { targetId })
  await send('Browser.setWindowBounds', { windowId, bounds: { width, height } })
  return targetId
}

/** Turns off the browser's offers to translate pages and save passwords. */
function writePreferences() {
  const file = join(profile, 'Default', 'Preferences')
  if (existsSync(file)) return
  const preferences = {
    translate: { enabled: false },
    credentials_enable_service: false,
    // The session cookie belongs to the API's host, so Chromium treats it as a third-party cookie.
    profile: { cookie_controls_mode: 0, block_third_party_cookies: false },
  }
  mkdirSync(dirname(file), { recursive: true })
  writeFileSync(file, JSON.stringify(preferences))
}

/**
 * Tells whether a running browser uses the profile. The lock is a link whose target ends with the process id, and remains after a
 * crash.
 */
function isInUse(folder: string): boolean {
  try {
    process.kill(Number(readlinkSync(join(folder, 'SingletonLock')).split('-').at(-1)), 0)
    return true
  } catch {
    return false
  }
}
