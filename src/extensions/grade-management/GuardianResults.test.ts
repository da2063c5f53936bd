import { expect, it, vi } from 'vitest'
import { inbox } from '../../../local-server/tables/inbox'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { press, says } from '../../../tests/page'
import { gradeManagementApi as api } from './api'
import GuardianResults from './GuardianResults.vue'

const server = useLocalServer()
const open = async (address: string) => {
  await server.signIn('member')
  const opened = await mountApp(GuardianResults, {}, `/center/A1/grade-results${address}`)
  await settled()
  return opened
}

it('lists one child’s results, starting with the first child, newest result on top', async () => {
  const list = vi.spyOn(api, 'results')
  const { router } = await open('')
  await says('공개된 성적')
  expect(router.currentRoute.value.query.member).toBe('12')
  expect(document.body.textContent).toContain('과목별 성적 변화')
  expect(list).toHaveBeenLastCalledWith(
    'A1',
    expect.objectContaining({ ordering: '-date' }),
    expect.anything(),
  )
})

it('shows the child that a notification is about', async () => {
  const notice = server.world.rows(inbox).rows.find(({ alert_type }) => alert_type === 'grade')!
  const { router } = await open(`/${notice.data!.entry_id}?member=12`)
  await says('정도윤')
  await settled()
  expect(router.currentRoute.value).toMatchObject({ query: { member: '15' } })
  expect(document.body.textContent).toContain('확정 성적')
})

it('removes a withdrawn report card from the screen', async () => {
  await open('/00000000-0000-4000-8000-0000000000a2?member=15')
  await says('확정 성적')
  server.world.faults.push({ route: 'GET /grade-management/results/{entry}/', status: 404 })
  await press('PDF 저장')
  await settled()
  expect(document.body.textContent).not.toContain('확정 성적')
  expect(document.querySelector('[role=alert]')!.textContent).toMatch(
    /^결과를 찾을 수 없습니다\. 삭제되었거나 접근 권한이 변경되었을 수 있습니다\./,
  )
})
