import { readFileSync } from 'node:fs'
import { gzipSync } from 'node:zlib'
import { expect, test } from './server'
import { openAs } from './signIn'

const BUNDLE = 'node_modules/.cache/checks/dist'
const kilobytes = (file: string) => gzipSync(readFileSync(BUNDLE + file), { level: 9 }).length / 1000

/**
 * Limits the scripts that a first screen needs, because every new import makes it slower. One list stands for
 * all lists: they share their scripts.
 */
for (const { name, address, content } of [
  { name: 'list', address: '/center/A1/member', content: 'tbody tr td' },
  {
    name: 'dashboard',
    address: '/center/A1/dashboard',
    content: '[data-page-area] li button',
  },
])
  test(`the first ${name} of a centre needs few scripts`, async ({ page }) => {
    await page.addInitScript((selector) => {
      // Ignore files that are loaded after the content is shown: nobody waits for them.
      const watch = new MutationObserver(() => {
        if (!document.querySelector(selector)) return
        performance.mark('content')
        watch.disconnect()
      })
      watch.observe(document, { childList: true, subtree: true })
    }, content)
    await openAs(page, 'owner', address)
    await expect(page.locator(content).first()).toBeVisible()
    const scripts = await page.evaluate(() => {
      const [shown] = performance.getEntriesByName('content')
      return performance
        .getEntriesByType('resource')
        .filter(({ name, startTime }) => name.endsWith('.js') && startTime < shown!.startTime)
        .map(({ name }) => new URL(name).pathname)
    })
    const files = new Set(scripts)
    const size = [...files].reduce((sum, file) => sum + kilobytes(file), 0)
    expect(files.size, 'files').toBeLessThanOrEqual(20)
    expect(Math.round(size), 'KB of JavaScript').toBeLessThanOrEqual(285)
  })
