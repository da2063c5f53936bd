import type { Page } from '@playwright/test'
import { readFile } from 'node:fs/promises'
import type { TableDef } from '../local-server/core/store'
import { attendance } from '../local-server/tables/attendance'
import { lessons } from '../local-server/tables/lessons'
import { makeups } from '../local-server/tables/makeups'
import { members } from '../local-server/tables/members'
import { bookings, slots } from '../local-server/tables/reservations'
import { weekdayOf } from '../src/utils/dates'
import { expect, test } from './server'
import { openAs } from './signIn'

test("prints and saves a member's attendance card, and returns to the same month of the calendar", async ({
  page,
}) => {
  await page.addInitScript(() => {
    window.print = () => Object.assign(top!, { printed: [...document.images].map((image) => image.src) })
  })
  await openAs(page, 'owner', '/center/A1/member/2')
  await page.getByRole('tab', { name: '출결' }).click()
  const month = page.getByRole('heading', { name: /^\d+년 \d+월$/ }).first()
  const thisMonth = await month.innerText()
  await page.getByRole('button', { name: '이전 달' }).first().click()
  await expect(month).not.toHaveText(thisMonth)
  const lastMonth = await month.innerText()

  await page.getByRole('button', { name: '출석카드' }).click()
  const card = page.getByRole('img', { name: /출석카드 1002$/ })
  const image = await card.getAttribute('src')
  await page.getByRole('button', { name: '인쇄' }).click()
  await expect.poll(() => page.evaluate(() => (window as never)['printed'])).toEqual([image])
  const download = page.waitForEvent('download')
  await page.getByRole('button', { name: '이미지 저장' }).click()
  const file = await readFile(await (await download).path())
  expect(`data:image/png;base64,${file.toString('base64')}`).toBe(image)
  await page.keyboard.press('Escape')

  await page.getByRole('link', { name: '회원', exact: true }).first().click()
  await expect(page.getByText(/총 [1-9]\d*명/)).toBeVisible()
  await page.goBack()
  await expect(month).toHaveText(lastMonth)
})

test("a corrected record is the same in the month, on its day and on the member's page", async ({
  page,
  server,
}) => {
  // On the first days of a month, its first lesson may be yet to come.
  server.world.now = new Date('2027-03-17T16:00+09:00')
  await page.clock.setSystemTime(server.world.now)
  await openAs(page, 'owner', '/center/A1/lesson/1/attendance')
  await page.getByRole('textbox', { name: '검색' }).fill('정하린')
  await expect(page.getByText('총 1명')).toBeVisible()
  const cell = page
    .getByRole('region', { name: '월별 출결표' })
    .getByRole('button', { name: /^정하린 / })
    .first()
  const date = /\d{4}-\d\d-\d\d/.exec((await cell.getAttribute('aria-label'))!)![0]
  await cell.click()
  const dialog = page.getByRole('dialog', { name: '출결 기록 수정' })
  await dialog.getByRole('combobox', { name: '출결 상태' }).click()
  await page.getByRole('option', { name: '지각' }).click()
  await dialog.getByRole('spinbutton').first().click()
  await page.keyboard.type('1403')
  await dialog.getByRole('button', { name: '저장' }).click()
  await expect(cell).toContainText('지각 14:03')

  await page.goto(`/center/A1/lesson/1/attendance/admin?date=${date}`)
  await expect(page.getByRole('button', { name: '정하린 현재 상태 지각' })).toBeVisible()
  await page.goto('/center/A1/member/12')
  await page.getByRole('tab', { name: '출결' }).click()
  await expect(page.getByRole('button', { name: '14:03' })).toBeVisible()
})

test('two people take attendance for two groups of one class and send them home', async ({
  page,
  server,
  browser,
}) => {
  const { today } = server.world
  const day = weekdayOf(today)
  const colleague = await browser.newPage()
  const setClock = async (time: string) => {
    server.world.now = new Date(`${today}T${time}+09:00`)
    for (const one of [page, colleague]) await one.clock.setSystemTime(server.world.now)
  }
  await setClock('17:03')
  const rows = <Row extends { id: number }>(table: TableDef<Row>) => server.world.rows(table, 'A1')
  const lesson = rows(lessons).get(1)
  const lesson_times = ['17:00', '18:00']
  Object.assign(lesson, { lesson_days: [day], lesson_times })
  lesson.operations.makeup.enabled = lesson.operations.reservation.enabled = true
  const records = rows(attendance)
  const absence = records.rows.find(({ status, lesson_id }) => status === '결석' && lesson_id === 2)!
  records.rows.splice(0, Infinity, absence)
  const children = Object.fromEntries(
    ['가온17', '나윤17', '다은18', '라온18', '마루20', '떠난이17'].map((name, at) => {
      const child = rows(members).get(21 + at)
      const hour = `${name.slice(-2)}:00`
      const schedule = { lesson_id: 1, lesson_title: '', lesson_days: [day], lesson_times }
      const own = { ...schedule, attendance_days: [day], time_slot_map: { [day]: hour } }
      const isBooked = !lesson_times.includes(hour)
      Object.assign(child, { name, status: '이용중', end_day: null, lesson_schedules: isBooked ? [] : [own] })
      return [name, child]
    }),
  )
  for (const row of rows(members).rows)
    if (!children[row.name])
      row.lesson_schedules = row.lesson_schedules.filter(({ lesson_id }) => lesson_id !== 1)
  const slot = rows(slots).rows.find(({ start_time, date }) => start_time === '20:00' && date === today)!
  slot.lesson_id = 1
  const booking = { slot_id: slot.id, member_id: children['마루20']!.id, cancel_until: null }
  rows(bookings).rows.length = 0
  rows(bookings).add({ ...booking, status: 'reserved', count_state: 'none' } as never)
  const [makeup] = rows(makeups).rows
  const time = { target_lesson_id: 1, date: today, start_time: '17:00' }
  rows(makeups).rows.splice(0, Infinity, { ...makeup!, ...time, source_id: absence.id, status: 'scheduled' })

  const take = '/center/A1/lesson/1/attendance/admin'
  const save = (one: Page) => one.getByRole('button', { name: '저장', exact: true }).click()
  await openAs(page, 'owner', take)
  await openAs(colleague, 'teacher', take)
  await expect(page.getByText('총 6명')).toBeVisible()
  await page.getByRole('button', { name: '전체 출석/해제' }).click()
  Object.assign(children['떠난이17']!, { lesson_schedules: [] })
  await save(page)
  const question = page.getByRole('dialog')
  await expect(question).toContainText('18:00 2명, 20:00 1명은 아직 시작 전입니다.')
  await question.getByRole('button', { name: '나머지만 저장' }).click()
  await expect(
    page.getByText('그사이 변경되어 저장하지 않았습니다: 떠난이17(명단에서 빠짐)', { exact: true }),
  ).toBeVisible()
  await expect(question).toContainText('2명에게 출석 알림을 전송합니다.')
  await question.getByRole('button', { name: '전송', exact: true }).click()
  await question.getByRole('button', { name: '확인' }).click()

  await setClock('17:57')
  await colleague.getByRole('combobox', { name: '시간대' }).click()
  await colleague.getByRole('option', { name: '18:00' }).click()
  await colleague.getByRole('button', { name: '전체 출석/해제' }).click()
  await save(colleague)
  await expect(colleague.getByRole('dialog')).toContainText('2명에게 출석 알림을 전송합니다.')
  await page.goto('/center/A1/lesson/1/leave')
  await page.getByRole('button', { name: '전체 하원/해제' }).click()
  await save(page)
  await expect(question).toContainText('18:00 2명은 아직 수업 시간입니다.')
  await question.getByRole('button', { name: '나머지만 저장' }).click()
  await expect(question).toContainText('2명에게 하원 알림을 전송합니다.')

  await colleague.getByRole('button', { name: '전송 안함' }).click()
  await colleague.goto(take)
  await colleague.getByRole('button', { name: /^17:00 / }).click()
  await colleague.getByRole('button', { name: '출결 기록' }).click()
  await save(colleague)
  await expect.poll(() => rows(makeups).rows[0]!.status).toBe('completed')
  const names = records.rows.flatMap(({ member_id, lesson_id, leave_time }) =>
    lesson_id === 1 ? `${rows(members).get(member_id).name}${leave_time ? ' 하원' : ''}` : [],
  )
  expect(names.toSorted()).toEqual(['가온17 하원', '나윤17 하원', '다은18', '라온18'])
})
