import { expect, test } from './server'
import { openAs } from './signIn'

test('corrects two members within the list', async ({ page }) => {
  await openAs(page, 'owner', '/center/A1/member')
  const more = page.getByRole('button', { name: '더보기' }).first()
  await more.click()
  await page.getByText('빠른 편집').click()

  const cells = (label: string) => page.locator('table').getByRole('button', { name: `${label} 편집` })
  await cells('이름').nth(0).click()
  await page.keyboard.press('ControlOrMeta+a')
  await page.keyboard.insertText('가나다')
  await cells('전화번호').nth(1).click()
  await page.keyboard.press('ControlOrMeta+a')
  await page.keyboard.type('01012345678')
  await page.getByRole('button', { name: '변경사항 저장 · 2명' }).click()

  await expect(page.getByText('변경사항을 저장했습니다.', { exact: true }).first()).toBeVisible()
  await expect(page.locator('tbody tr').nth(0)).toContainText('가나다')
  await expect(page.locator('tbody')).toContainText('010-1234-5678')
  await expect(more).toBeFocused()
})
