import { onScopeDispose } from 'vue'
import { useRoute, useRouter, type RouteLocationNormalized } from 'vue-router'
import { apiClient } from '@/core/apiClient'
import { extensionPath, extensions, type ExtensionId } from '@/utils/extensions'

/**
 * Keeps an extension within what it was opened for while it is on screen: its requests speak of the lesson in the address,
 * and links inside the extension may leave out the lesson and the other keys.
 */
export function useToolContext(center: string, toolId: ExtensionId) {
  const route = useRoute()
  const router = useRouter()
  const { lesson, contextQueryKeys = [] } = extensions[toolId]
  const lessonKeys = lesson ? ['lesson_context'] : []
  const lessonPath = lesson?.requests ?? new RegExp(`^/${toolId}/`)
  const home = `/center/${center}/${extensionPath(toolId)}`
  const isInside = ({ path }: RouteLocationNormalized) => path === home || path.startsWith(`${home}/`)

  if (lesson) {
    // At once, like the client's own: a request belongs to the session in which it was asked for.
    const interceptor = apiClient.interceptors.request.use(
      (request) => {
        const asked = String(route.query.lesson_context ?? '')
        const isOwn = request.headers.get('X-Center-Code') === center && lessonPath.test(request.url ?? '')
        // A repeated request keeps the lesson for which it was first sent.
        if (asked && isOwn && !request._retry) request.params = { ...request.params, lesson_context: asked }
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
