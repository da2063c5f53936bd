import { bare, print } from './print'
import { expect, test } from './server'
import { openAs } from './signIn'

for (const [what, path, ...chosen] of [
  ["a lesson's month", 'lesson/2/attendance', '초등부'],
  ['a list of many columns', 'payment', '기간제'],
  ['a table of scores', 'extensions/grade-management/1', '12월 학력 평가'],
])
  test(`${what} is whole on paper, and says what it is`, async ({ page }) => {
    await page.addInitScript(() => localStorage.setItem('nm-theme', 'dark'))
    await openAs(page, 'owner', `/center/A1/${path}`)
    const names = page.locator('tbody :is(td[data-cell=name] .record-link, th b)')
    await names.first().waitFor()
    const title = page.getByRole('heading', { level: 1 })
    const lastColumn = page.locator('thead th:not([data-cell=actions])').last()
    const texts = await Promise.all(
      [title, names.first(), names.last(), lastColumn].map((one) => one.innerText()),
    )

    const sheets = await print(page)
    for (const text of ['한빛 태권도', ...chosen, ...texts]) expect(sheets.join('')).toContain(bare(text))
    for (const sheet of sheets) expect(sheet).toContain(bare(texts.at(-1)!))
    await expect(page.locator('html:not([data-lying-paper])')).toHaveAttribute('data-theme', 'dark')
  })
