import { inventoryAssignments, inventoryItems } from '../local-server/tables/inventory'
import { expect, test } from './server'
import { openAs } from './signIn'

test('books are received, handed out to a whole lesson, and one is returned damaged', async ({
  page,
  server,
}) => {
  const book = () => server.world.rows(inventoryItems, 'A1').get(4)
  const stored = () => book().balances.find(({ location }) => location === '창고')!
  const dialog = page.getByRole('dialog')
  const before = stored().available
  await openAs(page, 'owner', '/center/A1/extensions/inventory')
  await page.getByRole('textbox', { name: '물품·내역 검색' }).fill('피아노 기초 교재')
  const row = page.getByRole('row', { name: /^피아노 기초 교재 1권/ }).first()
  await row.getByRole('button', { name: '상세·처리' }).click()
  await dialog.getByRole('button', { name: '입고' }).click()
  await dialog.getByRole('spinbutton', { name: '처리 수량' }).fill('100')
  await dialog.getByRole('combobox', { name: '처리할 보관 위치' }).fill('')
  await page.getByRole('option', { name: '창고' }).click()
  await dialog.getByRole('button', { name: '입고 처리' }).dblclick()
  await expect(page.getByText('입고 처리를 완료했습니다.', { exact: true })).toBeVisible()
  expect(stored().available).toBe(before + 100)

  await expect(row.getByRole('button', { name: '상세·처리' })).toBeFocused()
  await row.getByRole('button', { name: '상세·처리' }).click()
  await dialog.getByRole('button', { name: '대여', exact: true }).click()
  await dialog.getByRole('combobox', { name: '대상 수업' }).click()
  await page.getByRole('option').nth(1).click()
  await expect(dialog.getByRole('button', { name: '검색 결과 전체 선택' })).toBeEnabled()
  await dialog.getByRole('button', { name: '검색 결과 전체 선택' }).click()
  await dialog.getByRole('button', { name: '대여 처리' }).dblclick()
  await expect(page.getByText('대여 처리를 완료했습니다.', { exact: true })).toBeVisible()
  const lent = server.world
    .rows(inventoryAssignments, 'A1')
    .rows.filter(({ item_id, date }) => item_id === 4 && date === server.world.today)
  expect(lent.length).toBeGreaterThan(1)
  expect(stored().available).toBe(before + 100 - lent.length)

  await page.getByRole('tab', { name: '지급·대여' }).click()
  await page.getByRole('button', { name: '반납', exact: true }).first().click()
  await dialog.getByRole('spinbutton', { name: '그중 사용 불가 수량' }).fill('1')
  await dialog.getByRole('button', { name: '반납 처리' }).dblclick()
  await expect(page.getByText('반납 처리를 완료했습니다.', { exact: true })).toBeVisible()
  expect(stored()).toMatchObject({ available: before + 100 - lent.length, unavailable: 3 })
})
