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
