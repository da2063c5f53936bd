// Opens every screen of the router in WebKit, which every browser on an iPhone uses, and in Firefox, as each role. Also tests the
// Back button on some.
// node scripts/browsers.mjs RESULTS [--only Firefox] [--as owner] [--path /center/A1/member] [--pictures DIR]
// RESULTS is the folder with the built client and local server (see check.mjs).
import { mkdirSync, writeFileSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import { parseArgs } from 'node:util'
import { clockScript } from '../tests/clock.mjs'
import { comeBack } from './returns.mjs'
import { screensInPage } from './screensInPage.mjs'
import { installedBrowsers } from './setup.mjs'
import { browsers } from './webDriver.mjs'

const { values: options, positionals } = parseArgs({
  allowPositionals: true,
  options: Object.fromEntries(['only', 'as', 'path', 'pictures'].map((name) => [name, { type: 'string' }])),
})
const results = resolve(positionals[0])
const { createLocalServer, serveBundle } = await import(
  pathToFileURL(join(results, 'local-server/index.js')).href
)
const ROLES = ['nobody', 'owner', 'teacher', 'member'].filter((role) => !options.as || options.as === role)
if (options.pictures) mkdirSync(options.pictures, { recursive: true })

const counted = { passed: 0, failed: 0 }
await Promise.all(
  installedBrowsers()
    .filter((name) => !options.only || name === options.only)
    .map(async (name) => {
      for (const role of ROLES) await visitAs(role, name)
    }),
)
writeFileSync(join(results, 'browsers.json'), JSON.stringify(counted))
console.log(`${counted.passed} screens opened, ${counted.failed} failed`)
process.exit(counted.failed ? 1 : 0)

async function visitAs(role, name) {
  const server = createLocalServer()
  const api = await server.listen()
  const pages = await serveBundle(join(results, 'dist'), api.url, true, `<script>${clockScript}</script>`)
  const tell = (path, faults) => {
    counted[faults.length ? 'failed' : 'passed']++
    if (faults.length) console.log(`✗ ${name}, ${role}: ${path}: ${faults.join(' | ')}`)
  }
  const tellOnce = (path, faults) =>
    console.log(`! ${name}, ${role}: ${path}: the first time: ${faults.join(' | ')}`)
  let browser
  /** Starts a new browser and signs in. */
  async function openAnew() {
    await browser?.close()
    browser = undefined
    browser = await browsers[name]()
    await browser.setSize(1280, 900)
    await browser.open(`${pages.url}/login`)
    if (role !== 'nobody') await run('signIn', role)
  }
  const run = (task, ...given) =>
    browser.run(`return (${screensInPage})()[arguments[0]](...arguments[1])`, task, given)
  /** Visits some screens. A browser may crash under load, so it is restarted once; a second crash is an error. */
  async function visit(some, place) {
    try {
      return await run('visitAll', some)
    } catch (error) {
      tellOnce(place, [String(error)])
      await openAnew()
      return run('visitAll', some)
    }
  }

  const doubtful = []
  let longestPdf = 0
  try {
    await openAnew()
    const patterns = options.path ? [options.path] : await run('patterns')
    // Visit many screens with each command: a command takes longer than a screen.
    const step = options.pictures ? 1 : 20
    for (let from = 0; from < patterns.length; from += step) {
      const seen = await visit(patterns.slice(from, from + step), `broken off after ${from} addresses`)
      for (const { path, pages, faults } of seen) {
        if (faults.length) doubtful.push({ path, faults })
        else tell(path, [])
        longestPdf = Math.max(longestPdf, pages)
      }
      if (!options.pictures || !seen.length) continue
      const file = `${name}-${role}${seen[0].path.replace(/\W+/g, '-')}.png`
      writeFileSync(join(options.pictures, file), await browser.picture())
    }
    // Open failed screens again, each in a new browser. Only a second failure counts, but the first is reported as well.
    for (const { path, faults } of doubtful) {
      tellOnce(path, faults)
      await openAnew()
      const [again] = await visit([path], path)
      longestPdf = Math.max(longestPdf, again?.pages ?? 0)
      tell(path, again ? again.faults : ['leads elsewhere when it is opened alone'])
    }
    if (role === 'nobody' && !options.path) await comeBack({ browser, run, pages, api, tell })
    if (role === 'teacher' && !options.path && longestPdf < 2)
      tell('contracts', ['none of several pages was read to its end'])
  } catch (error) {
    tell('broken off', [String(error)])
  } finally {
    await browser?.close()
    pages.stop()
    await api.stop()
  }
}
