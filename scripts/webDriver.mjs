// Controls the browsers that are installed on this machine: WebKit by WebDriver over HTTP, and Firefox by its
// own protocol, Marionette, over a socket.
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { connect, createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'

const START_WITHIN = 60_000
/**
 * In milliseconds. WebKit gets them as a capability of the new session, Firefox by a command after
 * it.
 */
const timeouts = { script: 280_000, pageLoad: 280_000 }
const env = { ...process.env, TZ: 'Asia/Seoul', LANG: 'C.UTF-8' }
const firefox = process.env.FIREFOX ?? 'firefox-esr'

/**
 * Both functions resolve to objects with the same methods, so a caller can drive either browser
 * with the same code. A method added to one belongs in the other too.
 */
export const browsers = { WebKit: openWebKit, Firefox: openFirefox }

/**
 * Programs that still run. Each leaves the set when it exits, so the handler below kills just the
 * remaining ones when Node ends.
 */
const started = new Set()
process.on('exit', () => started.forEach((one) => one.kill()))
/**
 * Spawns a program and returns it with `gone`, a promise that never resolves and rejects once the
 * program fails to start or exits. The options replace the defaults, so a caller that passes its
 * own env must spread the shared one into it.
 */
function start(program, args, options) {
  const one = spawn(program, args, { stdio: 'ignore', env, ...options })
  started.add(one)
  const gone = new Promise((_, fail) => {
    one.on('error', fail).on('exit', () => {
      started.delete(one)
      fail(new Error(`${program} has ended`))
    })
  })
  // Without this handler, an exit that nobody waits for would be an unhandled rejection and end
  // Node. Whoever awaits `gone` still gets the error.
  gone.catch(() => {})
  return { one, gone }
}

async function openWebKit() {
  // Xvfb chooses a free display and prints its number.
  const screen = start('Xvfb', ['-displayfd', '1', '-screen', '0', '1600x1200x24', '-nolisten', 'tcp'], {
    stdio: ['ignore', 'pipe', 'ignore'],
  })
  // The race makes a missing or crashed Xvfb an error instead of an endless wait.
  const [display] = await Promise.race([once(screen.one.stdout, 'data'), screen.gone])
  // Becomes XDG_CONFIG_HOME, where GTK looks for gtk-3.0/settings.ini. `close` removes it.
  const settings = mkdtempSync(join(tmpdir(), 'webkit-'))
  mkdirSync(join(settings, 'gtk-3.0'))
  writeFileSync(join(settings, 'gtk-3.0/settings.ini'), '[Settings]\ngtk-enable-animations=false\n')
  const port = await freePort()
  const driver = start('WebKitWebDriver', [`--port=${port}`], {
    env: { ...env, DISPLAY: `:${String(display).trim()}`, XDG_CONFIG_HOME: settings },
  })
  // Sends one WebDriver command and unwraps its `value`. For a failed command this holds the
  // error's name and message, which are thrown as one text.
  const ask = async (method, path, body) => {
    const answer = await fetch(`http://127.0.0.1:${port}${path}`, {
      method,
      body: body && JSON.stringify(body),
    })
    const { value } = await answer.json()
    if (!answer.ok) throw new Error(`${value.error}: ${value.message}`)
    return value
  }
  // Until the driver listens, fetch rejects. The catch turns that into "not yet", so that `until`
  // asks again.
  await until('WebKitWebDriver', () => ask('GET', '/status').catch(() => undefined))
  const { sessionId } = await ask('POST', '/session', { capabilities: { alwaysMatch: { timeouts } } })
  const session = `/session/${sessionId}`
  return {
    setSize: (width, height) => ask('POST', `${session}/window/rect`, { width, height }),
    open: (url) => ask('POST', `${session}/url`, { url }),
    back: () => ask('POST', `${session}/back`, {}),
    /** Returns the tab's handle. Call `show` before using the tab. */
    openTab: async () => (await ask('POST', `${session}/window/new`, { type: 'tab' })).handle,
    tab: () => ask('GET', `${session}/window`),
    show: (handle) => ask('POST', `${session}/window`, { handle }),
    // WebDriver treats the script as the body of a function: it reads the values from `arguments`
    // and needs `return` to give a result.
    run: (script, ...args) => ask('POST', `${session}/execute/sync`, { script, args }),
    picture: async () => Buffer.from(await ask('GET', `${session}/screenshot`), 'base64'),
    // Ends the session while the driver can still answer. A failure there is ignored, because both
    // programs are killed next anyway.
    close: async () => {
      await ask('DELETE', session).catch(() => {})
      driver.one.kill()
      screen.one.kill()
      rmSync(settings, { recursive: true, force: true, maxRetries: 5 })
    },
  }
}

async function openFirefox() {
  const profile = mkdtempSync(join(tmpdir(), 'firefox-'))
  // With port 0 Firefox chooses a free port and writes it to the file that is read below.
  const wishes = { 'marionette.port': 0, 'ui.prefersReducedMotion': 1 }
  writeFileSync(
    join(profile, 'user.js'),
    Object.entries(wishes)
      .map(([name, value]) => `user_pref("${name}", ${value});\n`)
      .join(''),
  )
  const browser = start(firefox, ['--headless', '--marionette', '--no-remote', '--profile', profile])
  const portFile = join(profile, 'MarionetteActivePort')
  // A missing file gives false and one without content yet gives 0, so both keep `until` waiting.
  const port = await until('Firefox', () => existsSync(portFile) && Number(readFileSync(portFile, 'utf8')))
  const ask = await speakMarionette(port)
  await ask('WebDriver:NewSession', {})
  await ask('WebDriver:SetTimeouts', timeouts)
  return {
    setSize: (width, height) => ask('WebDriver:SetWindowRect', { width, height }),
    open: (url) => ask('WebDriver:Navigate', { url }),
    back: () => ask('WebDriver:Back', {}),
    openTab: async () => (await ask('WebDriver:NewWindow', { type: 'tab' })).handle,
    // Marionette wraps this result in an object with `value`, as it does for scripts and
    // screenshots.
    tab: async () => (await ask('WebDriver:GetWindowHandle', {})).value,
    show: (handle) => ask('WebDriver:SwitchToWindow', { handle }),
    run: async (script, ...args) => (await ask('WebDriver:ExecuteScript', { script, args })).value,
    picture: async () =>
      Buffer.from((await ask('WebDriver:TakeScreenshot', { full: false })).value, 'base64'),
    close: async () => {
      browser.one.kill()
      // Waits for the exit, so that Firefox no longer writes to the profile while it is removed.
      // The exit arrives as a rejection, hence the catch.
      await browser.gone.catch(() => {})
      rmSync(profile, { recursive: true, force: true, maxRetries: 5 })
    },
  }
}

/**
 * Connects to Firefox. Messages have the form "LENGTH:JSON": requests [0, number, command, parameters], responses [1, number,
 * error, result].
 */
async function speakMarionette(port) {
  const socket = connect(port, '127.0.0.1')
  // Requests without a response yet, by number.
  const asked = new Map()
  let received = Buffer.alloc(0)
  socket.on('data', (data) => {
    // A chunk may hold part of a message or several messages, so the rest is kept and the loop
    // takes out whole ones.
    received = Buffer.concat([received, data])
    for (;;) {
      const colon = received.indexOf(':')
      // For `13:[1,1,null,{}]` the colon is at 2 and the message ends at 16.
      const end = colon + 1 + Number(received.subarray(0, colon))
      if (colon < 0 || received.length < end) return
      const message = JSON.parse(received.subarray(colon + 1, end))
      received = received.subarray(end)
      // The first message is a greeting, not an array.
      const [, number, error, result] = Array.isArray(message) ? message : []
      // The greeting has no number and finds no entry, so the optional calls below skip it.
      const { resolve, reject } = asked.get(number) ?? {}
      asked.delete(number)
      if (error) reject?.(new Error(`${error.error}: ${error.message}`))
      else resolve?.(result)
    }
  })
  socket.on('close', () => asked.forEach(({ reject }) => reject(new Error('Firefox has gone'))))
  await once(socket, 'connect')
  let last = 0
  return (command, parameters) =>
    new Promise((resolve, reject) => {
      asked.set(++last, { resolve, reject })
      const message = JSON.stringify([0, last, command, parameters])
      // The length counts bytes, not characters: "김" counts as 3.
      socket.write(`${Buffer.byteLength(message)}:${message}`)
    })
}

/**
 * Listening on port 0 lets the system assign a free port. The server then closes, so that the
 * driver itself can listen there.
 */
async function freePort() {
  const server = createServer().listen(0, '127.0.0.1')
  await once(server, 'listening')
  const { port } = server.address()
  server.close()
  return port
}

/**
 * Calls `check` with pauses of 50 ms until it returns something truthy, and returns that. An error
 * thrown by `check` ends the wait at once.
 */
async function until(what, check) {
  for (const end = Date.now() + START_WITHIN; Date.now() < end; await pause(50)) {
    const found = await check()
    if (found) return found
  }
  throw new Error(`${what} did not start within ${START_WITHIN / 1000} s`)
}
