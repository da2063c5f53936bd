import type { Page } from '@playwright/test'
import { attendance } from '../local-server/tables/attendance'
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
/**
 * Returns the lessons of a child, who belongs to one of three groups: every day at 17:00, every day at 18:00, or 화·목 at both.
 * Some also reserve another lesson.
 */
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
async function saveRoster(page: Page, attending = 400) {
  await page.getByRole('button', { name: '저장', exact: true }).click()
  const answer = page.getByRole('dialog', { name: '수강 설정 저장 완료' })
  await expect(answer).toContainText(`${attending}명을 저장했습니다.`)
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

test('400 children keep their places when a lesson changes its hours, moves for the holidays and returns', async ({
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

  // The attendance list and the child's page must show the usual days and times again.
  const next = (letter: string) =>
    WEEK.concat('토', '일')
      .map((_, days) => daysLater(server.world.today, days))
      .find((day) => weekdayOf(day) === letter)!
  const onMondays = usual.filter((week) => week.includes('월')).length
  await page.goto(`/center/A1/lesson/2/attendance/admin?date=${next('월')}`)
  await expect(page.getByText(`총 ${onMondays}명`)).toBeVisible()
  await page.goto(`/center/A1/member/${children[2]!.id}/edit`)
  await expect(page.getByText('화 17:00 · 목 18:00')).toBeVisible()

  // People who have signed up stay signed up when the days of a lesson change.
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

test('every screen shows the same days and children when a lesson moves for the holidays and back, twice', async ({
  page,
  server,
  browser,
}) => {
  // Each week that is checked lies within one month, as the monthly table does.
  const monday = '2027-03-08'
  const family = await browser.newPage()
  const setDay = async (day: string) => {
    server.world.now = new Date(`${day}T09:00+09:00`)
    for (const one of [page, family]) await one.clock.setSystemTime(server.world.now)
  }
  await setDay(monday)
  const table = server.world.rows(members, 'A1')
  for (const row of table.rows)
    Object.assign(row, {
      status: '이용중',
      lesson_schedules: row.lesson_schedules.filter(({ lesson_id }) => lesson_id !== 2),
    })
  server.world.rows(attendance, 'A1').rows.length = 0
  const [daily, thrice, joining] = [12, 16, 17].map((id) => table.get(id))
  Object.assign(thrice!, {
    name: '세번이',
    lesson_schedules: [entry(2, '초등부', ['월', '수', '금'], () => '18:00')],
  })
  Object.assign(joining!, { name: '새봄이', lesson_schedules: [] })
  daily!.lesson_schedules = [entry(2, '초등부', WEEK, () => '17:00')]
  await openAs(page, 'owner', '/center/A1/lesson')
  await openAs(family, 'member', '/center/A1/mine/lessons')

  /** Checks that all screens agree on one Monday. `week` has the expected names for that Monday and the next day. */
  async function agree(day: string, week: { days: string[]; 월: string[]; 화: string[] }) {
    const attending = new Set([...week.월, ...week.화]).size
    await page.goto('/center/A1/lesson/2/schedule')
    await expect(page.getByText(`${attending}명 수강`)).toBeVisible()
    for (const [later, names] of [week.월, week.화].entries()) {
      await page.goto(`/center/A1/lesson/2/attendance/admin?date=${daysLater(day, later)}`)
      await expect(page.getByText(`총 ${names.length}명`)).toBeVisible()
      for (const name of names) await expect(page.getByText(name, { exact: true })).toBeVisible()
    }
    await page.goto(`/center/A1/lesson/2/attendance?date=${day}`)
    const month = page.getByRole('region', { name: '월별 출결표' })
    for (const [later, letter] of WEEK.entries()) {
      const cell = month.getByRole('button', { name: `정하린 ${daysLater(day, later)}` })
      await expect(cell).toHaveCount(Number(week.days.includes(letter)))
    }
    await page.goto('/center/A1/member/12/edit')
    await expect(
      page.getByText(week.days.map((letter) => `${letter} 17:00`).join(' · '), { exact: true }),
    ).toBeVisible()
    await family.reload()
    await expect(family.getByText(`${week.days.join('·')} 17:00`, { exact: true })).toBeVisible()
  }

  /** Records attendance on a date, and checks that the month and the family's calendar show it. */
  async function visit(day: string) {
    await setDay(day)
    await page.goto('/center/A1/lesson/2/attendance/admin')
    await page.getByRole('button', { name: /^정하린 현재 상태/ }).click()
    await page.getByRole('button', { name: '저장', exact: true }).click()
    await page.getByRole('button', { name: '전송 안함' }).click()
    await page.goto('/center/A1/lesson/2/attendance')
    await expect(page.getByRole('button', { name: `정하린 ${day}` })).toContainText('출석')
    await family.goto('/center/A1/mine/attendance')
    await expect(family.getByRole('group', { name: '월별 출결 달력' }).first()).toContainText('출석')
    await family.goto('/center/A1/mine/lessons')
  }

  await agree(monday, { days: WEEK, 월: ['정하린', '세번이'], 화: ['정하린'] })
  for (const round of [0, 1]) {
    const [holidays, term] = [14, 28].map((days) => daysLater(monday, days + 28 * round))
    await setDay(holidays!)
    await page.goto('/center/A1/lesson/2/edit')
    await turnDays(page, '월수금')
    await page.getByRole('button', { name: '저장', exact: true }).click()
    if (!round) {
      await page.getByRole('button', { name: '새봄이 화요일 수강' }).click()
      await page.getByRole('combobox', { name: '새봄이 화요일 수업 시간' }).selectOption('17:00')
      for (const day of ['월', '수', '금']) {
        await page.getByRole('combobox', { name: `${day}요일 대신` }).click()
        await page.getByRole('option', { name: '빼기' }).click()
      }
      await page.getByRole('button', { name: '옮기기' }).click()
      await page.getByRole('button', { name: '저장', exact: true }).click()
      const question = page.getByRole('dialog')
      await expect(question).toContainText('세번이')
      await question.getByRole('button', { name: '이전 요일 남기기' }).click()
      await page.getByRole('button', { name: '수업 목록' }).click()
    } else await saveRoster(page, 2)
    await agree(holidays!, { days: ['화', '목'], 월: [], 화: ['정하린', '새봄이'] })
    if (!round) await visit(daysLater(holidays!, 1))

    await setDay(term!)
    await page.goto('/center/A1/lesson/2/edit')
    await turnDays(page, '월수금')
    await page.getByRole('button', { name: '저장', exact: true }).click()
    await saveRoster(page, 3)
    await agree(term!, { days: WEEK, 월: ['정하린', '세번이'], 화: ['정하린', '새봄이'] })
  }
})
