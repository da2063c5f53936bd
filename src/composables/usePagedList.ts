import {
  computed,
  onScopeDispose,
  ref,
  shallowRef,
  toValue,
  watch,
  type MaybeRefOrGetter,
  type Ref,
} from 'vue'
import { useEventListener } from '@vueuse/core'
import { request, type RequestOptions } from '@/api/request'
import { authSession } from '@/core/session/authSession'
import { isAccessLost } from '@/core/errors'
import { onPageReturn } from '@/core/pageReturn'
import { readRefusal } from '@/core/refusal'
import type {
  BaseTableQuery,
  LoadExportRows,
  PagedListPage,
  ServerPageState,
  TableRowKey,
} from '@/core/tableTypes'
import { hasUnsavedInput } from '@/core/session/unsavedInput'
import { useUserStore } from '@/core/session/userStore'
import { afterPaint } from '@/utils/afterPaint'
import { ClientError } from '@/utils/clientError'
import { ALL_ROWS } from '@/utils/tableColumn'
import { pagePrefetch } from '@/utils/pagePrefetch'
import {
  answeredFor,
  enterPageCache,
  guardPageCache,
  isOutdated,
  observeWrites,
  pageCache,
} from './table/pagedListCache'
import { useSeenRows } from './table/useSeenRows'

const FIRST_STATE: ServerPageState = { count: 0, page: 1, loading: true, error: '' }
const SLOW_NETWORKS = ['slow-2g', '2g', '3g']
type NetworkInformation = EventTarget & { saveData?: boolean; effectiveType?: string }
const network = () => (navigator as { connection?: NetworkInformation }).connection

interface PagedListOptions<Answered, Row> {
  center: MaybeRefOrGetter<string>
  /** The list's address, relative to the API base. */
  url?: MaybeRefOrGetter<string>
  /**
   * Loads a page, instead of `url`, for screens that need other data with it. The rows stay on screen until new ones arrive, and
   * pages are neither cached nor prefetched.
   */
  fetchPage?: (query: Record<string, unknown>, signal: AbortSignal) => Promise<PagedListPage<Answered>>
  filters?: MaybeRefOrGetter<Record<string, unknown>>
  /** Identifies what the list is about, such as a member. When it changes, the rows are cleared immediately. */
  scope?: () => unknown
  failure?: string
  /** Converts a row of the response to the row that the screen shows. */
  mapRow?: (row: Answered, index: number) => Row
  /** Fetch the next page ahead of time. */
  prefetch?: boolean
}

/**
 * The rows of a list that the server pages, searches and sorts. The table passes its query to `loadPage`. A recently loaded page
 * shows at once while a fresh copy loads.
 */
export function usePagedList<Row extends { id: TableRowKey }, Answered = Row>({
  center,
  url = '',
  fetchPage,
  filters = {},
  scope,
  failure = '목록을 불러오지 못했습니다. 다시 시도해 주세요.',
  mapRow = (row) => row as unknown as Row,
  prefetch = !fetchPage,
}: PagedListOptions<Answered, Row>) {
  const user = useUserStore()
  const rows = shallowRef<Row[]>([]) as Ref<Row[]>
  const selectedIds = ref<TableRowKey[]>([])
  const serverPage = shallowRef<ServerPageState>({ ...FIRST_STATE, page_size: 20 })
  const owner = computed(() => answeredFor(user))
  const queryKey = computed(() =>
    JSON.stringify([toValue(center), ...owner.value, toValue(url), toValue(filters), scope?.()]),
  )
  const subject = computed(() => JSON.stringify([toValue(center), ...owner.value, scope?.()]))

  let lastQuery: BaseTableQuery | undefined
  let appliedPage = ''
  let requestedPage = ''
  let countedSearch = ''
  let generation = 0
  let invalidations = 0
  let shownAt = 0
  let mounted = true
  let pageRequest: AbortController | undefined
  let exportRequest: AbortController | undefined
  const prefetcher = pagePrefetch({ request: requestAhead, allowed: mayPrefetch })

  const { selectedRows, see } = useSeenRows(selectedIds, rows)
  watch([subject, queryKey], ([now], [before]) => (fetchPage && now === before ? narrow() : startAnew()), {
    flush: 'sync',
  })
  guardPageCache()
  watchSurroundings()
  onPageReturn(refresh)
  /** Cached page, shown before the table requests it, so that the table is drawn with its rows. */
  let standing = fetchPage ? undefined : standAtOnce()

  return { rows, selectedIds, serverPage, queryKey, loadPage, reload, loadExportRows, selectedRows }

  function standAtOnce() {
    enterPageCache(toValue(center), user)
    const key = pageCache.latest(pageKey().slice(0, -1))
    const copy = key && pageCache.get(key)
    if (!copy) return
    show(copy)
    serverPage.value = { ...serverPage.value, loading: true }
    return { key, copy }
  }

  async function loadPage(query: BaseTableQuery, force = false) {
    lastQuery = query
    enterPageCache(toValue(center), user)
    if (force) {
      forgetApplied()
      pageCache.clear()
    }
    const key = pageKey(query)
    if (key === appliedPage) {
      if (requestedPage !== key) settle(query)
      return
    }

    const { revision } = pageCache
    const isStanding = !force && key === standing?.key
    const copy = isStanding
      ? standing!.copy
      : force || appliedPage || fetchPage
        ? undefined
        : pageCache.get(key)
    if (standing && !isStanding) clearRows()
    standing = undefined
    if (copy) {
      if (!isStanding) show(copy)
      countedSearch = searchKey(query)
    }
    if (force) prefetcher.clear()
    const ahead = force ? undefined : prefetcher.take(prefetchKey(key))
    requestedPage = key
    const load = ++generation
    const session = authSession.version
    const invalidated = invalidations
    pageRequest?.abort()
    const { signal } = (pageRequest = ahead?.controller ?? new AbortController())
    if (!isStanding)
      serverPage.value = {
        ...serverPage.value,
        loading: true,
        error: '',
        countReady: !force && countedSearch === searchKey(query),
      }
    const isCurrent = () =>
      mounted && load === generation && pageKey(lastQuery!) === key && session === authSession.version

    try {
      if (copy) await afterPaint()
      // Await only a prefetched page: any `await` would delay the request until everything around the list is drawn.
      let answer = ahead && (await ahead.answer)
      if (!isCurrent()) return
      if (!answer || invalidated !== invalidations) answer = await ask(query, { signal })
      if (!isCurrent()) return
      checkAnswer(answer)
      const page = lastPage(answer)
      // The only row of the last page was deleted, so the server has returned an empty page.
      if (!answer.results.length && page < query.page) return await loadPage({ ...query, page }, force)
      if (!fetchPage) pageCache.put(key, answer, revision)
      show(answer, copy && JSON.stringify(copy.results) === JSON.stringify(answer.results))
      countedSearch = invalidated === invalidations ? searchKey(query) : ''
      // The server may return another page than requested. The table switches to it and requests it next.
      if (answer.page > 0) lastQuery = { ...query, page: answer.page }
      appliedPage = pageKey(lastQuery)
      if (invalidated === invalidations && hasNextPage(answer)) {
        const next = { ...lastQuery, page: lastQuery.page + 1 }
        prefetcher.prepare(prefetchKey(pageKey(next)), next)
      }
    } catch (cause) {
      if (signal.aborted || !isCurrent()) return
      const error = (await readRefusal(cause, failure)).text
      if (!isCurrent()) return
      forgetApplied()
      pageCache.clear()
      // Rows from `fetchPage` stay on screen, unless the user may no longer see them.
      if (!fetchPage || isAccessLost(cause)) rows.value = []
      serverPage.value = { ...serverPage.value, loading: false, error, countReady: false }
    }
  }

  /** Cancels the load of another page, because the current one is requested again. */
  function settle(query: BaseTableQuery) {
    if (!serverPage.value.loading) return
    generation++
    pageRequest?.abort()
    const countReady = countedSearch === searchKey(query)
    serverPage.value = { ...serverPage.value, loading: false, error: '', countReady }
  }

  async function reload() {
    selectedIds.value = []
    if (lastQuery) await loadPage(lastQuery, true)
  }

  /**
   * Loads the current page again in the background. Selection and edits are kept. If loading fails,
   * nothing changes.
   */
  async function refresh() {
    if (!lastQuery || serverPage.value.loading || hasUnsavedInput()) return
    if (serverPage.value.error) return loadPage(lastQuery, true)
    if (!isOutdated(rows.value, shownAt)) return
    const [load, asked] = [generation, lastQuery]
    const { signal } = (pageRequest = new AbortController())
    shownAt = Date.now()
    try {
      const answer = await ask(asked, { signal, skipProgress: true })
      checkAnswer(answer)
      if (load !== generation || asked !== lastQuery || hasUnsavedInput()) return
      if (!answer.results.length && asked.page > 1) return await loadPage(asked, true)
      const isSame = JSON.stringify(answer.results.map(mapRow)) === JSON.stringify(rows.value)
      show(answer, isSame)
    } catch {
      // Try again the next time the user returns to the page.
      shownAt = 0
    }
  }

  /** Loads all rows that match the current search and filters, or the selected ones among them. */
  async function loadExportRows({
    scope,
    selectedIds: wanted,
    projection,
    failure: exportFailure = '엑셀 자료를 불러오지 못했습니다. 다시 시도해 주세요.',
  }: Parameters<LoadExportRows>[0]): Promise<Row[]> {
    prefetcher.clear()
    const query = lastQuery ?? { search: '', ordering: '', page_size: 20, page: 1 }
    const key = pageKey(query)
    const session = authSession.version
    exportRequest?.abort()
    const { signal } = (exportRequest = new AbortController())
    const checkUnchanged = () => {
      const isSame = mounted && !signal.aborted && pageKey(lastQuery ?? query) === key
      if (!isSame || session !== authSession.version)
        throw new ClientError('조회 조건이 변경되었습니다. 다시 다운로드해 주세요.')
    }

    let answer: PagedListPage<Answered>
    try {
      answer = await ask({ ...query, page: 1, page_size: ALL_ROWS, projection }, { signal })
    } catch (cause) {
      const { text } = await readRefusal(cause, exportFailure)
      checkUnchanged()
      throw new ClientError(text)
    }
    checkUnchanged()
    if (!Array.isArray(answer.results) || answer.results.length !== answer.count)
      throw new ClientError('전체 목록을 확인하지 못했습니다. 다시 시도해 주세요.')
    const all = answer.results.map(mapRow)
    if (scope !== 'selected') {
      see(all)
      return all
    }
    const ids = new Set(wanted.map(String))
    const selected = all.filter((row) => ids.has(String(row.id)))
    if (selected.length !== ids.size)
      throw new ClientError('선택한 자료가 변경되었습니다. 목록을 다시 확인해 주세요.')
    return selected
  }

  function ask(
    query: BaseTableQuery & { projection?: string },
    options: RequestOptions & { signal: AbortSignal },
  ) {
    if (fetchPage) return fetchPage({ ...toValue(filters), ...query }, options.signal)
    const params = { paged: 1, ...query, ...toValue(filters) }
    const get = query.page_size === ALL_ROWS ? request.getLong : request.get
    return get<PagedListPage<Answered>>(toValue(center), toValue(url), { params, ...options })
  }

  async function requestAhead(query: BaseTableQuery, signal: AbortSignal) {
    const answer = await ask(query, { signal, skipProgress: true, skipAuthRefresh: true })
    checkAnswer(answer)
    return answer.page === query.page && answer.page_size === query.page_size ? answer : undefined
  }

  /** `areShown`: the rows are already on screen and aren't drawn again. */
  function show({ results, ...page }: PagedListPage<Answered>, areShown = false) {
    if (!areShown) rows.value = results.map(mapRow)
    shownAt = Date.now()
    serverPage.value = { ...page, loading: false, error: '', countReady: true }
  }

  function pageKey(...query: BaseTableQuery[]) {
    return JSON.stringify([queryKey.value, authSession.version, ...query])
  }
  function searchKey({ search }: BaseTableQuery) {
    return JSON.stringify([queryKey.value, authSession.version, search || ''])
  }
  function prefetchKey(page: string) {
    return JSON.stringify([page, invalidations])
  }

  function mayPrefetch() {
    const { saveData, effectiveType = '' } = network() ?? {}
    const isFast = navigator.onLine && !saveData && !SLOW_NETWORKS.includes(effectiveType)
    return prefetch && mounted && Boolean(authSession.getAccess()) && !document.hidden && isFast
  }

  function clearRows() {
    rows.value = []
    serverPage.value = FIRST_STATE
  }

  function forgetApplied() {
    standing = undefined
    appliedPage = ''
    countedSearch = ''
  }

  /** Records may have changed: keeps the rows on screen, but loads the next page from the server instead of the cache. */
  function invalidate() {
    invalidations++
    pageCache.clear()
    prefetcher.clear()
    forgetApplied()
  }

  function stopRequests() {
    generation++
    prefetcher.clear()
    pageRequest?.abort()
    exportRequest?.abort()
  }

  /** Prepares for new filters of the same list: its rows stay until the new ones arrive. */
  function narrow() {
    stopRequests()
    forgetApplied()
    selectedIds.value = []
    serverPage.value = { ...serverPage.value, loading: true, error: '', countReady: false }
  }

  /** Clears everything, because the list, the account or the centre has changed. */
  function startAnew() {
    stopRequests()
    forgetApplied()
    clearRows()
    selectedIds.value = []
  }

  function watchSurroundings() {
    const stopObserving = observeWrites(invalidate)
    useEventListener(window, 'staff-access-updated', ({ detail }) => {
      if (!detail?.code || detail.code === toValue(center)) invalidate()
    })
    useEventListener(window, ['focus', 'blur', 'online', 'offline'], prefetcher.clear)
    useEventListener(document, 'visibilitychange', prefetcher.clear)
    useEventListener(network(), 'change', prefetcher.clear)
    onScopeDispose(() => {
      mounted = false
      stopRequests()
      stopObserving()
    })
  }
}

function checkAnswer(answer: PagedListPage<unknown>) {
  if (!Array.isArray(answer?.results) || !Number.isInteger(answer.count))
    throw new ClientError('목록 응답 형식을 확인해 주세요.')
}

/** Returns the number of the last page, or 1 if the list isn't paged. */
const lastPage = ({ count, page_size: size }: PagedListPage<unknown>) =>
  size > 0 ? Math.max(1, Math.ceil(count / size)) : 1

function hasNextPage({ page, page_size: size, count }: PagedListPage<unknown>) {
  return size >= 1 && size <= 100 && page * size < count
}
