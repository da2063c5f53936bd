import { readFile } from 'node:fs/promises'
import { expect, test } from './server'
import { openAs } from './signIn'

test("prints and saves a member's attendance card, and finds the calendar's month again", async ({
  page,
}) => {
  await page.addInitScript(() => {
    window.print = () => Object.assign(top!, { printed: [...document.images].map((image) => image.src) })
  })
  await openAs(page, 'owner', '/center/A1/member/2')
  await page.getByRole('tab', { name: '출결' }).click()
  const month = page.getByRole('heading', { name: /^\d+년 \d+월$/ }).first()
  const thisMonth = await month.innerText()
  await page.getByRole('button', { name: '이전 달' }).first().click()
  await expect(month).not.toHaveText(thisMonth)
  const lastMonth = await month.innerText()

  await page.getByRole('button', { name: '출석카드' }).click()
  const card = page.getByRole('img', { name: /출석카드 1002$/ })
  const image = await card.getAttribute('src')
  await page.getByRole('button', { name: '인쇄' }).click()
  await expect.poll(() => page.evaluate(() => (window as never)['printed'])).toEqual([image])
  const download = page.waitForEvent('download')
  await page.getByRole('button', { name: '이미지 저장' }).click()
  const file = await readFile(await (await download).path())
  expect(`data:image/png;base64,${file.toString('base64')}`).toBe(image)
  await page.keyboard.press('Escape')

  await page.getByRole('link', { name: '회원', exact: true }).first().click()
  await expect(page.getByText(/총 [1-9]\d*명/)).toBeVisible()
  await page.goBack()
  await expect(month).toHaveText(lastMonth)
})

test('a corrected record reads the same in the month, on its day and with the member', async ({ page }) => {
  await openAs(page, 'owner', '/center/A1/lesson/1/attendance')
  await page.getByRole('textbox', { name: '검색' }).fill('정하린')
  await expect(page.getByText('총 1명')).toBeVisible()
  const cell = page
    .getByRole('region', { name: '월별 출결표' })
    .getByRole('button', { name: /^정하린 / })
    .first()
  const date = /\d{4}-\d\d-\d\d/.exec((await cell.getAttribute('aria-label'))!)![0]
  await cell.click()
  const dialog = page.getByRole('dialog', { name: '출결 기록 수정' })
  await dialog.getByRole('combobox', { name: '출결 상태' }).click()
  await page.getByRole('option', { name: '지각' }).click()
  await dialog.getByRole('spinbutton').first().click()
  await page.keyboard.type('1403')
  await dialog.getByRole('button', { name: '저장' }).click()
  await expect(cell).toContainText('지각 14:03')

  await page.goto(`/center/A1/lesson/1/attendance/admin?date=${date}`)
  await expect(page.getByRole('button', { name: '정하린 현재 상태 지각' })).toBeVisible()
  await page.goto('/center/A1/member/12')
  await page.getByRole('tab', { name: '출결' }).click()
  await expect(page.getByRole('button', { name: '14:03' })).toBeVisible()
})
