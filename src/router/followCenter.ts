import { promiseTimeout } from '@vueuse/core'
import type { RouteLocationResolved, Router } from 'vue-router'
import { resolveActiveCenter } from '@/core/center/activeCenter'
import { authSession } from '@/core/session/authSession'
import { enterTargetCenter, NOT_CONNECTED, renewActiveCenter } from '@/core/center/centerEntry'
import { isPublicRoute } from '@/core/navigation/routeRules'
import { useNotifications } from '@/core/overlay/notifications'
import { progressIndicator } from '@/core/overlay/progress'
import { onPageReturn } from '@/core/pageReturn'
import { restoreSession } from '@/core/session/session'
import { hasUnsavedInput } from '@/core/session/unsavedInput'
import { useUserStore } from '@/core/session/userStore'

type Route = Pick<RouteLocationResolved, 'path' | 'name' | 'meta' | 'params' | 'matched'>
/**
 * Longest time in milliseconds that a navigation inside a centre waits for the account's role there. Only
 * needed if the role couldn't be loaded when the centre was opened.
 */
const PATIENCE_MS = 2_000
/** Time in milliseconds between two checks of whether the account still belongs to its centre. */
const REST_MS = 300_000
let newest: Route | undefined

/**
 * Makes the centre of the route the active one: a link may lead into another centre, and a new window
 * begins in the centre that any window has chosen last. Somebody who teaches in one centre and is a parent
 * in another must not get the wrong role.
 */
export async function followCenter(to: Route, from: Route) {
  newest = to
  if (isPublicRoute(to)) return
  const { code } = to.params
  const user = useUserStore()
  if (!to.path.startsWith('/center/') || !code || user.activeCenter === code) return
  await restoreSession()
  if (!authSession.getAccess() || !resolveActiveCenter(user)) return
  const entering = enterTargetCenter(to.path, () => newest === to)
  const waits = code === from.params.code ? Promise.race([entering, promiseTimeout(PATIENCE_MS)]) : entering
  if ((await waits) === false) return '/select-center'
}

/**
 * Applies a new role of the account in its centre, and leaves the centre if the account no longer belongs to it.
 * Checks this in every new window and when the user returns to one, but never while there is unsaved input.
 */
export function followMembership(router: Router) {
  const { currentRoute } = router
  let askedAt = 0

  async function renew() {
    await progressIndicator.calm()
    const isWanted = !!authSession.getAccess() && !!useUserStore().activeCenter && !hasUnsavedInput()
    if (!isWanted || isPublicRoute(currentRoute.value) || Date.now() - askedAt < REST_MS) return
    askedAt = Date.now()
    const belongs = await renewActiveCenter()
    const { path, query, hash } = currentRoute.value
    if (belongs === undefined || !path.startsWith('/center/')) return
    if (!belongs) useNotifications().warning(NOT_CONNECTED)
    // Run the guard again for this screen.
    await router.replace({ path, query, hash, force: true }).catch(() => {})
  }
  router.isReady().then(renew, () => {})
  onPageReturn(renew)
}
