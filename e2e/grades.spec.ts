/*
 * Fills in a table of scores with the keyboard alone, saves it despite a lost response, and
 * filters for what is missing. Keys go to whatever has the focus, so the test checks the focused
 * field by its accessible name between the entries. A wrong move would otherwise put a score in
 * another member's row. The values typed first decide what the filter shows at the end.
 */
import { expect, test } from './server'
import { openAs } from './signIn'

test('a teacher enters scores with the keyboard, saves them and sees whose are missing', async ({ page }) => {
  await openAs(page, 'teacher', '/center/A1/extensions/grade-management/1')
  const grid = page.getByRole('table')
  const focused = page.locator(':focus')
  const { press, type } = {
    press: (key: string) => page.keyboard.press(key),
    type: (text: string) => page.keyboard.type(text),
  }

  // Fill one subject: each Enter moves to the next member.
  await grid.getByLabel('안가온 영어 점수').focus()
  await type('98')
  await press('Enter')
  await expect(focused).toHaveAccessibleName('임은우 영어 점수')
  await type('85')
  await press('Enter')
  await expect(focused).toHaveAccessibleName('강유진 영어 점수')
  // The member's name and the subject stay visible while scrolling.
  await expect(focused).toBeInViewport({ ratio: 1 })
  await expect(grid.getByRole('columnheader', { name: /영어/ })).toBeInViewport({ ratio: 1 })
  // F2 goes from the score to the state of the same entry. Two steps down choose a state that
  // takes a reason, and Tab then leads to the field for it.
  await press('F2')
  await expect(focused).toHaveAccessibleName('강유진 영어 응시 상태')
  await press('ArrowDown')
  await press('ArrowDown')
  await press('Tab')
  await expect(focused).toHaveAccessibleName('강유진 영어 사유')
  await type('감기')

  // Fill one member's scores and correct a mistake.
  await grid.getByLabel('안가온 영어 점수').focus()
  // Select the old 98 first, so that 89 replaces it.
  await press('ControlOrMeta+a')
  await type('89')
  await press('Tab')
  await expect(focused).toHaveAccessibleName('안가온 수학 점수')
  await type('77')
  await press('Tab')
  await expect(focused).toHaveAccessibleName('안가온 국어 등급')
  await press('ArrowDown')

  // The first response is lost. The same button saves again.
  await page.route(
    /\/entries\/$/,
    async (route) => {
      // The server handles the request before the connection is cut. The second save therefore
      // sends entries that the server has already received, and must still succeed.
      await route.fetch()
      await route.abort()
    },
    { times: 1 },
  )
  // Three members were changed: one with all subjects, one with an English score, and one with a
  // state and a reason.
  const save = page.getByRole('button', { name: '저장 (3명)' })
  await save.press('Enter')
  await expect(page.getByRole('alert').filter({ hasText: '다시 저장해 주세요' })).toBeVisible()
  await save.press('Enter')
  await expect(page.getByText('변경 내용을 저장했습니다.')).toBeVisible()
  await expect(grid.getByRole('row', { name: /안가온/ })).toContainText('등급 B · 점수로 계산')

  await page.getByRole('button', { name: '필터' }).click()
  await page.getByLabel('미입력만 보기').click()
  // This member has an entry in all subjects and drops out. The next one got just an English score
  // and stays.
  await expect(grid.getByRole('row', { name: /안가온/ })).toHaveCount(0)
  await expect(grid.getByRole('row', { name: /임은우/ })).toBeVisible()
})
