import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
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

it('shows that a member has no attendance', async () => {
  await openTab(999)
  await vi.waitFor(() => expect(page()).toContain('출결 내역 없음'))
})
