import type { Page } from '@playwright/test'

export const PIN = '482913'

/** Starts a kiosk from the list of lessons and returns its window. */
export async function startKiosk(page: Page) {
  await page.getByRole('article', { name: '초등부' }).getByRole('button', { name: '출결' }).click()
  await page.getByRole('menuitem', { name: '번호입력 출결' }).click()
  await page.getByLabel('관리자 PIN').fill(PIN)
  const opened = page.waitForEvent('popup')
  await page.getByRole('button', { name: '적용' }).click()
  return opened
}
