import { onScopeDispose } from 'vue'
import { useRoute, useRouter, type RouteLocationNormalized } from 'vue-router'
import { apiClient } from '@/core/apiClient'
import { lessonToolIds } from '@/utils/lessonTools'

/** Beginnings of the server's paths whose records belong to lessons; all others begin with the tool's name. */
const LESSON_PATHS: Record<string, RegExp> = {
  assignments: /^\/tools\/(assignments\/|assignment-members\/$)/,
}

/**
 * Keeps an extension within what it was opened for while it is on screen: its requests speak of the lesson in the address,
 * and links inside the extension may leave out the lesson and the other keys.
 */
export function useToolContext(center: string, toolId: string, contextQueryKeys: string[]) {
  const route = useRoute()
  const router = useRouter()
  const lessonKeys = lessonToolIds.has(toolId) ? ['lesson_context'] : []
  const lessonPath = LESSON_PATHS[toolId] ?? new RegExp(`^/${toolId}/`)
  const home = `/center/${center}/extensions/${toolId}`
  const isInside = ({ path }: RouteLocationNormalized) => path === home || path.startsWith(`${home}/`)

  if (lessonKeys.length) {
    // At once, like the client's own: a request belongs to the session in which it was asked for.
    const interceptor = apiClient.interceptors.request.use(
      (request) => {
        const lesson = String(route.query.lesson_context ?? '')
        const isOwn = request.headers.get('X-Center-Code') === center && lessonPath.test(request.url ?? '')
        // A repeated request keeps the lesson for which it was first sent.
        if (lesson && isOwn && !request._retry) request.params = { ...request.params, lesson_context: lesson }
        return request
      },
      undefined,
      { synchronous: true },
    )
    onScopeDispose(() => apiClient.interceptors.request.eject(interceptor))
  }

  onScopeDispose(
    router.beforeEach((to, from) => {
      if (!isInside(to) || !isInside(from)) return true
      const keys = to.path === from.path ? lessonKeys : [...lessonKeys, ...contextQueryKeys]
      const carried = keys.filter((key) => from.query[key] && !(key in to.query))
      if (!carried.length) return true
      const query = { ...to.query, ...Object.fromEntries(carried.map((key) => [key, from.query[key]])) }
      // Back and Forward stand on their entry already: another one on top would catch whoever goes back.
      const isOnEntry = router.options.history.location === to.fullPath
      return { path: to.path, hash: to.hash, query, ...(isOnEntry && { replace: true }) }
    }),
  )
}
