import type { InternalAxiosRequestConfig } from 'axios'
import { apiClient } from '@/core/apiClient'
import { isAccessLost } from '@/core/errors'
import { centerMemberView } from '@/core/center/centerMemberView'
import { authSession, currentAccount } from '@/core/session/authSession'
import type { useUserStore } from '@/core/session/userStore'
import type { PagedListPage } from '@/core/tableTypes'

const LIFETIME = 30_000
const MOST_PAGES = 4
const MOST_ROWS = 100
const READS = ['get', 'head', 'options']

/** Recently loaded pages of all lists, shown while a fresh copy loads. */
function createPageCache() {
  const pages = new Map<string, { storedAt: number; answer: string }>()
  let scope = ''
  const cache = {
    /** Incremented when the cache is cleared. Responses to earlier requests aren't stored. */
    revision: 0,
    enter(newScope: string) {
      if (newScope !== scope) cache.clear()
      scope = newScope
    },
    get(key: string) {
      const found = pages.get(key)
      if (found && Date.now() - found.storedAt <= LIFETIME)
        return JSON.parse(found.answer) as PagedListPage<any>
      pages.delete(key)
    },
    /** Returns the most recent key that begins with `start`. */
    latest(start: string) {
      return [...pages.keys()].findLast((key) => key.startsWith(start))
    },
    put(key: string, page: PagedListPage<any>, revision: number) {
      if (revision !== cache.revision || page.results.length > MOST_ROWS) return
      pages.delete(key)
      pages.set(key, { storedAt: Date.now(), answer: JSON.stringify(page) })
      if (pages.size > MOST_PAGES) pages.delete(pages.keys().next().value!)
    },
    clear() {
      pages.clear()
      cache.revision++
    },
  }
  return cache
}

export const pageCache = createPageCache()

/** Whether a list should be loaded again when the user returns to it: after 10 seconds, plus 0.1 seconds per row. */
export const isOutdated = ({ length }: unknown[], loadedAt: number) =>
  Date.now() - loadedAt > 10_000 + length * 100

/** Everything besides the centre that the server's responses depend on. */
export const answeredFor = (user: ReturnType<typeof useUserStore>) => [
  currentAccount(),
  user.role,
  user.activeRole,
  user.loggingOut,
  centerMemberView.version,
]
/** Clears the cache if it belongs to another account or centre. */
export const enterPageCache = (center: string, user: ReturnType<typeof useUserStore>) =>
  pageCache.enter(JSON.stringify([center, ...answeredFor(user), authSession.version]))

/**
 * Calls `report` for every request that may change data, when it is sent and when it ends. Returns a function that stops this.
 */
export function observeWrites(report: () => void) {
  const check = (request?: Pick<InternalAxiosRequestConfig, 'method'>) => {
    if (!READS.includes((request?.method ?? 'get').toLowerCase())) report()
  }
  const mark = (request: InternalAxiosRequestConfig) => {
    check(request)
    return request
  }
  // Synchronous: otherwise every request would be prepared a moment later, perhaps in another session.
  const requests = apiClient.interceptors.request.use(mark, undefined, { synchronous: true })
  const answers = apiClient.interceptors.response.use(
    (answer) => {
      check(answer.config)
      return answer
    },
    (error) => {
      check(error?.config)
      throw error
    },
  )
  return () => {
    apiClient.interceptors.request.eject(requests)
    apiClient.interceptors.response.eject(answers)
  }
}

let guarded = false
/** Clears the cache whenever its pages may be outdated or no longer permitted. Stays active until the page is closed. */
export function guardPageCache() {
  if (guarded) return
  guarded = true
  observeWrites(pageCache.clear)
  apiClient.interceptors.response.use(undefined, (error) => {
    if (isAccessLost(error)) pageCache.clear()
    throw error
  })
  for (const event of ['staff-access-updated', 'blur', 'storage'])
    window.addEventListener(event, pageCache.clear)
  document.addEventListener('visibilitychange', pageCache.clear)
}
