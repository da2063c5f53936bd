import { formRequests } from '../local-server/tables/documentForms'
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

test('the first tap below a field counts while its last syllable is still being typed', async ({
  browser,
  baseURL,
  server,
}) => {
  const phone = await browser.newContext({
    baseURL,
    viewport: { width: 390, height: 740 },
    isMobile: true,
    hasTouch: true,
  })
  const page = await phone.newPage()
  await page.goto(server.world.rows(formRequests, 'A1').get(1).public_path!)
  await page.getByRole('button', { name: '작성 시작' }).tap()
  await page.getByLabel('주 연락처', { exact: true }).fill('010-2222-3333')
  const name = page.getByLabel('회원 이름')
  await name.tap()
  const keyboard = await phone.newCDPSession(page)
  await keyboard.send('Input.imeSetComposition', { text: '윤', selectionStart: 1, selectionEnd: 1 })
  const next = page.getByRole('button', { name: '다음' })
  await next.scrollIntoViewIfNeeded()
  await expect(name).not.toBeInViewport()
  await next.tap()
  await expect(page.getByText('2 / 3단계')).toBeVisible()
  await phone.close()
})
