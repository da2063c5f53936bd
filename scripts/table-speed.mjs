// How much a list works for a keystroke or a click: `node scripts/table-speed.mjs [rows]`, 10,000 by default.
// Counts processor time of the page's main thread, so that other programs matter little. Hold: the longest task under 100 ms.
import { execFileSync } from 'node:child_process'
import { chromium } from '@playwright/test'
import { build, preview } from 'vite'
import { installBrowser, installPackages } from './setup.mjs'

/**
 * Keep this a multiple of 4, because the report uses REPEATS / 2 and REPEATS * 3 / 4 as indexes.
 * With 8 sorted times these are 4 and 6.
 */
const REPEATS = 8
const rows = Number(process.argv[2] ?? 10_000)
const outDir = 'node_modules/.cache/gallery'

installPackages()
installBrowser()
// Must be set before the build, which puts VITE_ variables into the page's code. Names under
// .invalid never resolve, so a request to this address reaches no server.
process.env.VITE_API_BASE_URL = 'http://api.invalid/api'
const options = {
  outDir,
  emptyOutDir: true,
  chunkSizeWarningLimit: 1e6,
  rolldownOptions: { input: 'gallery/index.html' },
}
await build({ logLevel: 'error', build: options })
const server = await preview({
  logLevel: 'error',
  build: { outDir },
  preview: { host: '127.0.0.1', port: 4199 },
})
/**
 * CHROMIUM takes precedence over the search. If the shell finds neither program, its command fails
 * and execFileSync throws.
 */
const executablePath =
  process.env.CHROMIUM ??
  execFileSync('sh', ['-c', 'command -v chromium-headless-shell || command -v chromium'], {
    encoding: 'utf8',
  }).trim()
const browser = await chromium.launch({ executablePath })
const page = await browser.newPage({ viewport: { width: 1440, height: 900 }, locale: 'ko-KR' })
await page.goto(`${server.resolvedUrls.local[0]}gallery/index.html?rows=${rows}#lists`)

const list = page.locator('figure').first()
const search = list.getByRole('textbox', { name: '검색' }).locator('visible=true')
// Waits for the fifth row, so that measuring starts with a rendered list.
await list.locator('tbody tr').nth(4).waitFor()
await search.focus()
/**
 * The steps share one page, and each starts from the state that the one before has left. The
 * typing steps write to whatever has the focus, while the others look up their own target.
 */
const steps = {
  'type 김': () => page.keyboard.insertText('김'),
  'type 하': () => page.keyboard.insertText('하'),
  'clear search': () => search.fill(''),
  'sort by phone': () => list.getByRole('button', { name: '전화번호 정렬' }).click(),
  'sort by name': () => list.getByRole('button', { name: '이름 정렬' }).click(),
  'next page': () => list.getByRole('button', { name: '다음 페이지' }).click(),
  'tick a row': () => list.locator('tbody input').first().click(),
}
const found = Object.fromEntries(Object.keys(steps).map((name) => [name, []]))
const session = await browser.newBrowserCDPSession()
// Runs nine rounds and records eight, since round 0 is left out.
for (let i = 0; i <= REPEATS; i++)
  for (const [name, run] of Object.entries(steps)) {
    const longest = await longestTask(run)
    // The first round also compiles the code.
    if (i) found[name].push(longest)
    if (name === 'clear search') await search.focus()
  }
const report = Object.entries(found).map(([name, times]) => {
  const sorted = times.toSorted((a, b) => a - b)
  return { step: name, median: sorted[REPEATS / 2], p75: sorted[(REPEATS * 3) / 4], worst: sorted.at(-1) }
})
console.log(`Longest main-thread task in ms, ${rows} rows`)
console.table(report)
await browser.close()
await server.close()

/**
 * Traces the browser during one step and returns its longest main-thread task in whole
 * milliseconds. Calls must not overlap, because they share one session and one trace.
 */
async function longestTask(run) {
  const events = []
  const collect = ({ value }) => events.push(...value)
  session.on('Tracing.dataCollected', collect)
  const includedCategories = ['toplevel', '__metadata']
  await session.send('Tracing.start', { transferMode: 'ReportEvents', traceConfig: { includedCategories } })
  await run()
  // Keeps tracing for half a second, so that work which the step only sets off, such as delayed
  // rendering, is counted too.
  await page.waitForTimeout(500)
  // Listens before the trace is ended, so that the event can't be missed. The collected data is
  // complete only when it arrives.
  const complete = new Promise((resolve) => session.once('Tracing.tracingComplete', resolve))
  await session.send('Tracing.end')
  await complete
  session.off('Tracing.dataCollected', collect)
  // Thread names come as metadata events, which is why that category is traced. The process is
  // part of the key, because a thread number alone may not be unique.
  const main = new Set(
    events.filter((e) => e.args?.name === 'CrRendererMain').map((e) => `${e.pid}:${e.tid}`),
  )
  // Phase X marks events that have a duration, and tdur is their processor time in microseconds:
  // 47,300 gives 47. The 0 below covers a step without any such task.
  const tasks = events.filter((e) => e.ph === 'X' && e.tdur && main.has(`${e.pid}:${e.tid}`))
  return Math.round(Math.max(0, ...tasks.map((e) => e.tdur)) / 1000)
}
