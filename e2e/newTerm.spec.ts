import type { Page } from '@playwright/test'
import { members } from '../local-server/tables/members'
import { cardNumber } from '../src/api/cardNumber'
import { daysLater, weekdayOf } from '../src/utils/dates'
import { expect, test } from './server'
import { openAs } from './signIn'

const WEEK = ['월', '화', '수', '목', '금']
const entry = (
  lesson_id: number,
  lesson_title: string,
  attendance_days: string[],
  hour = (_day: string) => '',
) => ({
  lesson_id,
  lesson_title,
  lesson_days: attendance_days,
  lesson_times: [],
  attendance_days,
  time_slot_map: Object.fromEntries(attendance_days.map((day) => [day, hour(day)])),
})
/** Three groups of one lesson: every day at 17:00, every day at 18:00, and 화·목 at both; a few reserve another one, too. */
function lessonsOf(at: number) {
  const group = at % 3
  const days = group === 2 ? ['화', '목'] : WEEK
  const isEarly = (day: string) => group === 0 || (group === 2 && day === '화')
  return [
    entry(2, '초등부', days, (day) => (isEarly(day) ? '17:00' : '18:00')),
    ...(at % 50 ? [] : [entry(13, '기구 운동', [])]),
  ]
}

/** Turns weekdays of the lesson on or off. */
async function turnDays(page: Page, letters: string) {
  const days = page.getByRole('group', { name: '수업 요일' })
  for (const day of letters) await days.getByText(day, { exact: true }).click()
}
async function saveRoster(page: Page) {
  await page.getByRole('button', { name: '저장', exact: true }).click()
  const answer = page.getByRole('dialog', { name: '수강 설정 저장 완료' })
  await expect(answer).toContainText('400명을 저장했습니다.')
  await answer.getByRole('button', { name: '수업 목록' }).click()
}
/** Moves both hours of the lesson, and the children with them. */
async function moveHours(page: Page, moves: [from: string, to: string][]) {
  await page.goto('/center/A1/lesson/2/edit')
  for (const [at, [, to]] of moves.entries()) {
    const start = page
      .getByRole('group', { name: `${at + 1}번째 수업 시간` })
      .getByRole('spinbutton')
      .first()
    await start.click()
    await page.keyboard.type(to.replace(':', ''))
  }
  await page.getByRole('button', { name: '저장', exact: true }).click()
  await expect(page.getByText('지금은 없는 요일이나 시간에 등록된 회원이')).toBeVisible()
  for (const [from, to] of moves) {
    await page.getByRole('combobox', { name: `${from} 대신` }).click()
    await page.getByRole('option', { name: to, exact: true }).click()
  }
  await page.getByRole('button', { name: '옮기기' }).click()
  await saveRoster(page)
}

test('a term of 400 children changes its hours, moves for the holidays and comes back with each in its place', async ({
  page,
  server,
  browser,
}) => {
  const table = server.world.rows(members, 'A1')
  for (const row of table.rows)
    row.lesson_schedules = row.lesson_schedules.filter(({ lesson_id }) => lesson_id !== 2)
  const present = { status: '이용중', start_day: '2020-01-02', end_day: null } as const
  const children = Array.from({ length: 400 }, (_, at) =>
    table.add({
      ...structuredClone(table.rows[0]!),
      ...present,
      linked_users: [],
      name: `학생${at + 1}`,
      member_id: cardNumber(2001 + at),
      lesson_schedules: lessonsOf(at),
    }),
  )
  const weeks = () =>
    children.map(({ id }) => {
      const [own, ...others] = table.get(id).lesson_schedules
      const hours = own!.attendance_days.map((day) => `${day}${own!.time_slot_map[day]}`)
      return [...hours, ...others.map(({ lesson_title }) => lesson_title)].join(' ')
    })
  const usual = weeks()
  const anHourLater = usual.map((week) => week.replaceAll('18:00', '19:00').replaceAll('17:00', '18:00'))

  await openAs(page, 'owner', '/center/A1/lesson')
  await moveHours(page, [
    ['17:00', '18:00'],
    ['18:00', '19:00'],
  ])
  expect(weeks()).toEqual(anHourLater)

  // A colleague has the roster open while the lesson moves to 화·목 for the holidays.
  const colleague = await browser.newPage()
  await openAs(colleague, 'owner', '/center/A1/lesson/2/schedule')
  await colleague.getByPlaceholder('검색').fill('학생3')
  await colleague.getByRole('button', { name: '학생3 월요일 수강' }).click()
  for (const isBack of [false, true]) {
    await page.goto('/center/A1/lesson/2/edit')
    await turnDays(page, '월수금')
    await page.getByRole('button', { name: '저장', exact: true }).click()
    await saveRoster(page)
    if (isBack) continue
    await colleague.getByRole('button', { name: '저장', exact: true }).click()
    await expect(
      colleague.getByText('없어진 요일이나 시간이 있습니다: 월요일, 수요일, 금요일.'),
    ).toBeVisible()
    await colleague.close()
  }
  expect(weeks()).toEqual(anHourLater)
  await moveHours(page, [
    ['18:00', '17:00'],
    ['19:00', '18:00'],
  ])
  expect(weeks()).toEqual(usual)

  // The day's list, the child's page and the statistics tell the same.
  const next = (letter: string) =>
    WEEK.concat('토', '일')
      .map((_, days) => daysLater(server.world.today, days))
      .find((day) => weekdayOf(day) === letter)!
  const onMondays = usual.filter((week) => week.includes('월')).length
  await page.goto(`/center/A1/lesson/2/attendance/admin?date=${next('월')}`)
  await expect(page.getByText(`총 ${onMondays}명`)).toBeVisible()
  await page.goto(`/center/A1/member/${children[2]!.id}/edit`)
  await expect(page.getByText('화 17:00 · 목 18:00')).toBeVisible()

  // Whoever has signed up comes along when the days of a lesson change.
  await page.goto('/center/A1/lesson/7/edit')
  await turnDays(page, '월수화목')
  await page.getByRole('button', { name: '저장', exact: true }).click()
  await page.getByRole('button', { name: '일정 변경 적용' }).click()
  await expect(page).toHaveURL(/\/lesson\/7\/applications/)
  await expect(page.getByRole('row', { name: /정도윤/ }).first()).toBeVisible()
  await expect(page.getByText('지금은 없는 요일이나 시간에')).toHaveCount(0)
  await page.goto(`/center/A1/lesson/7/attendance/admin?date=${next('화')}`)
  await expect(page.getByText('정도윤').first()).toBeVisible()
})
