import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { attendance } from '../../../../local-server/tables/attendance'
import { lessons } from '../../../../local-server/tables/lessons'
import { useLocalServer } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import { button } from '../../../../tests/page'
import MemberAttendanceTab from './MemberAttendanceTab.vue'

const server = useLocalServer()
const page = () => document.body.textContent!.replace(/\s+/g, ' ')
async function openTab(memberId: number) {
  await server.signIn()
  await mountApp(MemberAttendanceTab, { memberId }, `/center/A1/member/${memberId}`)
}

it('shows a calendar for each lesson after a failed load is retried', async () => {
  // In Korea it is already March.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-02-28T20:00Z') })
  server.world.faults = [{ route: 'GET /lesson/attendance/member/{id}/', status: 500 }]
  await openTab(2)
  await vi.waitFor(() => expect(page()).toContain('출결 내역을 불러오지 못했습니다.'))
  button('다시 시도').click()
  await vi.waitFor(() => expect(page()).toContain('초등부'))
  expect(document.querySelectorAll('[aria-label="월별 출결 달력"]')).toHaveLength(2)

  button('이전 달').click()
  await flushPromises()
  expect(page()).toContain('2026년 2월')
})

it('tells the attendance in two terms of a lesson apart', async () => {
  for (const [lesson_id, end_day] of [
    [1, '2024-12-31'],
    [2, '2025-12-31'],
  ] as const) {
    Object.assign(server.world.rows(lessons, 'A1').get(lesson_id), { title: '초급', end_day })
    server.world.rows(attendance, 'A1').add({ member_id: 999, lesson_id, date: end_day, status: '출석' })
  }
  await openTab(999)
  await vi.waitFor(() => expect(page()).toMatch(/초급\(~2024\.12\.31\).+초급\(~2025\.12\.31\)/))
})

it('shows that a member has no attendance', async () => {
  await openTab(999)
  await vi.waitFor(() => expect(page()).toContain('출결 내역 없음'))
})
