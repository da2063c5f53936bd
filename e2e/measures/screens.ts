import type { Page } from '@playwright/test'
import { resolve } from 'node:path'
import { pathToFileURL } from 'node:url'

const { screensInPage } = await import(pathToFileURL(resolve('scripts/screensInPage.mjs')).href)

/**
 * Opens every screen of a role and yields its address once it has loaded. The addresses come from the router and from the links
 * in lists. With SCREEN set, opens only that one.
 */
export async function* everyScreen(page: Page, role: string) {
  const run = (task: string, ...given: unknown[]) =>
    page.evaluate(`(${screensInPage})().${task}(...${JSON.stringify(given)})`) as Promise<any>
  await page.goto('/login')
  await run('signIn', role)
  const patterns: string[] = process.env.SCREEN ? [process.env.SCREEN] : await run('patterns')
  for (const pattern of patterns) {
    const [seen] = await run('visitAll', [pattern])
    if (seen) yield seen.path as string
  }
}
