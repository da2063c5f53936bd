import { spaceUnits } from '../local-server/tables/seatLockers'
import { saveTable } from './saveTable'
import { expect, test } from './server'
import { openAs } from './signIn'

test('120 lockers are created at once, and one is assigned until summer, exchanged and returned', async ({
  page,
  server,
}) => {
  const dialog = page.getByRole('dialog')
  const units = () => server.world.rows(spaceUnits, 'A1').rows.filter(({ label }) => label.startsWith('S-'))
  await openAs(page, 'owner', '/center/A1/extensions/seat-lockers')
  await page.getByRole('button', { name: '사물함 등록' }).dblclick()
  await dialog.getByRole('combobox', { name: '위치' }).fill('3층 복도')
  await dialog.getByLabel('번호 앞 글자').fill('S-')
  await dialog.getByLabel('등록 개수').fill('120')
  await dialog.getByRole('button', { name: '120개 등록' }).dblclick()
  await expect(page.getByText('120개를 등록했습니다.')).toBeVisible()
  expect(units()).toHaveLength(120)

  await page.getByRole('textbox', { name: '좌석·사물함 검색' }).fill('S-1')
  const cell = page.getByRole('button', { name: / S-10 / })
  await cell.click()
  await dialog.getByRole('button', { name: '회원 배정' }).click()
  await expect(dialog.getByRole('button', { name: '취소' })).toBeFocused()
  await dialog.getByRole('combobox', { name: '회원 검색' }).click()
  await page.getByRole('option').first().click()
  const summer = `${Number(server.world.today.slice(0, 4)) + 1}-07-31`
  await dialog.getByRole('group', { name: '종료일' }).getByRole('spinbutton').first().click()
  await page.keyboard.type(summer.replaceAll('-', ''))
  await dialog.getByRole('button', { name: '회원 배정' }).dblclick()
  await expect(cell).toContainText(`${summer}까지`)
  await expect(cell).toBeFocused()

  await cell.click()
  await dialog.getByRole('button', { name: '번호 이동' }).click()
  await dialog.getByRole('textbox', { name: '이동할 번호 검색' }).fill('S-11')
  await dialog.getByRole('button', { name: '3층 복도 · S-11', exact: true }).click()
  await dialog.getByRole('button', { name: '번호 이동' }).dblclick()
  await expect(page.getByText('사용 번호를 이동했습니다.')).toBeVisible()
  expect(
    units().flatMap(({ label, assignment }) => (assignment ? [label, assignment.end_date] : [])),
  ).toEqual(['S-11', summer])

  // The list doesn't change while it loads again, and its buttons keep the focus.
  await page.getByRole('tab', { name: '목록' }).click()
  const row = page.getByRole('row', { name: /^S-11 / })
  await row.getByRole('button', { name: '상세·처리' }).click()
  await dialog.getByRole('button', { name: '반납 처리' }).click()
  await dialog.getByRole('button', { name: '반납 처리' }).dblclick()
  await expect(page.getByText('반납을 처리했습니다.')).toBeVisible()
  await expect(row.getByRole('button', { name: '상세·처리' })).toBeFocused()
  expect(units().filter(({ assignment }) => assignment)).toEqual([])

  await row.getByRole('button', { name: '상세·처리' }).click()
  await dialog.getByRole('button', { name: '이용 이력' }).click()
  await dialog.getByRole('button', { name: '더보기' }).click()
  await page.getByText('엑셀 다운로드').click()
  const { rows } = await saveTable(page)
  expect(rows.map((cells) => cells[1])).toEqual(['처리 내용', '반납 처리'])
})
