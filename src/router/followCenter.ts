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
/** How long a step inside a centre waits for the role there, once the answer has failed to come on the way in. */
const PATIENCE_MS = 2_000
/** Between two looks at whether the account still belongs to its centre. */
const REST_MS = 300_000
let newest: Route | undefined

/**
 * A link may lead into another centre than the active one, and a new window begins in the centre that any other has chosen last. Whoever
 * teaches here and is a parent there must not meet the other centre's role, so the centre on the way becomes the active one.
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
 * What the server has changed about the account's centre since it was chosen takes effect on every new page, and on one that
 * people come back to; never under their hands.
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
    // The guard decides anew about the screen.
    await router.replace({ path, query, hash, force: true }).catch(() => {})
  }
  router.isReady().then(renew, () => {})
  onPageReturn(renew)
}
