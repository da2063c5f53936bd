import type { StaffPermissionGrant, StaffPermissionResource } from '@/api/staff'

type SavedPermission = Pick<StaffPermissionResource, 'key' | 'permissions' | 'scope'>

/** Handing things out belongs to running them. */
const WITH_TRANSACTIONS = ['inventory', 'seat-lockers']
const EMPLOYED_NO_MORE = '퇴사'

/** Grants or withdraws one action, with what can't stand without it. */
export function setPermission(resource: StaffPermissionResource, action: string, granted: boolean) {
  const { key, permissions } = resource
  permissions[action] = granted
  if ('view' in permissions) {
    if (granted && action !== 'view') permissions.view = true
    if (!granted && action === 'view') for (const other in permissions) permissions[other] = false
    if (WITH_TRANSACTIONS.includes(key)) {
      if (granted && action === 'manage') permissions.transact = true
      if (!granted && action === 'transact') permissions.manage = false
    }
  }
  for (const audience of ['member', 'staff']) {
    if (granted && action === `${audience}_issue`) permissions[`${audience}_view`] = true
    if (!granted && action === `${audience}_view`) permissions[`${audience}_issue`] = false
  }
}

/** The actions that are ticked together with the whole resource. */
const actionsOf = ({ permissions, permission_labels }: StaffPermissionResource) =>
  Object.keys(permission_labels).filter((action) => Object.hasOwn(permissions, action))

export function setResource(resource: StaffPermissionResource, granted: boolean) {
  for (const action of actionsOf(resource)) setPermission(resource, action, granted)
}

/** true: all its actions are granted, "indeterminate": some are. */
export function resourceState(resource: StaffPermissionResource): boolean | 'indeterminate' {
  const granted = actionsOf(resource).filter((action) => resource.permissions[action])
  if (!granted.length) return false
  return granted.length === actionsOf(resource).length || 'indeterminate'
}

/** The form in which a resource is saved, and by which a change is told. */
export const savedForm = ({ key, permissions, ...rest }: StaffPermissionResource): SavedPermission => ({
  key,
  permissions: { ...permissions },
  ...('scope' in rest && { scope: rest.scope }),
})

/** Extensions that the centre doesn't use are neither shown nor sent. */
export const isShown = ({ group, enabled }: StaffPermissionResource) => group === 'core' || enabled === true

export const selectedAccount = ({ accounts, membership_id: id }: Partial<StaffPermissionGrant>) =>
  Array.isArray(accounts) ? accounts.find((one) => String(one.membership_id) === String(id)) : undefined

export function isEditable(grant: Partial<StaffPermissionGrant>) {
  if (grant.employment_status === EMPLOYED_NO_MORE) return false
  return grant.mode === 'prelink' || !!selectedAccount(grant)?.editable
}

/** Nothing has been granted yet, or everything was taken away: the whole of it has to be sent. */
export const needsWhole = (grant: Partial<StaffPermissionGrant>) =>
  (grant.mode === 'prelink' && !grant.configured) || !!selectedAccount(grant)?.access_suspended
