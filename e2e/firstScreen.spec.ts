import { gzipSync } from 'node:zlib'
import type { Response } from '@playwright/test'
import { expect, test } from './server'
import { openAs } from './signIn'

/** Every list inherits what the first one needs: a new import that reaches them all shows here. */
test('the first list of a centre stands with few scripts', async ({ page }) => {
  await openAs(page, 'owner', '/center/A1/member')
  await expect(page.locator('tbody tr').first()).toBeVisible()
  const scripts: Response[] = []
  const collect = (answer: Response) => answer.request().resourceType() === 'script' && scripts.push(answer)
  page.on('response', collect)
  await page.reload()
  await expect(page.locator('tbody tr').first()).toBeVisible()
  page.off('response', collect)

  const bodies = await Promise.all(scripts.map((answer) => answer.body()))
  const kilobytes = bodies.reduce((sum, body) => sum + gzipSync(body, { level: 9 }).length / 1000, 0)
  expect(scripts.length, 'files').toBeLessThanOrEqual(20)
  expect(Math.round(kilobytes), 'KB of JavaScript').toBeLessThanOrEqual(300)
})
