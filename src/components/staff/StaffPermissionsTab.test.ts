import { expect, it, vi } from 'vitest'
import { staffAccess } from '../../../local-server/tables/centers'
import { employees } from '../../../local-server/tables/employees'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, press, says } from '../../../tests/page'
import type { StaffPermissionResource } from '@/api/staff'
import { resourceState, setPermission, setResource } from './permissionRules'
import StaffPermissionsTab from './StaffPermissionsTab.vue'

const server = useLocalServer()
const grantsOf = (user: number) => server.world.rows(staffAccess, 'A1').get(user).resources
const box = (label: string) => document.querySelector<HTMLElement>(`[role=checkbox][aria-label="${label}"]`)!
const isTicked = (label: string) => box(label).getAttribute('aria-checked')

async function open(staffId: number) {
  await server.signIn()
  await mountApp(StaffPermissionsTab, { code: 'A1', staffId }, `/center/A1/staff/${staffId}`)
  await settled()
}

const resource = (
  key: string,
  granted: string,
  labels = 'view transact manage',
): StaffPermissionResource => ({
  key,
  group: 'core',
  label: key,
  permissions: Object.fromEntries(labels.split(' ').map((one) => [one, granted.split(' ').includes(one)])),
  permission_labels: Object.fromEntries(labels.split(' ').map((one) => [one, one])),
})
const RIGHTS = 'member_view member_issue staff_view staff_issue'
it.each([
  ['inventory', '', 'manage', true, 'view transact manage'],
  ['inventory', 'view transact manage', 'transact', false, 'view'],
  ['inventory', 'view transact manage', 'manage', false, 'view transact'],
  ['members', 'view transact manage', 'view', false, ''],
  ['members', '', 'manage', true, 'view manage'],
  ['document-certificates', '', 'staff_issue', true, 'staff_view staff_issue'],
  ['document-certificates', RIGHTS, 'member_view', false, 'staff_view staff_issue'],
])('%s with "%s": %s becomes %s', (key, before, action, granted, after) => {
  const one = resource(key, before, key.startsWith('document') ? RIGHTS : undefined)
  setPermission(one, action, granted)
  expect(Object.keys(one.permissions).filter((name) => one.permissions[name])).toEqual(
    after.split(' ').filter(Boolean),
  )
})

it("selects a resource as a whole, without actions that it doesn't have", () => {
  const one = resource('members', 'view')
  one.permission_labels.extra = '추가'
  expect(resourceState(one)).toBe('indeterminate')
  setResource(one, true)
  expect([resourceState(one), 'extra' in one.permissions]).toEqual([true, false])
})

it('sends the changes, and keeps them when a colleague has saved first', async () => {
  await open(2)
  expect([isTicked('직원 관리'), button('저장').disabled]).toEqual(['false', true])
  box('직원 관리').click()
  await settled()
  const told = vi.fn()
  window.addEventListener('staff-access-updated', told)
  button('저장').click()
  await says('권한을 저장했습니다.')
  expect(grantsOf(2).find(({ key }) => key === 'staff')!.permissions).toEqual({ view: true, manage: true })
  expect(told).toHaveBeenCalledOnce()
  window.removeEventListener('staff-access-updated', told)

  box('상담 관리').click()
  Object.assign(grantsOf(2)[0]!.permissions, { view: false, colleague: true })
  await settled()
  button('저장').click()
  await says('최신 권한 불러오기')
  expect([isTicked('상담 관리'), button('저장').disabled]).toEqual(['false', true])
})

it('keeps the changes for another attempt when the save gets no response', async () => {
  await open(2)
  box('직원 관리').click()
  await settled()
  server.world.faults = [{ route: 'PATCH /staff/{id}/permissions/', status: 500 }]
  await press('저장')
  await says('저장 결과를 확인하지 못했습니다.')
  expect(isTicked('직원 관리')).toBe('true')
  await press('저장')
  await says('권한을 저장했습니다.')
  expect(grantsOf(2).find(({ key }) => key === 'staff')!.permissions.manage).toBe(true)
})

it('also saves a change that was undone after a request without a response', async () => {
  await open(2)
  box('직원 관리').click()
  await settled()
  server.world.faults = [{ route: 'PATCH /staff/{id}/permissions/', lost: true }]
  await press('저장')
  await says('저장 결과를 확인하지 못했습니다.')
  box('직원 관리').click()
  await settled()
  await press('저장')
  await says('권한을 저장했습니다.')
  expect(isTicked('직원 관리')).toBe('false')
  expect(grantsOf(2).find(({ key }) => key === 'staff')!.permissions.manage).toBe(false)
})

it('asks nothing on leaving after the changes were discarded, even if the permissions fail to load', async () => {
  await server.signIn()
  const { router } = await mountApp(StaffPermissionsTab, { code: 'A1', staffId: 2 }, '/center/A1/staff/2')
  await settled()
  box('직원 관리').click()
  await settled()
  server.world.faults = [{ route: 'GET /staff/{id}/permissions/', status: 503 }]
  await press('취소')
  await press('나가기')
  await says('권한을 불러오지 못했습니다. 다시 시도해 주세요.')
  expect(document.body.textContent).toContain('연결 계정: 이직원')
  await router.push('/center/A1/staff')
  expect(router.currentRoute.value.path).toBe('/center/A1/staff')
})

it('saves all permissions before an account is linked, even without a change', async () => {
  await open(4)
  await says('계정 연동 전')
  button('저장').click()
  await says('권한을 저장했습니다. 계정을 연동하면 적용됩니다.')
  expect(server.world.rows(employees, 'A1').get(4).grant).toHaveLength(grantsOf(2).length)
  expect(button('저장').disabled).toBe(true)
})

it("doesn't let former employees receive permissions", async () => {
  await open(5)
  await says('퇴사 직원은 재직 상태를 먼저 복구해 주세요.')
})
