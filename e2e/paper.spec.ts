import type { Locator } from '@playwright/test'
import { attendance } from '../local-server/tables/attendance'
import { lessons } from '../local-server/tables/lessons'
import { makeups } from '../local-server/tables/makeups'
import { todayInSeoul } from '../src/utils/dates'
import { lessonDay } from './lessonDay'
import { bare, print } from './print'
import { expect, test } from './server'
import { openAs } from './signIn'

for (const [what, path, ...chosen] of [
  ["a lesson's month", 'lesson/2/attendance', '초등부'],
  ["a day's roster", `lesson/2/attendance/admin?date=${lessonDay}`, '초등부'],
  ['a list of many columns', 'payment', '기간제'],
  ['a table of scores', 'extensions/grade-management/1', '12월 학력 평가'],
])
  test(`prints ${what} completely, with a title that explains it`, async ({ page }) => {
    await page.addInitScript(() => localStorage.setItem('nm-theme', 'dark'))
    await openAs(page, 'owner', `/center/A1/${path}`)
    const names = page.locator('tbody :is(td .record-link, th b)')
    await names.first().waitFor()
    const title = page.getByRole('heading', { level: 1 })
    const heads = page.locator('thead th:not([data-cell=select], [data-cell=actions])')
    const read = (...all: Locator[]) => Promise.all(all.map((one) => one.innerText()))
    const texts = await read(title, names.first(), names.last())
    const columns = await read(heads.first(), heads.last())

    const sheets = await print(page)
    for (const text of ['한빛 태권도', ...chosen, ...texts]) expect(sheets.join('')).toContain(bare(text))
    for (const sheet of sheets) for (const column of columns) expect(sheet).toContain(bare(column))
    await expect(page.locator('html:not([data-lying-paper])')).toHaveAttribute('data-theme', 'dark')
  })

test("prints the memos and make-up classes of a day's roster", async ({ page, server }) => {
  const records = server.world.rows(attendance, 'A1').rows
  records.find(({ lesson_id, date }) => lesson_id === 2 && date === lessonDay)!.reason = '할머니가 오십니다'
  server.world.rows(lessons, 'A1').get(2).operations.makeup.enabled = true
  const [makeup] = server.world.rows(makeups, 'A1').rows
  Object.assign(makeup!, { target_lesson_id: 2, date: lessonDay, start_time: '17:10', status: 'scheduled' })
  await openAs(page, 'owner', `/center/A1/lesson/2/attendance/admin?date=${lessonDay}`)
  await page.locator('tbody .record-link').first().waitFor()
  await page.getByRole('button', { name: /^17:10 / }).waitFor()
  const sheets = (await print(page)).join('')
  for (const text of ['할머니가 오십니다', '17:10']) expect(sheets).toContain(bare(text))
})

test('prints for a family when its child came and left', async ({ page, server }) => {
  const own = server.world.rows(attendance, 'A1').rows.filter(({ member_id }) => member_id === 12)
  own.at(-1)!.date = todayInSeoul()
  for (const visit of own)
    Object.assign(visit, {
      status: '출석',
      time: `${visit.date}T15:02:00`,
      leave_time: `${visit.date}T16:04:00`,
    })
  await openAs(page, 'member', '/center/A1/mine/attendance')
  await page.getByRole('button', { name: '15:02' }).first().waitFor()
  expect((await print(page)).join('')).toContain('출석15:0216:04')
})

for (const [what, path, first, last] of [
  // The last hour differs, because the rooms close earlier on some days.
  ['the rooms of a day', 'space-booking', '연습실 A', /^\d\d:00$/],
  ['a bracket', 'tournament-brackets/00000000-0000-4000-8000-0000000a8750', '16강', /^준결승 2경기 승자$/],
] as const)
  test(`prints ${what} on one sheet, in portrait and landscape`, async ({ page }) => {
    await openAs(page, 'owner', `/center/A1/extensions/${path}`)
    const end = await page.getByText(last).last().innerText()
    for (const isLying of [false, true]) {
      const sheets = await print(page, isLying)
      expect(sheets).toHaveLength(1)
      for (const text of [first, end]) expect(sheets[0]).toContain(bare(text))
    }
  })

test("prints a driver's list with its date and without buttons", async ({ page }) => {
  await openAs(page, 'owner', '/center/A1/transport/boarding')
  const title = page.getByRole('heading', { name: '실시간 운행' })
  await page.getByRole('columnheader', { name: '처리' }).first().waitFor()
  const [sheet] = await print(page)
  expect(sheet).toContain(bare(await title.innerText()))
  for (const tool of ['상태처리', '알림미전송만']) expect(sheet).not.toContain(tool)
})

test.describe(() => {
  test.use({ contextOptions: { reducedMotion: 'no-preference' } })

  test('prints only the new page right after changing pages', async ({ page }) => {
    await openAs(page, 'owner', '/center/A1/lesson')
    await page.getByText('저녁 성인반').first().waitFor()
    // Slow the transition down, so that the old page is still fading out when the new one is printed.
    await page.addStyleTag({ content: 'html { --app-motion-switch-duration: 300s !important }' })
    await page.getByRole('link', { name: '직원' }).first().click()
    const name = await page.getByRole('row', { name: /010-/ }).first().locator('.record-link').innerText()
    await expect(page.locator('[data-page-motion]')).toBeVisible()
    const sheets = (await print(page)).join('')
    expect(sheets).toContain(bare(name))
    expect(sheets).not.toContain('저녁성인반')
  })
})
