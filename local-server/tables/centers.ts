import { canStaffAccess, type StaffAccessResource } from '../../src/core/center/staffAccessRules'
import { extensionIds } from '../../src/utils/extensions'
import { fail } from '../core/errors'
import type { Call } from '../core/server'
import { table } from '../core/store'
import type { World } from '../core/world'
import { PERMISSIONS } from './permissions'

/** Names by centre code. Only codes of six letters or digits, as the real server assigns them, can be opened from the inbox. */
const CENTER_NAMES = { A1: '한빛 태권도', B2: '소리샘 음악학원', SAE501: '새솔 미술학원' }
export interface Membership {
  id: number
  user: number
  center_code: string
  center_name: string
  role: string
  /** An employee whose own child is taught here. */
  is_guardian: boolean
  /** The employee has left and can't enter the centre until permissions are saved again. */
  is_suspended?: boolean
}
const belongs = (user: number, center_code: keyof typeof CENTER_NAMES, role: string) => ({
  user,
  center_code,
  center_name: CENTER_NAMES[center_code],
  role,
  is_guardian: role === 'staff',
})
/** The centres of each account, with its role there. The account "newcomer" has none yet. */
export const memberships = table<Membership>('memberships', () =>
  [
    belongs(1, 'A1', 'admin'),
    belongs(1, 'B2', 'admin'),
    belongs(2, 'A1', 'staff'),
    belongs(3, 'A1', 'instructor'),
    belongs(3, 'B2', 'member'),
    belongs(4, 'A1', 'driver'),
    belongs(5, 'A1', 'member'),
    belongs(6, 'B2', 'admin'),
    belongs(5, 'SAE501', 'member'),
    belongs(6, 'SAE501', 'admin'),
    // An employee's account that nobody uses to sign in. Its id is high, so that new accounts can get the ids
    // right after those of the sample accounts.
    belongs(90, 'A1', 'staff'),
  ].map((row, index) => ({ ...row, id: index + 1 })),
)
export const centerName = (rows: World['rows'], code: string) =>
  rows(memberships, '').rows.find(({ center_code }) => center_code === code)?.center_name ?? ''
export const membershipOf = ({ world, user }: Call, center: string) =>
  world.rows(memberships).rows.find((row) => row.user === user && row.center_code === center)
/** Returns the centres that the account may enter. */
export const openMemberships = ({ world, user }: Call) =>
  world.rows(memberships).rows.filter((row) => row.user === user && !row.is_suspended)
export const entered = (call: Call) =>
  openMemberships(call).find(({ center_code }) => center_code === call.center) ??
  fail(403, '이 교육기관에 연결되어 있지 않습니다.')

type Grants = Record<string, string[]>
const CORE = PERMISSIONS.filter(({ group }) => group === 'core').map(({ key }) => key)
const everything = (keys: string[]): Grants =>
  Object.fromEntries(
    PERMISSIONS.filter(({ key }) => keys.includes(key)).map(({ key, permission_labels }) => [
      key,
      Object.keys(permission_labels),
    ]),
  )
/** Returns all areas with their actions, and whether each action is permitted. */
export const resources = (
  granted: Grants,
  scope: StaffAccessResource['scope'] = 'all',
): StaffAccessResource[] =>
  PERMISSIONS.map(({ key, group, permission_labels, scope_options }) => ({
    key,
    group,
    enabled: true,
    permissions: Object.fromEntries(
      Object.keys(permission_labels).map((action) => [action, !!granted[key]?.includes(action)]),
    ),
    scope: scope_options ? scope : 'all',
  }))

/**
 * Permissions of the sample employees. The office may do everything except manage staff and contracts; the instructor may teach,
 * and the driver may drive.
 */
export const staffAccess = table('staff access', () => [
  {
    id: 2,
    resources: resources({
      ...everything([...CORE, ...extensionIds]),
      staff: ['view'],
      billing: [],
      'employment-contracts': [],
    }),
  },
  {
    id: 3,
    resources: resources(
      {
        ...everything([
          'attendance',
          'evaluation-sheets',
          'grade-management',
          'exam-builder',
          'member-reports',
          'lesson-notes',
          'assignments',
          'rank-exam',
        ]),
        members: ['view'],
        lessons: ['view'],
        schedule: ['view'],
        utilities: ['view'],
      },
      'assigned',
    ),
  },
  { id: 4, resources: resources({ transport: ['view', 'manage'], schedule: ['view'] }, 'assigned') },
])

const resourcesOf = (call: Call) =>
  call.rows(staffAccess).rows.find(({ id }) => id === call.user)?.resources ?? []
export const isAdmin = (call: Call) => membershipOf(call, call.center)?.role === 'admin'
export const canAccess = (call: Call, key: string, action?: string) =>
  isAdmin(call) || canStaffAccess({ resources: resourcesOf(call) }, key, action)
/** Whether the account may only see the records of an area that are assigned to it. */
export const isBound = (call: Call, key: string) =>
  !isAdmin(call) && resourcesOf(call).some((entry) => entry.key === key && entry.scope === 'assigned')
/** Tells whether the account sees the centre as a member. Employees can switch to that view. */
export const seesAsMember = (call: Call) =>
  membershipOf(call, call.center)?.role === 'member' || call.http.req.header('X-Center-View') === 'member'
