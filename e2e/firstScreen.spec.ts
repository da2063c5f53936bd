import { readFileSync } from 'node:fs'
import { gzipSync } from 'node:zlib'
import { expect, test } from './server'
import { openAs } from './signIn'

const BUNDLE = 'node_modules/.cache/checks/dist'
const kilobytes = (file: string) => gzipSync(readFileSync(BUNDLE + file), { level: 9 }).length / 1000

/** Every list inherits what the first one needs: a new import that reaches them all shows here. */
test('the first list of a centre stands with few scripts', async ({ page }) => {
  await page.addInitScript(() => {
    // What is fetched once the rows stand makes nobody wait.
    const watch = new MutationObserver(() => {
      if (!document.querySelector('tbody tr td')) return
      performance.mark('rows')
      watch.disconnect()
    })
    watch.observe(document, { childList: true, subtree: true })
  })
  await openAs(page, 'owner', '/center/A1/member')
  await expect(page.locator('tbody tr').first()).toBeVisible()
  const scripts = await page.evaluate(() => {
    const [rows] = performance.getEntriesByName('rows')
    return performance
      .getEntriesByType('resource')
      .filter(({ name, startTime }) => name.endsWith('.js') && startTime < rows!.startTime)
      .map(({ name }) => new URL(name).pathname)
  })
  const files = new Set(scripts)
  const size = [...files].reduce((sum, file) => sum + kilobytes(file), 0)
  expect(files.size, 'files').toBeLessThanOrEqual(20)
  expect(Math.round(size), 'KB of JavaScript').toBeLessThanOrEqual(300)
})
