/*
 * Assigns one piece of homework to three lessons, hands it in for one member and prepares a
 * message to the others. The browser does the work, while the tables of the local server show what
 * was stored and how many members to expect. The third of the new assignments is used from then
 * on, so its row, its members and its submission have to belong together.
 */
import { assignments, submissions } from '../local-server/tables/assignments'
import { expect, test } from './server'
import { openAs } from './signIn'

test('homework is assigned to three lessons at once, and only members without a submission get a message', async ({
  page,
  server,
}) => {
  await openAs(page, 'owner', '/center/A1/extensions/assignments')
  await page.getByRole('link', { name: '과제 등록' }).click()
  await page.getByRole('button', { name: '수업 선택' }).click()
  const dialog = page.getByRole('dialog')
  for (const lesson of ['유아부', '초등부', '품새반']) await dialog.getByText(lesson, { exact: true }).click()
  await dialog.getByRole('button', { name: '적용' }).click()
  await page.getByRole('textbox', { name: '과제명' }).fill('가족과 함께 줄넘기')
  await page.getByRole('textbox', { name: '내용' }).fill('하루에 50번씩\n사진도 좋아요')
  await page.getByRole('button', { name: '마감일 선택' }).click()
  await page.getByRole('button', { name: '다음 달' }).click()
  // The 15th ends at 23:59 in Korea, which is 14:59 of the same day in UTC, so the stored deadline
  // below still names the 15th.
  await page.getByRole('gridcell', { name: '15' }).first().click()
  await page.getByRole('button', { name: '선택', exact: true }).click()
  await page.getByRole('button', { name: '등록', exact: true }).dblclick()

  await expect(page.getByText('가족과 함께 줄넘기')).toHaveCount(3)
  const made = server.world.rows(assignments, 'A1').rows.slice(-3)
  expect(made.map(({ lesson }) => lesson)).toEqual([1, 2, 3])
  // The deadline is the end of the day in Korea.
  expect(made[0]!.due_date).toContain('-15T14:59')
  await page
    .getByRole('row', { name: /가족과 함께 줄넘기 품새반/ })
    .getByText('가족과 함께 줄넘기')
    .click()
  await expect(page.getByText('하루에 50번씩')).toBeVisible()

  // Row 0 is the header of the table.
  const first = page.getByRole('row').nth(1)
  // One member hands in the homework below, so one fewer than the assignment has will be missing.
  const missing = made[2]!.member_ids!.length - 1
  await first.getByRole('button', { name: /제출$/ }).click()
  await dialog.getByRole('textbox', { name: '제출 내용' }).fill('수업에서 보여 주었습니다.')
  await dialog.getByRole('button', { name: '제출', exact: true }).dblclick()
  await expect(first).toContainText('제출 완료')
  // Looks at this assignment's submissions only. A single entry shows that the double click didn't
  // hand it in twice.
  const handedIn = server.world.rows(submissions, 'A1').rows.filter((row) => row.assignment === made[2]!.id)
  expect(handedIn).toMatchObject([{ comment: '수업에서 보여 주었습니다.' }])

  // Show up to 50 members at once, so that counting the rows and ticking the box for all covers
  // more than a first short page.
  await page.getByRole('button', { name: /표시 개수/ }).click()
  await page.getByText('50개').click()
  await page.getByRole('textbox', { name: /검색/ }).fill('미제출')
  // The header counts as a row too.
  await expect(page.getByRole('row')).toHaveCount(missing + 1)
  await page.getByRole('checkbox', { name: /전체/ }).check()
  await page.getByRole('button', { name: '일괄 처리' }).click()
  await page.getByRole('menuitem', { name: '문자 보내기' }).click()
  await expect(page.getByText(`${missing} / 1000`)).toBeVisible()
})
