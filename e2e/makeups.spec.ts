import { makeups } from '../local-server/tables/makeups'
import { daysLater } from '../src/utils/dates'
import { expect, test } from './server'
import { openAs } from './signIn'

test('an absence is made up in another lesson, and its record is corrected with a reason', async ({
  page,
  server,
}) => {
  server.world.rows(makeups, 'A1').rows.length = 0
  const lastMonth = daysLater(server.world.today, -32)
  await openAs(page, 'owner', `/center/A1/lesson/2/attendance?date=${lastMonth}`)
  const dialog = page.getByRole('dialog')
  await page.getByRole('button', { name: /결석/ }).first().click()
  await dialog.getByRole('button', { name: '이 결석의 보강 등록' }).click()

  await dialog.getByRole('combobox', { name: '보강할 수업' }).click()
  await page.getByRole('option', { name: '품새반' }).click()
  await dialog.getByRole('group', { name: '보강 날짜' }).click()
  await page.keyboard.type('20270304')
  await dialog.getByRole('button', { name: '저장' }).click()
  await expect(dialog.getByText('보강 날짜와 시작 시간을 함께 입력해 주세요.')).toBeVisible()
  await dialog.getByRole('group', { name: '시작 시간' }).click()
  await page.keyboard.type('1900')
  await dialog.getByRole('button', { name: '저장' }).dblclick()

  const row = page.getByRole('row', { name: /2027-03-04 19:00 · 품새반/ })
  const record = async (status: string) => {
    await row.getByRole('button').click()
    await dialog.getByRole('button', { name: '출결 기록' }).click()
    await dialog.getByRole('combobox', { name: '보강 출결' }).click()
    await page.getByRole('option', { name: status, exact: true }).click()
  }
  await record('결석')
  await dialog.getByRole('button', { name: '저장' }).click()
  await expect(row).toContainText('보강 결석')
  await record('지각')
  await dialog.getByRole('textbox', { name: '변경 사유' }).fill('늦게 도착함')
  await dialog.getByRole('button', { name: '저장' }).click()
  // While the dialog is open, no row can be found.
  await expect(dialog).toHaveCount(0)
  await expect(row).toHaveCount(0)
  expect(server.world.rows(makeups, 'A1').rows).toMatchObject([{ status: 'completed', target_lesson_id: 3 }])
})
