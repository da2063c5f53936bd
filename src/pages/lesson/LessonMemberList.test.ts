import { expect, it, vi } from 'vitest'
import { isFormer } from '@/api/members'
import { lessons } from '../../../local-server/tables/lessons'
import { membersOf } from '../../../local-server/tables/members'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { field, press, says } from '../../../tests/page'
import { rosterColumns, rosterRow } from '@/components/lesson/rosterColumns'
import { rowCells } from '@/utils/tableCells'
import LessonMemberList from './LessonMemberList.vue'

const server = useLocalServer()
const dialog = () => document.querySelector('[role=dialog]')

it('lists the members of a lesson, and closes an open member when another lesson is shown', async () => {
  await server.signIn()
  const { router } = await mountApp(LessonMemberList, {}, '/center/A1/lesson/1/members')
  const call = { rows: (table: never) => server.world.rows(table, 'A1') } as never
  await says(`총 ${membersOf(call, 1).length}명`)
  document.querySelector<HTMLElement>('tbody button.record-link')!.click()
  await vi.waitFor(() => expect(dialog()).toBeTruthy())
  server.world.rows(lessons, 'A1').get(2).end_day = '2026-02-28'
  await router.push('/center/A1/lesson/2/members')
  await says('2026.02.28에 끝난 수업입니다.')
  await says(`총 ${membersOf(call, 2).length}명`)
  await vi.waitFor(() => expect(dialog()).toBeNull())
})

it('asks whether a message to the whole class should include former members', async () => {
  await server.signIn()
  const { router } = await mountApp(LessonMemberList, {}, '/center/A1/lesson/1/members')
  const call = { rows: (table: never) => server.world.rows(table, 'A1') } as never
  const people = membersOf(call, 1)
  const present = people.filter((one) => !isFormer(one)).length
  expect(present).toBeLessThan(people.length)
  const tick = await vi.waitFor(() => field('현재 페이지 전체 선택'))
  // The box selects nobody until the rows have loaded.
  await settled()
  tick.click()
  await press(`전체 ${people.length}명 선택`)
  // Members on the other pages are loaded.
  await settled()
  await press('일괄 처리')
  await press('문자 보내기')
  await press(`${present}명에게만`)
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('NotificationSend'))
  const { chosen, recipients } = router.options.history.state.notificationSelection as never
  expect(chosen).toBe(present)
  expect(recipients).toHaveLength(present)
})

it.each([
  [{ name: '', member_name: '한가람', tags: [{ id: 1, name: '초등' }] }, '한가람', 1],
  [{ tags: [3] }, '-', 0],
])('reads %j', (answer, name, tags) => {
  const row = rosterRow(answer as never)
  expect([row.name, row.tags_detail?.length, row.photo_url]).toEqual([name, tags, ''])
})

it('writes into a file how somebody is notified, as on the screen', () => {
  const row = rosterRow({ attendance_alert_type: 'kakao', payment_alert_type: '' } as never)
  const alerts = rosterColumns.filter(({ accessorKey }) => accessorKey.includes('alert'))
  expect(rowCells(row, alerts)).toEqual(['알림톡', '기관 기본값'])
})
