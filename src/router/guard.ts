import type { RouteLocationNormalized, RouteLocationRaw } from 'vue-router'
import { listMyMembers } from '@/api/myMembers'
import { resolveActiveCenter, resolveActiveRole } from '@/core/center/activeCenter'
import { apiClient, setDefaultCenter } from '@/core/apiClient'
import { centerMemberView } from '@/core/center/centerMemberView'
import { enterTargetCenter } from '@/core/center/centerEntry'
import { lockedCenter, lockPageOf } from '@/core/center/attendanceLock'
import { authSession } from '@/core/session/authSession'
import { useNotifications } from '@/core/overlay/notifications'
import { EMPLOYEE_ROLES } from '@/core/session/roles'
import {
  isForGuests,
  isHelpOnlyChange,
  isPublicRoute,
  resolvePostLoginTarget,
  resolveRoleHome,
} from '@/core/navigation/routeRules'
import { isHeldOnPage, isOnTheWayOut, restoreSession } from '@/core/session/session'
import { fetchStaffAccess, knownStaffAccess, mayOpen } from '@/core/center/staffAccess'
import type { CurrentUser } from '@/core/session/userProfile'
import { useUserStore } from '@/core/session/userStore'
import { applyCurrentMemberTitle } from '@/utils/memberTerminology'

type Route = RouteLocationNormalized
const LEAST_SECONDS = 30

/** Runs before every navigation. Returns whether the route opens, or the address to open instead. */
export async function guard(to: Route, from: Route): Promise<boolean | RouteLocationRaw> {
  if (isHeldOnPage()) return false
  // Opening or closing a help article needs no checks, except on a window's first page, which hasn't been checked yet.
  if (from.matched.length && isHelpOnlyChange(to, from)) return true
  // People who fill in a form must not wait for the session of somebody else on the same phone.
  if (to.name === 'PublicDocumentForm') return true
  await restoreSession()
  resolveRouteMeta(to)

  // A request that starts now must still arrive with a valid token.
  const signedIn = authSession.secondsLeft() > LEAST_SECONDS
  const user = useUserStore()
  const center = resolveActiveCenter(user)
  const role = resolveActiveRole(user)

  if (to.path === '/') return signedIn ? resolveRoleHome(role, center) : '/login'
  if (!signedIn && (to.path === '/select-center' || !isPublicRoute(to)))
    return { path: '/login', query: { next: to.fullPath } }
  if (signedIn) {
    if (to.path === '/login' && isOnTheWayOut()) return true
    if (to.path === '/login' || to.path === '/signup') {
      const target = resolvePostLoginTarget(to.query)
      // Without an active centre, enter the one in the target address, as after signing in.
      if (!center) await enterTargetCenter(target)
      return target
    }
    if (!center && needsCenter(to)) return '/select-center'
  }

  const code = String(to.params.code ?? '')
  if (code) setDefaultCenter(code)
  if (!signedIn) return true

  if (to.meta.platformAdmin && !(await managesPlatformNotices())) return '/403'
  if (to.name === 'CenterRoot') return resolveRoleHome(role, code || center)
  const locked = lockBefore(to, center)
  if (locked) return lockPageOf(locked, to.fullPath)
  const otherView = wayToOtherView(to, from)
  if (to.path.startsWith('/center/') && !isPublicRoute(to) && EMPLOYEE_ROLES.includes(role)) {
    // An open page changes its address, such as its search, without waiting for newer permissions: a late address would
    // overwrite what people have typed or chosen since. If a right is withdrawn, the layout hides the screen.
    const load = to.path === from.path ? knownStaffAccess : fetchStaffAccess
    const access = await load(code || center)
    // Nobody is redirected because permissions couldn't be loaded: the layout says so in place of the
    // screen, and can load them again.
    if (!access || mayOpen(to, role, access)) return true
    return otherView ?? turnAway({ name: 'Dashboard', params: { code: code || center }, replace: true })
  }
  const home = homeInstead(to, role, code)
  if (!mayOpen(to, role)) return otherView ?? turnAway(home)
  if (role !== 'member') return true
  if (!to.meta.ownMembers) return otherView && (await isMeantForWork(to, code)) ? otherView : true
  const own = await listMyMembers(code).catch(() => undefined)
  if (own) return own.some(({ id }) => String(id) === to.params.id) || (otherView ?? turnAway(home))
  const reason = '연결된 회원 정보를 불러오지 못했습니다. 다시 시도해 주세요.'
  return turnAway(home, applyCurrentMemberTitle(reason))
}

/**
 * Employees whose child attends the centre have a work view and a family view. Returns the route that
 * switches to the other view, if that one may open the page. Returns nothing right after a switch, so that
 * the guard doesn't switch back and forth.
 */
function wayToOtherView(to: Route, from: Route) {
  const { code } = to.params
  if (from.name === 'SwitchCenterView' || !EMPLOYEE_ROLES.includes(useUserStore().activeRole)) return
  const isMember = centerMemberView.isMember(String(code))
  if (!code || !(isMember || mayOpen(to, 'member'))) return
  const params = { code, mode: isMember ? 'work' : 'member' }
  return { name: 'SwitchCenterView', params, query: { next: to.fullPath } }
}

/** Employees and families get the same link to a sign-up. It is meant for work if the member isn't the user's own. */
async function isMeantForWork({ query: { member_id } }: Route, code: string) {
  const own = member_id ? await listMyMembers(code).catch(() => undefined) : undefined
  return !!own && !own.some(({ id }) => String(id) === member_id)
}

/**
 * Replaces titles that depend on the centre by their text. The route records keep the functions for the
 * next time.
 */
function resolveRouteMeta(to: Route) {
  const { title, breadcrumb } = to.meta
  if (typeof title === 'function') to.meta.title = title(to)
  if (typeof breadcrumb === 'function') to.meta.breadcrumb = breadcrumb(to)
}

function needsCenter(to: Route) {
  if (to.path.startsWith('/center/')) return true
  return !/^\/select-center(\/|$)/.test(to.path) && !isPublicRoute(to) && !to.meta.accountOnly
}

/** Loads the account each time: the right may have been withdrawn. */
async function managesPlatformNotices() {
  try {
    const { data } = await apiClient.get<CurrentUser>('/user/me/')
    return data.can_manage_platform_notices === true
  } catch {
    return false
  }
}

/**
 * Returns the centre whose lock blocks the route; empty if none does. While a check-in kiosk runs, the
 * centre's screens and the account's notices are locked.
 */
export function lockBefore(to: Route, activeCenter: string): string {
  if (isForGuests(to) || (to.meta.accountOnly && !to.path.includes('/notification/'))) return ''
  return lockedCenter(String(to.params.code ?? '') || activeCenter)
}

function turnAway(place: RouteLocationRaw, reason = '이 화면을 볼 권한이 없습니다.') {
  useNotifications().warning(reason)
  return place
}

/** Returns the page to open instead of a refused one, which is never the refused page itself. */
function homeInstead(to: Route, role: string, code: string): RouteLocationRaw {
  const home = resolveRoleHome(role, code)
  return typeof home === 'object' && 'name' in home && home.name === to.name ? '/select-center' : home
}
