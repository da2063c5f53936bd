// How much a list of 10,000 rows works for a keystroke or a click: the longest task of the page in ms, which stays below 100.
import { build, preview } from 'vite'
import { expect, test } from '@playwright/test'

const ROWS = 10_000
const REPEATS = 8
const outDir = 'node_modules/.cache/gallery'

test('a table of the gallery', async ({ browser, page }) => {
  process.env.VITE_API_BASE_URL = 'http://api.invalid/api'
  const rolldownOptions = { input: 'gallery/index.html' }
  await build({
    logLevel: 'error',
    build: { outDir, emptyOutDir: true, chunkSizeWarningLimit: 1e6, rolldownOptions },
  })
  const server = await preview({ logLevel: 'error', build: { outDir }, preview: { host: '127.0.0.1' } })
  await page.setViewportSize({ width: 1440, height: 900 })
  await page.goto(`${server.resolvedUrls!.local[0]}gallery/index.html?rows=${ROWS}#lists`)

  const list = page.locator('figure').first()
  const search = list.getByRole('textbox', { name: '검색' }).locator('visible=true')
  const press = (name: string) => () => list.getByRole('button', { name }).click()
  const steps: Record<string, () => Promise<void>> = {
    'type 김': () => page.keyboard.insertText('김'),
    'type 하': () => page.keyboard.insertText('하'),
    'clear the search': () => search.fill(''),
    'sort by phone': press('전화번호 정렬'),
    'sort by name': press('이름 정렬'),
    'next page': press('다음 페이지'),
    'tick a row': () => list.locator('tbody input').first().click(),
  }
  await list.locator('tbody tr').nth(4).waitFor()

  const devtools = await browser.newBrowserCDPSession()
  const found = Object.keys(steps).map((step) => ({ step, times: [] as number[] }))
  for (let round = 0; round <= REPEATS; round++) {
    await search.focus()
    for (const { step, times } of found) {
      const longest = await longestTask(steps[step]!)
      // The first round also compiles the code.
      if (round) times.push(longest)
    }
  }
  await server.close()
  const report = found.map(({ step, times }) => {
    const sorted = times.toSorted((a, b) => a - b)
    return { step, median: sorted[REPEATS / 2]!, p75: sorted[(REPEATS * 3) / 4], worst: sorted.at(-1) }
  })
  console.table(report)
  for (const { step, median } of report) expect(median, step).toBeLessThan(100)

  /**
   * Returns the longest task of the page's main thread, in milliseconds of processor time, which other
   * programs hardly affect.
   */
  async function longestTask(run: () => Promise<void>) {
    const events: TraceEvent[] = []
    const collect = ({ value }: { value: object[] }) => events.push(...(value as TraceEvent[]))
    devtools.on('Tracing.dataCollected', collect)
    const traceConfig = { includedCategories: ['toplevel', '__metadata'] }
    await devtools.send('Tracing.start', { transferMode: 'ReportEvents', traceConfig })
    await run()
    // The search begins a moment after the last letter.
    await page.waitForTimeout(500)
    const complete = new Promise((resolve) => devtools.once('Tracing.tracingComplete', resolve))
    await devtools.send('Tracing.end')
    await complete
    devtools.off('Tracing.dataCollected', collect)
    const threadOf = ({ pid, tid }: TraceEvent) => `${pid}:${tid}`
    const main = new Set(events.filter(({ args }) => args?.name === 'CrRendererMain').map(threadOf))
    const times = events
      .filter((one) => one.ph === 'X' && main.has(threadOf(one)))
      .map(({ tdur }) => tdur ?? 0)
    return Math.round(Math.max(0, ...times) / 1000)
  }
})

interface TraceEvent {
  pid: number
  tid: number
  ph: string
  /** Processor time in microseconds. */
  tdur?: number
  args?: { name?: string }
}
