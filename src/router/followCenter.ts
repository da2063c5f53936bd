import { promiseTimeout } from '@vueuse/core'
import type { RouteLocationResolved } from 'vue-router'
import { resolveActiveCenter } from '@/core/center/activeCenter'
import { authSession } from '@/core/session/authSession'
import { enterTargetCenter } from '@/core/center/centerEntry'
import { isPublicRoute } from '@/core/navigation/routeRules'
import { restoreSession } from '@/core/session/session'
import { useUserStore } from '@/core/session/userStore'

type Route = Pick<RouteLocationResolved, 'path' | 'name' | 'meta' | 'params'>
/** How long a step inside a centre waits for the role there, once the answer has failed to come on the way in. */
const PATIENCE_MS = 2_000
let newest: Route | undefined

/**
 * A link may lead into another centre than the active one, and a reload may find that another tab has chosen one. Whoever
 * teaches here and is a parent there must not meet the other centre's role, so the centre on the way becomes the active one.
 */
export async function followCenter(to: Route, from: Route) {
  newest = to
  const { code } = to.params
  const active = () => resolveActiveCenter(useUserStore())
  if (!to.path.startsWith('/center/') || !code || active() === code || isPublicRoute(to)) return
  await restoreSession()
  if (!authSession.getAccess() || !active()) return
  const entering = enterTargetCenter(to.path, () => newest === to)
  await (code === from.params.code ? Promise.race([entering, promiseTimeout(PATIENCE_MS)]) : entering)
}
