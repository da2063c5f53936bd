import type { Page } from '@playwright/test'
import { resolve } from 'node:path'
import { pathToFileURL } from 'node:url'

const { screensInPage } = await import(pathToFileURL(resolve('scripts/screensInPage.mjs')).href)

/**
 * Opens every screen that somebody has, as the router and the links of lists tell their addresses, and hands over each once
 * it is ready; with SCREEN set, only that one.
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
