import { onScopeDispose } from 'vue'
import { useRoute, useRouter, type RouteLocationNormalized } from 'vue-router'
import { apiClient } from '@/core/apiClient'
import { extensionPath, extensions, type ExtensionId } from '@/utils/extensions'

/**
 * Keeps the context of an open extension: its requests include the lesson in the address, and links within
 * the extension keep the lesson and the extension's other query keys.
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
    // Synchronous, like the client's own interceptor: a request belongs to the session in which it was
    // started.
    const interceptor = apiClient.interceptors.request.use(
      (request) => {
        const asked = String(route.query.lesson_context ?? '')
        const isOwn = request.headers.get('X-Center-Code') === center && lessonPath.test(request.url ?? '')
        // A retried request keeps its original lesson.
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
      // Back and Forward have already changed the history entry: replace it, because a new entry would send
      // the user forward again.
      const isOnEntry = router.options.history.location === to.fullPath
      return { path: to.path, hash: to.hash, query, ...(isOnEntry && { replace: true }) }
    }),
  )
}
