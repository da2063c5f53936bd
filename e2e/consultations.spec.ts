import { consultations } from '../local-server/tables/consultations'
import { expect, test } from './server'
import { signIn } from './signIn'

test('records a talk with a prospect, corrects it and marks it as held', async ({ page }) => {
  await page.goto('/')
  await signIn(page)
  await page.goto('/center/A1/consultation')
  await page.getByRole('link', { name: '상담 등록' }).click()

  await page.getByRole('combobox', { name: '회원 선택' }).fill('류도윤')
  await page.getByRole('option', { name: '류도윤' }).click()
  await page.getByRole('button', { name: '태그', exact: true }).click()
  await page.getByRole('option', { name: '신규 상담' }).click()
  await page.keyboard.press('Escape')
  const content = page.getByRole('textbox', { name: '상담 내용' })
  await content.click()
  await page.getByRole('button', { name: '굵게' }).click()
  await page.keyboard.insertText('체험 수업')
  await page.getByRole('button', { name: '저장' }).dblclick()

  const dialog = page.getByRole('dialog', { name: '상담 내용' })
  await expect(dialog.locator('strong')).toHaveText('체험 수업')
  await expect(page).toHaveURL(/\/consultation$/)
  await dialog.getByRole('button', { name: '수정' }).click()
  await page.getByRole('radio', { name: '상담 완료' }).click()
  await content.press('End')
  await page.keyboard.insertText(' 만족')
  await page.getByRole('button', { name: '수정' }).click()
  await expect(dialog.locator('strong')).toHaveText('체험 수업 만족')
  await expect(dialog).toContainText('상담 완료')

  await dialog.getByRole('button', { name: '닫기' }).click()
  await page.getByRole('textbox', { name: '검색' }).fill('체험 수업 만족')
  await expect(page.getByText('총 1건')).toBeVisible()
})

test('shows of a consultation only what is text', async ({ page, server }) => {
  const hostile =
    '<p id="app" onclick="window.hit=1">상담 <mark>예정</mark></p><img src="x" onerror="window.hit=1"><form><input name="password"></form><a href="javascript:window.hit=1">링크</a>'
  server.world.rows(consultations, 'A1').change(1, { content: hostile })
  await page.goto('/')
  await signIn(page)
  await page.goto('/center/A1/consultation?consultation=1')
  const text = page.getByRole('dialog').locator('.rich-text')
  await expect(text.locator('mark')).toHaveText('예정')
  expect(await text.innerHTML()).toBe('<p>상담 <mark>예정</mark></p><img src="x"><a>링크</a>')
  expect(await page.evaluate(() => 'hit' in window)).toBe(false)
})
