import { apiClient } from '../apiClient'
import { useNotifications } from '../overlay/notifications'
import { authSession } from '../session/authSession'
import { fetchUserProfile } from '../session/userProfile'
import { useUserStore } from '../session/userStore'

/** One centre of the signed-in account. */
export interface CenterMembership {
  center_code: string
  center_name?: string | null
  role: string
}

/**
 * Makes a centre the active one, with the account's role there and the centre's current name. The caller
 * then navigates.
 */
export function enterCenter(center: CenterMembership & { name?: string; title?: string }) {
  const { center_code: code, role } = center
  const name = center.center_name || center.name || center.title
  useUserStore().setCenterAndRole(code, role, name || undefined)
  // Browsers send storage events to other windows only, but the layout of this one needs the new name as
  // well.
  if (name) window.dispatchEvent(new StorageEvent('storage', { key: 'active_center_name', newValue: name }))
}

export const NOT_CONNECTED = '연결되지 않은 교육기관입니다. 이용할 기관을 선택해 주세요.'

let asked: { version: number; centers: Promise<CenterMembership[]> } | undefined

/** Returns the account's centres. Callers during a running request share its response. */
function askForCenters() {
  const { version } = authSession
  if (asked?.version !== version) {
    const centers = apiClient
      .get<CenterMembership[]>('/center/my/', { skipCenter: true })
      .then(({ data }) => data)
      .finally(() => {
        if (asked?.centers === centers) asked = undefined
      })
    asked = { version, centers }
  }
  return asked.centers
}

/**
 * Enters the centre of the address that a sign-in leads to: signing in has cleared the active centre, and
 * without one the centre selection would open instead. Also loads the account's record.
 * Does nothing if `isWanted` returns false, because the person has gone elsewhere meanwhile. Returns false,
 * after a message, if the account doesn't belong to the centre.
 */
export async function enterTargetCenter(target: string, isWanted = () => true) {
  const [, segment] = /^\/center\/([^/?#]+)/.exec(target) ?? []
  if (!segment) return
  const { version } = authSession
  try {
    const code = decoded(segment)
    const [centers, account] = await Promise.all([askForCenters(), fetchUserProfile().catch(() => null)])
    const center = centers.find(({ center_code }) => center_code === code)
    if (authSession.version !== version || !isWanted()) return
    if (!center) {
      useNotifications().warning(NOT_CONNECTED)
      return false
    }
    if (account) useUserStore().setUserInfo(account)
    enterCenter(center)
  } catch {
    // Ignore the failure: the centre selection opens instead.
  }
}

function decoded(segment: string) {
  try {
    return decodeURIComponent(segment)
  } catch {
    // The address contains a damaged code, which no centre has.
    return segment
  }
}

/**
 * Loads the account's role in the active centre again: the stored one may have changed since the centre was
 * chosen. Returns true if the role has changed, and false if the account no longer belongs to the centre.
 */
export async function renewActiveCenter() {
  const user = useUserStore()
  const { version } = authSession
  const { activeCenter: code, activeRole: role } = user
  const centers = await askForCenters().catch(() => undefined)
  if (!Array.isArray(centers) || authSession.version !== version || user.activeCenter !== code) return
  const own = centers.filter(({ center_code }) => center_code === code)
  if (own.some((membership) => membership.role === role)) return
  const [center] = own
  if (center) enterCenter(center)
  else user.clearCenterAndRole()
  return !!center
}
