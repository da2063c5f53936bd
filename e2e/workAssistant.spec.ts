import { members } from '../local-server/tables/members'
import { bare, print } from './print'
import { expect, test } from './server'
import { openAs } from './signIn'

test('the assistant records that a member came late, and shows the result', async ({ page }) => {
  await openAs(page, 'owner', '/center/A1/member')
  const opener = page.getByRole('button', { name: '오르베나 AI' })
  await opener.click()
  const question = page.getByLabel('질문 또는 업무 요청')
  await expect(question).toBeFocused()

  // Keys pressed while a syllable is being composed neither send the text nor close the dialog.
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

test('prints a complete list of the assistant, and updates the screen behind it', async ({
  page,
  server,
}) => {
  await openAs(page, 'owner', '/center/A1/member')
  const ask = async (text: string) => {
    await page.getByLabel('질문 또는 업무 요청').fill(text)
    await page.getByRole('button', { name: '요청하기' }).click()
  }
  await page.getByRole('button', { name: '오르베나 AI' }).click()
  await ask('회원 목록')
  const rows = page.getByRole('article', { name: '오르베나 AI 답변' }).getByRole('listitem')
  await expect(rows).toHaveCount(50)
  const phone = /01[\d-]+/.exec(await rows.last().innerText())![0]
  expect((await print(page)).join('')).toContain(bare(phone))

  await ask('회원 메모 추가')
  server.world.rows(members, 'A1').rows[0]!.name = '김바뀜'
  await page.getByRole('button', { name: '확인 후 저장' }).click()
  await page.getByText('메모를 추가했습니다.').waitFor()
  await page.keyboard.press('Escape')
  await expect(page.getByRole('row', { name: /김바뀜/ })).toBeVisible()
})
