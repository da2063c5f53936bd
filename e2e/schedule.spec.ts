import { events } from '../local-server/tables/schedule'
import { expect, test } from './server'
import { openAs } from './signIn'

test('makes a series, moves one of its days, deletes another and then the whole series', async ({
  page,
  server,
}) => {
  // Remove the sample events: they are close to today's date, which may be in the tested month.
  server.world.rows(events, 'A1').rows.splice(0, Infinity)
  await openAs(page, 'owner', '/center/A1/schedule?date=2027-03-03')
  const day = (label: RegExp) =>
    page.getByRole('region', { name: '월간 일정 달력' }).getByRole('button', { name: label })
  const days = () =>
    page
      .getByRole('button', { name: /, 일정 1개$/ })
      .evaluateAll((cells) => cells.map((cell) => /(\d+)일/.exec(cell.textContent!)![1]))

  await page.getByRole('button', { name: '일정 등록' }).click()
  await page.getByRole('textbox', { name: '제목' }).fill('대회 훈련')
  // Set all-day first: late in the evening, the suggested end is on the next day.
  await page.getByLabel('종일').check()
  await page.getByRole('group', { name: '종료일', exact: true }).click()
  await page.keyboard.type('20270303')
  await page.getByRole('button', { name: '설정', exact: true }).click()
  const repeat = page.getByRole('dialog', { name: '반복 설정' })
  await repeat.getByText('수', { exact: true }).click()
  await repeat.getByRole('group', { name: '반복 종료일' }).click()
  await page.keyboard.type('20270331')
  await repeat.getByRole('button', { name: '적용' }).click()
  await expect(page.getByText('매주 수 / 2027-03-31까지')).toBeVisible()
  await page.getByRole('button', { name: '저장' }).dblclick()
  await expect(page.getByText('5개 일정 등록 완료', { exact: true })).toBeVisible()
  await expect.poll(days).toEqual(['3', '10', '17', '24', '31'])

  await day(/3월 10 일/).click()
  await page.getByRole('button', { name: /대회 훈련/ }).click()
  await page.getByRole('button', { name: '수정' }).click()
  await page.getByRole('group', { name: '시작일' }).click()
  await page.keyboard.type('20270311')
  await page.getByRole('button', { name: '저장' }).click()
  await expect.poll(days).toEqual(['3', '11', '17', '24', '31'])

  const remove = async (scope: string) => {
    await page.getByRole('button', { name: /대회 훈련/ }).click()
    await page.getByRole('button', { name: '삭제' }).click()
    const question = page.getByRole('dialog', { name: '일정을 삭제할까요?' })
    await question.getByRole('radio', { name: scope }).click()
    await question.getByRole('button', { name: '삭제' }).dblclick()
    await expect(question).toBeHidden()
  }
  await remove('이 일정만')
  await expect.poll(days).toEqual(['3', '17', '24', '31'])
  await day(/3월 17 일/).click()
  await remove('반복 전체')
  await expect.poll(days).toEqual([])
  expect(server.world.rows(events, 'A1').rows.map(({ title }) => title)).not.toContain('대회 훈련')
})

test('high contrast keeps the colours of entries, and names attendance in words', async ({ page }) => {
  await page.emulateMedia({ forcedColors: 'active' })
  await openAs(page, 'owner', '/center/A1/schedule')
  const today = page.locator('[aria-current=date]')
  await expect(today.locator('[style]').first()).not.toHaveCSS('background-color', 'rgb(255, 255, 255)')
  await page.getByRole('button', { name: '일정 등록' }).click()
  await page.getByRole('button', { name: '일정 색상' }).click()
  const green = page.getByRole('radio', { name: '색상 #22c55e' }).locator('span')
  await expect(green).toHaveCSS('background-color', 'rgb(34, 197, 94)')

  await page.goto('/center/A1/center/setting')
  const skin = page.getByRole('radiogroup', { name: '화면 색상' }).locator('[data-color-skin]').first()
  await expect(skin).not.toHaveCSS('background-color', 'rgb(255, 255, 255)')

  await page.goto('/center/A1/member/3')
  await page.getByRole('tab', { name: '출결' }).click()
  await page.getByRole('button', { name: '이전 달' }).first().click()
  const month = page.getByRole('group', { name: '월별 출결 달력' }).first()
  await expect(month.getByText('출석', { exact: true }).first()).toBeVisible()
})
