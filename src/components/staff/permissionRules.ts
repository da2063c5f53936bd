import type { StaffPermissionGrant, StaffPermissionResource } from '@/api/staff'

type SavedPermission = Pick<StaffPermissionResource, 'key' | 'permissions' | 'scope'>

/** Resources whose `manage` permission requires `transact`. */
const WITH_TRANSACTIONS = ['inventory', 'seat-lockers']
const EMPLOYED_NO_MORE = '퇴사'

/** Grants or withdraws one action, and with it the actions that depend on it. */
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

/** The actions that are selected together with the whole resource. */
const actionsOf = ({ permissions, permission_labels }: StaffPermissionResource) =>
  Object.keys(permission_labels).filter((action) => Object.hasOwn(permissions, action))

export function setResource(resource: StaffPermissionResource, granted: boolean) {
  for (const action of actionsOf(resource)) setPermission(resource, action, granted)
}

/** Returns `true` if all actions are granted, "indeterminate" if only some are. */
export function resourceState(resource: StaffPermissionResource): boolean | 'indeterminate' {
  const granted = actionsOf(resource).filter((action) => resource.permissions[action])
  if (!granted.length) return false
  return granted.length === actionsOf(resource).length || 'indeterminate'
}

/** Returns a resource in the format in which it is saved. Also used to detect changes. */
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

/** Whether all permissions must be sent: none have been saved yet, or the account's access is suspended. */
export const needsWhole = (grant: Partial<StaffPermissionGrant>) =>
  (grant.mode === 'prelink' && !grant.configured) || !!selectedAccount(grant)?.access_suspended
