import type { Page } from '@playwright/test'
import { saveTable } from './saveTable'
import { expect, test } from './server'
import { openAs } from './signIn'

async function exportMembers(page: Page, scope?: RegExp) {
  await page.getByRole('button', { name: '더보기' }).first().click()
  await page.getByText('엑셀 다운로드').click()
  const dialog = page.getByRole('dialog')
  if (scope) {
    await dialog.getByRole('combobox').click()
    await page.getByRole('option', { name: scope }).click()
  }
  const { rows } = await saveTable(page)
  await expect(dialog).toBeHidden()
  return rows
}

test('exports the members selected on two pages, and all search results', async ({ page }) => {
  await openAs(page, 'owner', '/center/A1/member')
  const names: (string | null)[] = []
  const choose = async (row: number) => {
    const line = page.locator('tbody tr').nth(row)
    await line.getByRole('checkbox').click()
    names.push(
      await line
        .getByText(/^\p{Script=Hangul}{3}$/u)
        .first()
        .textContent(),
    )
  }
  await choose(3)
  const second = page.locator('button', { hasText: /^\s*2\s*$/ })
  await second.click()
  await expect(second).toHaveAttribute('aria-current', 'page')
  await choose(0)

  const [head, ...chosen] = await exportMembers(page, /^선택한 항목/)
  expect(head).toContain('이름')
  expect(chosen.map(([name]) => name)).toEqual(names.map((name) => name?.trim()))
  const total = Number(
    (await page
      .getByText(/총 \d+명/)
      .first()
      .textContent())!.match(/총 (\d+)명/)![1],
  )
  expect(await exportMembers(page)).toHaveLength(total + 1)
})
