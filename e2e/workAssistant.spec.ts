import { expect, test } from './server'
import { openAs } from './signIn'

test('has the assistant record a late member, and sees the result', async ({ page }) => {
  await openAs(page, 'owner', '/center/A1/member')
  const opener = page.getByRole('button', { name: '오르베나 AI' })
  await opener.click()
  const question = page.getByLabel('질문 또는 업무 요청')
  await expect(question).toBeFocused()

  // A syllable that is still being composed is neither sent nor does it close the dialog.
  const keyboard = await page.context().newCDPSession(page)
  await keyboard.send('Input.imeSetComposition', { text: '지', selectionStart: 1, selectionEnd: 1 })
  await page.keyboard.press('Escape')
  await keyboard.send('Input.insertText', { text: '지각 처리해줘' })
  await page.keyboard.press('Enter')

  const answer = page.getByRole('article', { name: '오르베나 AI 답변' }).last()
  await answer.getByRole('button').first().click()
  await answer.getByRole('button', { name: '확인 후 저장' }).click()
  await answer.getByRole('button', { name: '처리 내역 보기' }).click()
  await expect(page).toHaveURL(/\/center\/A1\/lesson$/)
  await expect(question).toBeHidden()
})
