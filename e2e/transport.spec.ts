import { expect, test } from './server'
import { openAs } from './signIn'

test('passengers move to a new bus together, and every screen shows the same', async ({ page }) => {
  await openAs(page, 'owner', '/center/A1/transport/plans')
  const dialog = page.getByRole('dialog')
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click()
  const choose = async (field: string, entry: string | RegExp) => {
    const list = dialog.getByRole('combobox', { name: field, exact: true })
    await list.selectOption(await list.getByRole('option', { name: entry }).innerText())
  }

  await press('차량 등록')
  await dialog.getByLabel('차량명').fill('4호차')
  await dialog.getByRole('button', { name: '저장' }).click()
  await dialog.getByRole('button', { name: '운행 시간 등록' }).click()
  await press('탑승 추가')
  await dialog.getByRole('spinbutton').first().pressSequentially('1510')
  await dialog.getByRole('button', { name: '추가' }).click()
  await expect(page.getByText('총 1개')).toBeVisible()

  // Choose a Monday time and use it for the whole week.
  await page.goto('/center/A1/transport/vehicles/4')
  await press('탑승자 등록')
  await dialog.getByRole('combobox', { name: '회원 선택' }).click()
  await page.getByRole('option', { name: /1002$/ }).click()
  await choose('월요일 탑승 시간대', /15:10/)
  await dialog.getByLabel('월요일 탑승 위치').fill('시청 앞')
  for (const day of '화수목금토일') await dialog.getByRole('checkbox', { name: day, exact: true }).check()
  await dialog.getByRole('button', { name: '적용' }).click()
  await dialog.getByRole('button', { name: '등록' }).click()
  await expect(dialog).toHaveCount(0)
  await page.getByRole('tab', { name: '금요일' }).click()
  await expect(page.getByRole('row', { name: /한하은/ })).toContainText('시청 앞')

  await page.goto('/center/A1/transport/vehicles/1')
  await page.getByRole('checkbox', { name: '황소율 선택' }).check()
  await page.getByRole('checkbox', { name: '신채원 선택' }).check()
  await press('일괄 처리')
  await page.getByRole('menuitem', { name: '차량 변경' }).click()
  await choose('차량', '4호차')
  await choose('회차', /15:10/)
  await dialog.getByRole('button', { name: '적용' }).click()
  await expect(page.getByText('2건 변경 완료', { exact: true })).toBeVisible()
  await expect(page.getByRole('row', { name: /황소율/ })).toContainText('4호차')

  await page.goto('/center/A1/transport/vehicles/4')
  await page.getByRole('checkbox', { name: '현재 페이지 전체 선택' }).check()
  await press('일괄 처리')
  await page.getByRole('menuitem', { name: '문자 보내기' }).click()
  await expect(page).toHaveURL(/notification/)
  await expect(page.getByText('3 / 1000')).toBeVisible()

  await page.goto('/center/A1/member/2')
  await page.getByRole('tab', { name: '차량' }).click()
  await expect(page.getByText('시청 앞').first()).toBeVisible()
  await page.goto('/center/A1/transport/today')
  await page.getByRole('combobox', { name: '차량' }).click()
  await page.getByRole('option', { name: '4호차' }).click()
  await expect(page.getByText('한하은')).toBeVisible()
})
