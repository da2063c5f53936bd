import type { Page } from '@playwright/test'
import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs'
import { expect, test } from './server'
import { openAs } from './signIn'

const bare = (text: string) => text.replace(/\s/g, '')

/** The text of each sheet, without what lies beyond its edges. */
async function print(page: Page) {
  const pdf = await getDocument({ data: new Uint8Array(await page.pdf({ format: 'A4' })) }).promise
  const sheets = Array.from({ length: pdf.numPages }, async (_, at) => {
    const sheet = await pdf.getPage(at + 1)
    const [, , width, height] = sheet.view as [number, number, number, number]
    const { items } = await sheet.getTextContent()
    const words = items.filter((item) => 'str' in item)
    const isSeen = ([left, bottom]: number[], length: number) =>
      left! >= 0 && left! + length <= width && bottom! >= 0 && bottom! <= height
    return bare(
      words
        .filter((word) => isSeen(word.transform.slice(4), word.width))
        .map(({ str }) => str)
        .join(''),
    )
  })
  return Promise.all(sheets)
}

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
