import { expect, test } from './server'
import { openAs } from './signIn'

test('the syllable being typed is searched for, and a click on what was found keeps it', async ({ page }) => {
  const keyboard = await page.context().newCDPSession(page)
  const compose = async (...steps: string[]) => {
    for (const text of steps)
      await keyboard.send('Input.imeSetComposition', { text, selectionStart: 1, selectionEnd: 1 })
  }
  const options = page.getByRole('listbox').getByRole('option')

  await openAs(page, 'owner', '/center/A1/member/1/edit')
  await page.getByRole('combobox', { name: '태그' }).click()
  const tags = page.getByPlaceholder('태그 검색')
  await tags.click()
  // "옺" is on the way to "오전" and found nowhere.
  await compose('ㅇ', '오', '옺')
  await expect(options).toHaveText(['오전반'])
  await options.hover()
  await expect(tags).toHaveValue('옺')
  // On Windows, pressing the mouse button ends the syllable first.
  const clickAs = async (text: string) => {
    await keyboard.send('Input.insertText', { text })
    await page.mouse.down()
    await page.mouse.up()
  }
  await clickAs('옺')
  await expect(page.getByRole('option', { name: '오전반', selected: true })).toBeVisible()

  // A click beside the list ends the syllable after it has closed the list, and must not open it again.
  await tags.click()
  await compose('ㅇ', '오')
  await expect(options).toHaveText(['오전반'])
  await page.getByRole('heading').first().click()
  await expect(options).toHaveCount(0)

  await page.goto('/center/A1/payment/create')
  const member = page.getByRole('combobox', { name: '회원 선택' })
  await member.click()
  await compose('ㅇ', '유', '윤')
  await expect(options.first()).toContainText('윤')
  const last = options.last()
  const name = await last.locator('[title]').innerText()
  await last.hover()
  await expect(member).toHaveValue('윤')
  await clickAs('윤')
  await expect(member).toHaveValue(new RegExp(`^${name} `))
})
