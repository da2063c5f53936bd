import { expect, it, vi } from 'vitest'
import { employees } from '../../../local-server/tables/employees'
import { invites } from '../../../local-server/tables/invites'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, press, says } from '../../../tests/page'
import { request } from '@/api/request'
import { sendEvent } from '@/core/events'
import StaffDetail from './StaffDetail.vue'

const server = useLocalServer()
const row = (id: number) => server.world.rows(employees, 'A1').get(id)
const text = () => document.body.textContent
const entries = () => [...document.querySelectorAll('[role=menuitem]')].map((one) => one.textContent!.trim())

async function open(id: number, account = 'owner') {
  await server.signIn(account)
  const { router } = await mountApp(StaffDetail, {}, `/center/A1/staff/${id}`)
  await says('기본 정보')
  await settled()
  return router
}
async function openMenu(name: string | RegExp) {
  button(name).dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
  await vi.waitFor(() => expect(entries().length).toBeGreaterThan(0))
}

it('shows an employee without the resident number, and the links that the rights allow', async () => {
  await open(1)
  expect(text()).toContain('2,850,000원')
  expect(text()).not.toContain('900311')
  await openMenu('더보기')
  expect(entries()).toEqual([
    '수정',
    '근로계약 작성',
    '근로계약 내역',
    '재직증명서 발급',
    '증명서 발급 내역',
    '삭제',
  ])
  sendEvent('tools-usage-changed', { code: 'A1', toolId: 'employment-contracts', enabled: false })
  await vi.waitFor(() => expect(entries()).not.toContain('근로계약 작성'))
})

it('loads the contract permissions once for somebody who comes back to the page', async () => {
  await open(1)
  const get = vi.spyOn(request, 'get')
  document.dispatchEvent(new Event('visibilitychange'))
  window.dispatchEvent(new Event('focus'))
  await settled()
  expect(get.mock.calls.filter(([, url]) => url === '/documents/contracts/settings/')).toHaveLength(1)
})

it('offers no certificate of employment for a former employee', async () => {
  await open(5)
  await openMenu('더보기')
  expect(entries()).toContain('증명서 발급 내역')
  expect(entries()).not.toContain('재직증명서 발급')
})

it('opens the permissions before it creates a link for an account without any', async () => {
  await open(4)
  button('연동 초대 링크').click()
  await says('계정에 줄 권한을 먼저 저장해 주세요.')
  await says('계정 연동 전')
  expect(document.querySelector('[role=dialog]')).toBeNull()
  await press('저장')
  await says('권한을 저장했습니다. 계정을 연동하면 적용됩니다.')
  button('연동 초대 링크').click()
  await says('권한 탭에서 저장한 권한으로 연결됩니다.')
  await vi.waitFor(() =>
    expect(document.querySelector<HTMLInputElement>('input[readonly]')?.value).toContain('/invite/'),
  )
})

it('creates no link for somebody who has left the centre meanwhile', async () => {
  await open(2)
  Object.assign(row(2), { status: '퇴사' })
  await openMenu(/^연결 계정 관리/)
  await press('추가 계정 초대')
  await says('진행하지 않았습니다. 퇴사 1명: ')
  expect(server.world.rows(invites).rows.filter(({ staff }) => staff === 2)).toEqual([])
})

it('stays on the tab with unsaved permissions that would be lost', async () => {
  await open(2)
  await press('권한')
  await says('기본 기능')
  document.querySelector<HTMLElement>('[role=checkbox][aria-label="직원 관리"]')!.click()
  await settled()
  await press('메모')
  await vi.waitFor(() => expect(document.querySelector('[role=dialog], [role=alertdialog]')).toBeTruthy())
  expect(text()).toContain('저장하지 않은 변경이 있습니다.')
})

it('asks which of several accounts to unlink', async () => {
  await open(6)
  await openMenu(/^연결 계정 관리/)
  buttons('연동 끊기')[0]!.click()
  await says('해제할 계정')
  expect(text()).toMatch(/연결된 사용자: \S+ · 직원, /)
  expect(button('연동 해제').disabled).toBe(true)
  expect(row(6).linked_users).toHaveLength(2)
})

it.each([
  ['shows how things stand when nobody knows whether somebody was deleted', true, 'StaffDetail'],
  ['leaves a deleted record without asking about its unsaved rights', false, 'StaffList'],
])('%s', async (_what, lost, page) => {
  const router = await open(4)
  await press('권한')
  await says('기본 기능')
  document.querySelector<HTMLElement>('[role=checkbox][aria-label="직원 관리"]')!.click()
  await settled()
  if (lost) server.world.faults = [{ route: 'DELETE /staff/{id}/', lost }]
  await openMenu('더보기')
  await press('삭제')
  await press('삭제')
  await settled()
  if (lost) await says('직원 정보를 찾을 수 없습니다.')
  expect(router.currentRoute.value.name).toBe(page)
})

it('keeps unsaved permissions when neither the deletion nor the record gets a response', async () => {
  await open(4)
  await press('권한')
  await says('기본 기능')
  const box = document.querySelector<HTMLElement>('[role=checkbox][aria-label="직원 관리"]')!
  box.click()
  await settled()
  server.world.faults = [
    { route: 'DELETE /staff/{id}/', status: 503 },
    { route: 'GET /staff/{id}/', status: 503 },
  ]
  await openMenu('더보기')
  await press('삭제')
  await press('삭제')
  await says('직원 정보를 불러오지 못했습니다.')
  await press('다시 시도')
  await settled()
  expect(text()).not.toContain('직원 정보를 찾을 수 없습니다.')
  expect([box.isConnected, box.getAttribute('aria-checked')]).toEqual([true, 'true'])
})

it('offers to end the employment instead of deleting an employee with an account', async () => {
  const router = await open(2)
  await openMenu('더보기')
  await press('삭제')
  await says('연결된 계정이 있어 삭제할 수 없습니다.')
  await press('퇴사 처리로 이동')
  expect(router.currentRoute.value.name).toBe('StaffEdit')
  expect(row(2).name).toBe('이직원')
})
