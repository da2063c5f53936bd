import type { Page } from '@playwright/test'
import { expect } from './server'

/** Sets a filter of a list, and waits until the filter panel no longer covers the list. */
export async function filterBy(page: Page, field: string, choice: string) {
  await page.getByRole('button', { name: '필터' }).click()
  const panel = page.getByRole('region', { name: '필터' })
  await panel.getByRole('combobox', { name: field }).click()
  await page.getByRole('option', { name: choice }).click()
  await panel.getByRole('button', { name: '닫기' }).click()
  await expect(panel).toHaveCount(0)
}
