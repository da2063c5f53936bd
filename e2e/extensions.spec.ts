/*
 * Switches an extension off and on as the owner and watches what a colleague gets to see. Two
 * separate browser contexts are open at once, so both people stay signed in while the owner
 * changes the setting. The colleague can open the extension while it is on, and loses it from the
 * list after it is switched off.
 */
import { expect, test } from './server'
import { signIn } from './signIn'

test('an extension is found by its purpose, and employees see it while the centre has it switched on', async ({
  page,
  browser,
  baseURL,
}) => {
  await page.goto('/')
  await signIn(page)
  await page.goto('/center/A1/extensions')
  await page.getByRole('textbox', { name: '도구 검색' }).fill('사물함')
  // The extension is switched on at first. It has to be switched off before the button that starts
  // it can be tested.
  await page.getByRole('button', { name: '좌석·사물함 관리 메뉴' }).click()
  await page.getByRole('menuitem', { name: '사용 중단' }).click()
  await page.getByRole('dialog').getByRole('button', { name: '사용 중단' }).click()
  await page.getByRole('button', { name: '좌석·사물함 관리 사용 시작' }).click()
  await page.getByRole('dialog').getByRole('button', { name: '사용 시작' }).dblclick()
  await expect(page).toHaveURL(/extensions\/seat-lockers$/)

  const colleague = await (await browser.newContext({ baseURL })).newPage()
  await colleague.goto('/')
  await signIn(colleague, 'staff')
  await colleague.goto('/center/A1/extensions')
  await colleague.getByRole('button', { name: '좌석·사물함 관리 열기' }).click()
  await expect(colleague).toHaveURL(/extensions\/seat-lockers$/)

  await page.goBack()
  // Going back must bring back the search text too, so that the list is still narrowed to this
  // extension.
  await expect(page.getByRole('textbox', { name: '도구 검색' })).toHaveValue('사물함')
  await page.getByRole('button', { name: '좌석·사물함 관리 메뉴' }).click()
  await page.getByRole('menuitem', { name: '사용 중단' }).click()
  await page.getByRole('dialog').getByRole('button', { name: '사용 중단' }).dblclick()
  await expect(page.getByRole('button', { name: '좌석·사물함 관리 메뉴' })).toBeFocused()

  // Imitates the colleague returning to the window. The open page has to notice the change without
  // being reloaded.
  await colleague.evaluate(() => window.dispatchEvent(new Event('focus')))
  await expect(colleague.getByText('아직 사용을 시작하지 않았습니다.')).toBeVisible()
  await colleague.getByRole('link', { name: '확장기능' }).first().click()
  await expect(colleague.getByRole('heading', { name: '물품 관리' })).toBeVisible()
  await expect(colleague.getByRole('heading', { name: '좌석·사물함 관리' })).toBeHidden()
})
