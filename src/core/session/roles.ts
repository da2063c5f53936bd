/** The role of the account in the active centre. Members and guardians are both "member". */
export type Role = 'admin' | 'staff' | 'instructor' | 'driver' | 'member'

export const ADMIN_ROLES: readonly string[] = ['admin', 'owner', 'superuser', 'platform_admin']
export const EMPLOYEE_ROLES: readonly string[] = ['instructor', 'staff', 'driver']
export const MEMBER_ROLES: readonly string[] = ['member']
export const DASHBOARD_ROLES: readonly string[] = [...ADMIN_ROLES, ...EMPLOYEE_ROLES]
/** The roles whose centre screens are decided by their staff permissions alone. */
export const STAFF_ACCESS_ROLES: readonly string[] = ['staff', 'instructor', 'driver']
/** Who works in a centre's extensions. */
export const EXTENSION_ROLES: readonly string[] = ['admin', 'staff', 'instructor']

export const normalizeRole = (role: unknown) =>
  String(role ?? '')
    .trim()
    .toLowerCase()
