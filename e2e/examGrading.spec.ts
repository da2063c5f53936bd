/*
 * Follows one exam through its closing: taking ends, answers are scored, the scores are confirmed,
 * and the results are published and copied to the grades. The steps build on one another, because
 * each works on what the step before left in the list. Small helpers choose the 36 members who
 * handed in and start a bulk action, and one dialog locator serves each dialog in turn, since a
 * locator is looked up anew whenever it is used.
 */
import { filterBy } from './filterBy'
import { expect, test } from './server'
import { openAs } from './signIn'

test('an exam is closed, graded, confirmed, published and handed on to the grades', async ({ page }) => {
  await openAs(page, 'owner', '/center/A1/extensions/exam-builder/1')
  const dialog = page.getByRole('dialog')
  const act = async (name: string) => {
    await page.getByRole('button', { name: '일괄 처리' }).click()
    await page.getByRole('menuitem', { name }).click()
  }
  const chooseAll = async (count: string) => {
    await page.getByRole('button', { name: '검색 결과 전체 선택' }).click()
    await expect(page.getByText(`선택 ${count}`)).toBeVisible()
  }
  await page.getByRole('button', { name: '응시 마감' }).click()
  await expect(dialog).toContainText('응시 중 12명')
  await dialog.getByRole('button', { name: '마감하기' }).dblclick()
  await expect(page.getByText('응시 중 0명')).toBeVisible()

  await filterBy(page, '응시 상태', '제출 완료')
  await chooseAll('36명')
  await act('답안 채점')
  const score = (name: string) => dialog.getByRole('spinbutton', { name: `${name} 5번 점수` })
  await score('황소율').fill('4')
  // Turning the mouse wheel over the field scrolls the page, but doesn't change the score.
  await score('황소율').hover()
  await page.mouse.wheel(0, 40)
  await dialog.getByRole('button', { name: '저장 후 다음' }).dblclick()
  // Saving moves on to the next member, so the field named after this member has to disappear.
  // Waiting for that keeps the change of tab from overtaking the save.
  await expect(score('황소율')).toHaveCount(0)
  await dialog.getByRole('tab', { name: '문항별 채점' }).click()
  await dialog.getByRole('combobox', { name: '문항' }).click()
  await page.getByRole('option', { name: '5번' }).click()
  await expect(score('황소율')).toHaveValue('4')
  const scores = dialog.getByRole('spinbutton')
  for (let at = 0; at < 36; at++) {
    await scores.nth(at).scrollIntoViewIfNeeded()
    // Fill in empty fields only. The 4 entered before must stay, because the total of 14 expected
    // below includes it.
    if (!(await scores.nth(at).inputValue())) await scores.nth(at).fill('3')
  }
  // Without an exact name this would also match the button that saves and moves on.
  await dialog.getByRole('button', { name: '저장', exact: true }).click()
  await expect(page.getByText('채점 대기 0명')).toBeAttached()
  await dialog.getByRole('button', { name: '취소' }).click()

  await chooseAll('36명')
  await act('채점 확정')
  await dialog.getByRole('button', { name: '채점 확정' }).click()
  await expect(page.getByText('확정 36명')).toBeVisible()

  // Runs a bulk action that shows a preview before it applies. The wait for the dialog to close
  // matters: the next call selects members in the list behind it.
  const confirm = async (name: string, shown: string) => {
    await chooseAll('36명')
    await act(name)
    await dialog.getByRole('button', { name: '대상·내용 미리보기' }).click()
    await expect(dialog).toContainText(shown)
    await dialog.getByRole('button', { name: '확인하고 적용' }).click()
    await expect(dialog).toHaveCount(0)
    await expect(page.getByRole('status').filter({ hasText: '처리했습니다.' })).toBeVisible()
  }
  await confirm('결과 공개', '황소율 · 14 / 20점')
  await confirm('성적 관리에 반영', '황소율 · 미반영 → 14')
  await page.getByRole('tab', { name: '결과' }).click()
  await page.getByRole('link', { name: '연결 성적 보기' }).click()
  await expect(page.getByText('시험·문제 출제에서 반영한 점수입니다.')).toBeVisible()
})
