// Every check of the repository in one command: `npm test`, or only some of them: `npm test -- types unit`.
import { spawn } from 'node:child_process'
import { mkdirSync, readFileSync, rmSync } from 'node:fs'
import { totalmem } from 'node:os'
import { fileURLToPath } from 'node:url'
import { installBrowser, installDesktopPackages, installOtherBrowsers, installPackages } from './setup.mjs'

const root = fileURLToPath(new URL('..', import.meta.url))
const results = 'node_modules/.cache/checks'
/**
 * Settings of the tested bundle. The browser journeys replace the address by their own server's, and may
 * open the shop.
 */
const api = {
  VITE_API_BASE_URL: 'http://api.invalid/api',
  VITE_BUILD_TARGET: '',
  VITE_SHOP_PAUSED: 'unless-a-journey-opens-it',
  ...JSON.parse(readFileSync(`${root}/local-server/seller.json`, 'utf8')),
}
const bundle = `${results}/dist`
/** Below 12 GB of memory, the two largest checks, types and unit, run one after the other. */
const isSmallMachine = totalmem() < 12e9

const counted = {
  unit: () => {
    const { numPassedTests, numFailedTests, numFailedTestSuites } = report('unit.json')
    return [numPassedTests, numFailedTests || numFailedTestSuites]
  },
  journeys: () => {
    const { expected, flaky, unexpected } = report('journeys.json').stats
    return [expected + flaky, unexpected]
  },
  browsers: () => {
    const { passed: opened, failed: broken } = report('browsers.json')
    return [opened, broken]
  },
}
const checks = {
  build: { command: `vite build --outDir ${bundle} --emptyOutDir`, env: api },
  server: {
    command: `vite build --ssr local-server/index.ts --outDir ${results}/local-server`,
    after: 'build',
  },
  types: { command: 'vue-tsc --noEmit', after: 'build' },
  desktop: { command: 'tsc --noEmit --project desktop' },
  lint: { commands: ['oxlint', 'eslint .'] },
  format: { command: 'oxfmt --check .' },
  unit: {
    // Seven workers, also on machines with fewer cores: the more test files a worker runs, the more memory it needs.
    command: `vitest run --maxWorkers 7 --reporter=dot --silent=passed-only --reporter=json --outputFile.json=${results}/unit.json`,
    // A small heap makes each worker free memory sooner. With 750 MB, some run out of it.
    env: { NODE_OPTIONS: '--max-old-space-size=1500' },
    after: 'build',
  },
  size: { command: `node scripts/entry-size.mjs ${bundle} --max-js 128`, after: 'build' },
  journeys: {
    command: `node desktop/build.mjs ${results}/desktop --chromium && playwright test`,
    env: { PLAYWRIGHT_JSON_OUTPUT_NAME: `${results}/journeys.json` },
    after: 'server',
  },
  browsers: { command: `node scripts/browsers.mjs ${results}`, after: 'server' },
}

const asked = process.argv.slice(2)
const unknown = asked.filter((name) => !(name in checks))
if (unknown.length) {
  console.error(`No such check: ${unknown.join(', ')}. There are: ${Object.keys(checks).join(', ')}`)
  process.exit(1)
}
const needs = (one, name) => !!one && (one === name || needs(checks[one].after, name))
const isAsked = (name) => !asked.length || asked.some((one) => needs(one, name))

installPackages()
if (isAsked('desktop')) installDesktopPackages()
if (isAsked('journeys')) installBrowser()
const notice = isAsked('browsers') ? installOtherBrowsers() : ''
rmSync(`${root}/${results}`, { recursive: true, force: true })
mkdirSync(`${root}/${results}`, { recursive: true })

let [passed, failed] = [0, 0]
const broken = []
const running = {}
const start = (name) => (running[name] ??= run(name))
await Promise.all(Object.keys(checks).filter(isAsked).map(start))
if (notice) console.log(`\n!!! ${notice}\n`)
for (const name of broken) console.log(`✗ ${name} failed. It alone: npm test -- ${name}`)
console.log(`${passed} passed, ${failed} failed`)
process.exit(failed ? 1 : 0)

async function run(name) {
  const { command, commands = [command], env, after } = checks[name]
  if (after && !(await start(after))) {
    failed++
    console.log(`✗ ${name}: not run, because ${after} failed`)
    return false
  }
  if (name === 'unit' && isSmallMachine && isAsked('types')) await start('types')
  const begun = Date.now()
  // Run all commands even if the first one fails, to report everything at once.
  const runs = []
  for (const one of commands) runs.push(await shell(one, env))
  const output = runs.map((run) => run.output).join('')
  const [good, bad] = tally(name, Math.max(...runs.map(({ code }) => code)))
  passed += good
  failed += bad
  console.log(`${bad ? '✗' : '✓'} ${name}: ${((Date.now() - begun) / 1000).toFixed(0)} s`)
  if (bad) broken.push(name)
  // "size" and "browsers" print useful results even if they pass.
  if (bad || name === 'size' || name === 'browsers') console.log(failuresIn(output))
  return !bad
}

/** Returns the output from the first failure on: the unit tests print much before it. */
function failuresIn(output) {
  const first = output.search(/⎯[^\n⎯]*(Failed|Unhandled) /)
  return output.slice(Math.max(first, 0)).trimEnd()
}

/**
 * Returns how many tests of a check passed and failed. A check without a report counts as one test. A runner that ended with an
 * error counts as failed, whatever its report says.
 */
function tally(name, code) {
  if (!counted[name]) return code ? [0, 1] : [1, 0]
  try {
    const [good, bad] = counted[name]()
    return [good, bad || (code ? 1 : 0)]
  } catch {
    return [0, 1]
  }
}

function report(file) {
  return JSON.parse(readFileSync(`${root}/${results}/${file}`, 'utf8'))
}

function shell(command, env) {
  const path = `${root}/node_modules/.bin:${process.env.PATH}`
  const child = spawn(command, { cwd: root, shell: true, env: { ...process.env, ...env, PATH: path } })
  let output = ''
  for (const stream of [child.stdout, child.stderr]) stream.on('data', (text) => (output += text))
  return new Promise((done) => child.on('close', (code) => done({ code: code ?? 1, output })))
}
