import { expect, it, vi } from 'vitest'
import { membersOf } from '../../../local-server/tables/members'
import { useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { says } from '../../../tests/page'
import { rosterRow } from '@/components/lesson/rosterColumns'
import LessonMemberList from './LessonMemberList.vue'

const server = useLocalServer()
const dialog = () => document.querySelector('[role=dialog]')

it('lists who attends a lesson; another lesson closes the member that was looked at', async () => {
  await server.signIn()
  const { router } = await mountApp(LessonMemberList, {}, '/center/A1/lesson/1/members')
  const call = { rows: (table: never) => server.world.rows(table, 'A1') } as never
  await says(`총 ${membersOf(call, 1).length}명`)
  document.querySelector<HTMLElement>('tbody button.record-link')!.click()
  await vi.waitFor(() => expect(dialog()).toBeTruthy())
  await router.push('/center/A1/lesson/2/members')
  await says(`총 ${membersOf(call, 2).length}명`)
  await vi.waitFor(() => expect(dialog()).toBeNull())
})

it.each([
  [{ name: '', member_name: '한가람', tags: [{ id: 1, name: '초등' }] }, '한가람', 1],
  [{ tags: [3] }, '-', 0],
])('reads %j', (answer, name, tags) => {
  const row = rosterRow(answer as never)
  expect([row.name, row.tags_detail?.length, row.photo_url]).toEqual([name, tags, ''])
})
