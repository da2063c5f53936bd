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
import { isFreeConnection } from '@/core/navigation/routePrefetcher'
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
  const serverPage = shallowRef(FIRST_STATE)
  const owner = computed(() => answeredFor(user))
  const queryKey = computed(() =>
    JSON.stringify([toValue(center), ...owner.value, toValue(url), toValue(filters), scope?.()]),
  )
  const subject = computed(() => JSON.stringify([toValue(center), ...owner.value, scope?.()]))

  /** Latest query, with the page that the server returned for it. */
  let lastQuery: BaseTableQuery | undefined
  /** Key of the page on screen. Empty if it has to be loaded again, even when the table requests the same page. */
  let appliedPage = ''
  /** Key of the search that the count on screen belongs to. */
  let countedSearch = ''
  /** Incremented when records may have changed. */
  let invalidations = 0
  let shownAt = 0
  let mounted = true
  /** Cancels the requests for the current page: its load and later refreshes. */
  let pageRequest = new AbortController()
  let exportRequest: AbortController | undefined
  const prefetcher = pagePrefetch({ request: requestAhead, allowed: mayPrefetch })

  const { selectedRows, see } = useSeenRows(selectedIds, rows)
  watch([subject, queryKey], startAnew, { flush: 'sync' })
  guardPageCache()
  watchSurroundings()
  onPageReturn(refresh)
  if (!fetchPage) showLatestCopy()

  return { rows, selectedIds, serverPage, queryKey, loadPage, reload, loadExportRows, selectedRows }

  /** Shows a cached page before the table requests one, so that the table is drawn with its rows. */
  function showLatestCopy() {
    enterPageCache(toValue(center), user)
    const copy = pageCache.get(pageCache.latest(pageKey().slice(0, -1)) ?? '')
    if (!copy) return
    show(copy)
    serverPage.value = { ...serverPage.value, loading: true }
  }

  async function loadPage(query: BaseTableQuery) {
    // The cached rows on screen may belong to another page.
    if (!lastQuery) clearRows(query.page)
    lastQuery = query
    enterPageCache(toValue(center), user)
    const key = pageKey(query)
    if (key === appliedPage) return settle()

    const copy = appliedPage || fetchPage ? undefined : pageCache.get(key)
    if (copy) {
      show(copy)
      countedSearch = searchKey()
    }
    const { revision } = pageCache
    const invalidated = invalidations
    const ahead = prefetcher.take(key)
    pageRequest.abort()
    const { signal } = (pageRequest = ahead?.controller ?? new AbortController())
    setLoading(true)
    // The key changes with the session, which doesn't cancel the request.
    const isCurrent = () => mounted && !signal.aborted && pageKey(query) === key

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
      if (!answer.results.length && page < query.page) return await loadPage({ ...query, page })
      if (!fetchPage) pageCache.put(key, answer, revision)
      show(answer, copy && JSON.stringify(copy.results) === JSON.stringify(answer.results))
      // The server may return another page than requested. The table switches to it and requests it next.
      if (answer.page > 0) lastQuery = { ...query, page: answer.page }
      appliedPage = pageKey(lastQuery)
      // The count may be outdated, and so would be the next page.
      if (invalidated !== invalidations) return
      countedSearch = searchKey()
      const next = { ...lastQuery, page: lastQuery.page + 1 }
      if (hasNextPage(answer)) prefetcher.prepare(pageKey(next), next)
    } catch (cause) {
      if (!isCurrent()) return
      const error = (await readRefusal(cause, failure)).text
      if (!isCurrent()) return
      invalidate()
      // Rows from `fetchPage` stay on screen, unless the user may no longer see them.
      if (!fetchPage || isAccessLost(cause)) rows.value = []
      serverPage.value = { ...serverPage.value, loading: false, error, countReady: false }
    }
  }

  /** Cancels the load of another page, because the current one is requested again. */
  function settle() {
    if (!serverPage.value.loading) return
    pageRequest.abort()
    pageRequest = new AbortController()
    setLoading(false)
  }

  async function reload() {
    selectedIds.value = []
    await loadAnew()
  }
  /** Loads the current page as if nothing were known about the list. */
  async function loadAnew() {
    if (!lastQuery) return
    invalidate()
    await loadPage(lastQuery)
  }

  /**
   * Loads the current page again in the background. Selection and edits are kept. If loading fails,
   * nothing changes.
   */
  async function refresh() {
    if (!lastQuery || serverPage.value.loading || hasUnsavedInput()) return
    if (serverPage.value.error) return loadAnew()
    if (!isOutdated(rows.value, shownAt)) return
    const { signal } = pageRequest
    shownAt = Date.now()
    try {
      const answer = await ask(lastQuery, { signal, skipProgress: true })
      checkAnswer(answer)
      if (signal.aborted || hasUnsavedInput()) return
      if (!answer.results.length && lastQuery.page > 1) return await loadAnew()
      const isSame = JSON.stringify(answer.results.map(mapRow)) === JSON.stringify(rows.value)
      show(answer, isSame)
    } catch {
      // Try again the next time the user returns to the page.
      shownAt = 0
    }
  }

  /** Loads all rows that match the current search and filters, or the selected ones. */
  async function loadExportRows({
    scope,
    selectedIds: wanted,
    projection,
    failure: exportFailure = '엑셀 자료를 불러오지 못했습니다. 다시 시도해 주세요.',
  }: Parameters<LoadExportRows>[0]): Promise<Row[]> {
    prefetcher.clear()
    const query = lastQuery ?? { search: '', ordering: '', page_size: 20, page: 1 }
    const key = pageKey(query)
    exportRequest?.abort()
    const { signal } = (exportRequest = new AbortController())
    const checkUnchanged = () => {
      if (!mounted || signal.aborted || pageKey(lastQuery ?? query) !== key)
        throw new ClientError('조회 조건이 변경되었습니다. 다시 다운로드해 주세요.')
    }

    // Rows that aren't on screen may have been selected in another search.
    const onScreen = new Set(rows.value.map(({ id }) => String(id)))
    const isElsewhere = (id: TableRowKey) => !onScreen.has(String(id))
    const search = scope === 'selected' && wanted.some(isElsewhere) ? '' : query.search
    let answer: PagedListPage<Answered>
    try {
      answer = await ask({ ...query, search, page: 1, page_size: ALL_ROWS, projection }, { signal })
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
  function searchKey() {
    return JSON.stringify([queryKey.value, authSession.version, lastQuery?.search || ''])
  }

  function mayPrefetch() {
    return prefetch && mounted && Boolean(authSession.getAccess()) && !document.hidden && isFreeConnection()
  }

  function setLoading(loading: boolean) {
    serverPage.value = { ...serverPage.value, loading, error: '', countReady: countedSearch === searchKey() }
  }

  function clearRows(page = 1) {
    rows.value = []
    serverPage.value = { ...FIRST_STATE, page }
  }

  /** Records may have changed: keeps the rows on screen, but loads the next page from the server instead of the cache. */
  function invalidate() {
    invalidations++
    pageCache.clear()
    prefetcher.clear()
    appliedPage = countedSearch = ''
  }

  function stopRequests() {
    prefetcher.clear()
    pageRequest.abort()
    exportRequest?.abort()
  }

  /** Prepares for another list, or for the same one with other filters. */
  function startAnew([now]: string[], [before]: string[]) {
    stopRequests()
    appliedPage = countedSearch = ''
    selectedIds.value = []
    // With other filters, rows from `fetchPage` stay until the new ones arrive.
    if (fetchPage && now === before) setLoading(true)
    else clearRows()
  }

  function watchSurroundings() {
    const stopObserving = observeWrites(invalidate)
    useEventListener(window, 'staff-access-updated', ({ detail }) => {
      if (!detail?.code || detail.code === toValue(center)) invalidate()
    })
    useEventListener(window, ['focus', 'blur', 'online', 'offline'], prefetcher.clear)
    useEventListener(document, 'visibilitychange', prefetcher.clear)
    useEventListener((navigator as { connection?: EventTarget }).connection, 'change', prefetcher.clear)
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
