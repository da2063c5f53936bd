// How long people wait: for the first list on a slow network, and for rows after a click in the menu; and what 200 such clicks leave in memory.
import type { CDPSession } from '@playwright/test'
import { test } from '../server'
import { openAs } from '../signIn'

/**
 * A weak 4G connection, in bytes per second. It is three times as fast as the usual 1.6 Mbit/s, because the test server sends
 * files uncompressed.
 */
const SLOW = { offline: false, latency: 150, downloadThroughput: 600_000, uploadThroughput: 94_000 }
/** The simulated phone is this many times slower than the machine. */
const PHONE = { rate: 4 }
const MENU = ['회원', '직원', '상담', '수납']
const CLICKS = 200
const ROWS = 'tbody td[data-cell=name]'

const median = (times: number[]) => Math.round(times.toSorted((a, b) => a - b)[times.length >> 1]!)

// Run the tests one after the other: side by side they would slow each other down.
test.describe.configure({ mode: 'default' })

test('the first list on a slow network', async ({ browser, home }) => {
  const times: number[] = []
  for (let visit = 0; visit < 5; visit++) {
    const page = await browser.newPage({ baseURL: home })
    await openAs(page, 'owner', '/nothing.txt')
    const devtools = await page.context().newCDPSession(page)
    await devtools.send('Network.clearBrowserCache')
    await devtools.send('Network.emulateNetworkConditions', SLOW)
    await devtools.send('Emulation.setCPUThrottlingRate', PHONE)
    await page.goto('/center/A1/member', { waitUntil: 'commit' })
    await page.locator(ROWS).first().waitFor()
    times.push(await page.evaluate(() => performance.now()))
    await page.close()
  }
  console.log(`The first list stands after ${median(times)} ms (${times.map(Math.round).join(', ')})`)
})

test('clicks in the menu', async ({ page }) => {
  await openAs(page, 'owner', '/center/A1/member')
  await page.locator(ROWS).first().waitFor()
  const devtools = await page.context().newCDPSession(page)
  const times: Record<string, number[]> = Object.fromEntries(MENU.map((name) => [name, []]))
  let before = await countMemory(devtools)
  for (let click = 0; click < CLICKS; click++) {
    // By now every list has been opened once and has filled its caches.
    if (click === 40) before = await countMemory(devtools)
    const name = MENU[(click + 1) % MENU.length]!
    const link = page.getByRole('link', { name, exact: true }).first()
    const time = await link.evaluate(async (element: HTMLElement, rows) => {
      // Ignores the rows of the previous list, which is still fading out.
      const first = () => document.querySelector(`:not([aria-hidden=true]) > ${rows}`)
      const old = first()
      const begun = performance.now()
      element.click()
      while (!first() || first() === old) await new Promise(requestAnimationFrame)
      return performance.now() - begun
    }, ROWS)
    times[name]!.push(time)
    await page.waitForLoadState('networkidle')
  }
  const after = await countMemory(devtools)
  console.table(
    Object.entries(times).map(([name, all]) => ({
      name,
      median: median(all),
      longest: Math.round(Math.max(...all)),
    })),
  )
  console.log('Memory after 40 clicks, and at the end')
  console.table([before, after])
})

async function countMemory(devtools: CDPSession) {
  await devtools.send('HeapProfiler.collectGarbage')
  const { usedSize } = await devtools.send('Runtime.getHeapUsage')
  const { nodes, jsEventListeners } = await devtools.send('Memory.getDOMCounters')
  return { megabytes: Math.round(usedSize / 1e5) / 10, elements: nodes, listeners: jsEventListeners }
}
