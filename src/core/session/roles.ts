export const ADMIN_ROLES: readonly string[] = ['admin', 'owner', 'superuser', 'platform_admin']
/** Roles whose permissions decide which screens of a centre they see. */
export const EMPLOYEE_ROLES: readonly string[] = ['instructor', 'staff', 'driver']
export const MEMBER_ROLES: readonly string[] = ['member']
export const DASHBOARD_ROLES: readonly string[] = [...ADMIN_ROLES, ...EMPLOYEE_ROLES]
/** Roles that work in a centre's extensions. */
export const EXTENSION_ROLES: readonly string[] = ['admin', 'staff', 'instructor']

export const normalizeRole = (role: unknown) =>
  String(role ?? '')
    .trim()
    .toLowerCase()
