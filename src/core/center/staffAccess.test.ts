import { flushPromises } from '@vue/test-utils'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { effectScope, nextTick } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { staffAccess } from '../../../local-server/tables/centers'
import { useLocalServer } from '../../../tests/localServer'
import { apiClient } from '../apiClient'
import { sendEvent } from '../events'
import {
  canAccessRoute,
  canStaffAccess,
  fetchStaffAccess,
  routeStaffAccessRule,
  useStaffAccess,
  type StaffAccess,
  type StaffAccessResource,
} from './staffAccess'

const resource = (
  key: string,
  permissions: Record<string, boolean>,
  rest: Partial<StaffAccessResource> = {},
) => ({
  key,
  group: 'core' as const,
  scope: 'all' as const,
  permissions,
  ...rest,
})
const EXTENSION = { group: 'extensions' } as const

it.each([
  [resource('members', { view: true }), 'view', true],
  [resource('members', { view: true }), 'manage', false],
  [resource('members', { view: true }, { enabled: false }), 'view', false],
  [resource('members', { manage: true }), 'any', true],
  [resource('inventory', { manage: true }, EXTENSION), 'view', true],
  [resource('inventory', { view: false, manage: true }, EXTENSION), 'view', false],
  [resource('document-certificates', { member_issue: true }, EXTENSION), 'view', false],
  [resource('document-certificates', { staff_view: true }, EXTENSION), 'view', true],
])('%j grants %s: %s', (entry, action, expected) => {
  expect(canStaffAccess({ resources: [entry] }, entry.key, action)).toBe(expected)
})

const router = createRouter({
  history: createMemoryHistory(),
  routes: [{ path: '/:all(.*)*', redirect: '/' }],
})
const at = (path: string) => ({ ...router.resolve('/'), path: `/center/A1/${path}` })
it.each([
  ['dashboard', { public: true }],
  ['statistics', { anyView: ['members', 'consultation', 'payments'] }],
  ['notification/inbox', { public: true }],
  ['notification/send', { key: 'notifications', action: 'manage' }],
  ['shop/orders/3', { public: true }],
  ['extensions', { extensions: true }],
  ['utilities/timer', { key: 'utilities', action: 'view' }],
  ['center/setting/homepage', { admin: true }],
  ['prospect/create', { key: 'members', action: 'prospects', manage: true }],
  ['transport/today', { key: 'transport', action: 'manage' }],
  ['transport/plans/3/sessions', { key: 'transport', action: 'manage' }],
  ['lesson/12/attendance', { key: 'attendance', action: 'view' }],
  ['lesson/12/attendance/admin', { key: 'attendance', action: 'manage' }],
  ['lesson/12/schedule/', { key: 'lessons', action: 'manage' }],
  ['member/3', { key: 'members', action: 'view' }],
  ['mine', { denied: true }],
])('%s needs %j', (path, rule) => {
  expect(routeStaffAccessRule(at(path))).toMatchObject(rule)
})

it.each([
  ['certificates', 'extensions/certificates/issue', 'view'],
  ['employment-contracts', 'extensions/contracts/new', 'manage'],
  ['grade-management', 'extensions/grade-management/7/edit', 'write'],
  ['not-described', 'extensions/not-described', 'view'],
  ['not-described', 'extensions/not-described/new', 'manage'],
])('the tool %s at %s needs %s', (toolId, path, action) => {
  const matched = [{ props: { default: { toolId } } }]
  expect(routeStaffAccessRule({ ...at(path), matched })).toEqual({ key: toolId, action })
})

it('opens prospects only with the right to change members, and nothing while permissions are unknown', () => {
  const access = (manage: boolean): StaffAccess => ({
    resources: [resource('members', { prospects: true, manage })],
  })
  const open = (path: string, granted?: StaffAccess) => canAccessRoute(granted, at(path))
  expect([open('prospect', access(false)), open('prospect/create', access(false))]).toEqual([true, false])
  expect([open('prospect/create', access(true)), open('dashboard'), open('member')]).toEqual([
    true,
    true,
    false,
  ])
})

describe('loaded from the server', () => {
  const server = useLocalServer()
  let asked: string[]
  beforeEach(() => {
    asked = []
    const { fetch } = apiClient.defaults.env as unknown as { fetch: typeof globalThis.fetch }
    Object.assign(apiClient.defaults.env!, {
      fetch: (input: Request) => {
        if (input.url.endsWith('/staff/access/')) asked.push(input.headers.get('X-Center-Code')!)
        return fetch(input)
      },
    })
  })
  const use = (center: string) => {
    const scope = effectScope()
    return { ...scope.run(() => useStaffAccess(center))!, stop: () => scope.stop() }
  }

  it.each([
    ['owner', true, 'all'],
    ['teacher', true, 'assigned'],
    ['driver', false, 'assigned'],
    ['member', false, undefined],
  ])('%s sees members: %s, %s', async (username, can, scope) => {
    await server.signIn(username)
    const access = use('A1')
    await flushPromises()
    await vi.waitFor(() => expect(access.loading.value).toBe(false))
    expect([access.can('members'), access.scope('members')]).toEqual([can, scope])
    access.stop()
  })

  it('loads once for all screens, keeps the response 30 seconds and drops it when permissions change', async () => {
    await server.signIn('staff')
    const [one, two] = [use('A1'), use('A1')]
    await fetchStaffAccess('A1')
    expect(one.can('staff', 'manage')).toBe(false)
    await fetchStaffAccess('A1')
    await fetchStaffAccess('B2')
    expect(asked).toEqual(['A1', 'B2'])

    const rows = server.world.rows(staffAccess, 'A1')
    rows.get(2).resources.find(({ key }) => key === 'staff')!.permissions.manage = true
    sendEvent('staff-access-updated', { code: 'A1' })
    expect(one.ready.value).toBe(false)
    await fetchStaffAccess('A1')
    expect([one.can('staff', 'manage'), two.can('staff', 'manage')]).toEqual([true, true])
    expect(asked).toEqual(['A1', 'B2', 'A1'])
    one.stop()
    two.stop()
  })

  it.each([
    [{ status: 403, body: { detail: '퇴사한 계정입니다.' } }, '퇴사한 계정입니다.', false],
    [
      { status: 500, body: { detail: 'Traceback' } },
      '사용 권한을 확인하지 못했습니다. 다시 시도해 주세요.',
      true,
    ],
  ])(
    'reports why permissions are unknown, and removes rights only after a refusal: %j',
    async (fault, message, stays) => {
      await server.signIn('staff')
      await fetchStaffAccess('A1')
      sendEvent('staff-access-updated', { code: 'A1' })
      server.world.faults = [{ route: 'GET /staff/access/', ...fault }]
      const access = use('A1')
      expect(await fetchStaffAccess('A1')).toBeUndefined()
      await nextTick()
      expect([access.error.value, access.ready.value, access.can('members')]).toEqual([message, false, stays])
      access.stop()
    },
  )

  it('keeps the permissions when the account’s record arrives late', async () => {
    const user = await server.signIn('staff')
    const { userInfo } = user
    user.userInfo = null
    const access = use('A1')
    await fetchStaffAccess('A1')
    user.setUserInfo(userInfo)
    expect([access.ready.value, access.can('members')]).toEqual([true, true])
    await flushPromises()
    expect(asked).toEqual(['A1'])
    access.stop()
  })

  it('drops the response that belongs to the previous account', async () => {
    await server.signIn('staff')
    const answer = server.hold('GET /staff/access/')
    const late = fetchStaffAccess('A1')
    await answer.asked
    await server.signIn('driver')
    answer.release()
    expect(await late).toBeUndefined()
    expect(canStaffAccess(await fetchStaffAccess('A1'), 'members')).toBe(false)
  })
})
