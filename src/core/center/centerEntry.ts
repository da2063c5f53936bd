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

/** Makes a centre the active one, with the account's role there and the name that it has now; the caller then navigates. */
export function enterCenter(center: CenterMembership & { name?: string; title?: string }) {
  const { center_code: code, role } = center
  const name = center.center_name || center.name || center.title
  useUserStore().setCenterAndRole(code, role, name || undefined)
  // The browser tells only other windows of a new name; the layout of this one listens too.
  if (name) window.dispatchEvent(new StorageEvent('storage', { key: 'active_center_name', newValue: name }))
}

export const NOT_CONNECTED = '연결되지 않은 교육기관입니다. 이용할 기관을 선택해 주세요.'

let asked: { version: number; centers: Promise<CenterMembership[]> } | undefined

/** Whoever asks while an answer is on its way waits for the same one. */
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
 * The last step before a sign-in leads to an address inside a centre: signing in forgets the active centre, and without
 * one the person would land on the centre selection instead. The account comes along, as it does from that page.
 * `isWanted` answers false when the person has gone elsewhere meanwhile. Answers false itself, and says so to the person, when the
 * account doesn't belong to that centre.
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
    // The centre selection takes over.
  }
}

function decoded(segment: string) {
  try {
    return decodeURIComponent(segment)
  } catch {
    // The code of no centre.
    return segment
  }
}

/**
 * Reads anew which role the account has in the active centre: what is stored is as old as the choice of that centre. Answers true
 * when the role has changed, and false when the account no longer belongs there.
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
