/*
 * Checks the list of report sets: searching by title, opening a set with the chosen member kept in
 * the address, and what the page offers with fewer permissions. Permissions are changed in the
 * server's tables before the page is mounted.
 */
import { expect, it, vi } from 'vitest'
import { staffAccess } from '../../../local-server/tables/centers'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { buttons, fill, press, says } from '../../../tests/page'
import ReportList from './ReportList.vue'

const server = useLocalServer()
const open = async (query = '', account?: string) => {
  await server.signIn(account)
  const opened = await mountApp(ReportList, {}, `/center/A1/extensions/member-reports${query}`)
  await settled()
  return opened
}

it('finds a set of reports, and opens it for the member who was searched for', async () => {
  const { router } = await open('?member=12')
  await says('선택한 회원의 리포트 이력입니다.')
  await fill('리포트 제목 검색', '시범단')
  await says('총 1개')
  await press(/^주말 시범단/)
  await vi.waitFor(() => expect(router.currentRoute.value.fullPath).toMatch(/member-reports\/3\?member=12$/))
})

it('offers no new set to users who may only read, and shows nothing without permission', async () => {
  await server.signIn()
  const access = server.world.rows(staffAccess, 'A1').get(2).resources
  access.find(({ key }) => key === 'member-reports')!.permissions = { view: true }
  await open('', 'staff')
  await says('총 23개')
  expect(buttons('리포트 만들기')).toHaveLength(0)
  // Permission is refused after a list has already been shown. The next search must remove those
  // rows, not leave them beside the error.
  server.world.faults.push({ route: 'GET /member-reports/batches/', status: 403 })
  await fill('리포트 제목 검색', '1월')
  await says('다시 시도')
  expect(document.querySelector('tbody')).toBeNull()
})
