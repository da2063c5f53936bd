import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { useEventListener, useTimeoutFn } from '@vueuse/core'
import { listInbox, listMoreInbox, type InboxItem, type InboxPage } from '@/api/inbox'
import { TYPING_PAUSE } from '@/composables/useSearchText'
import { isAttendanceLocked } from '@/core/center/attendanceLock'
import { isCancelled, logFailure } from '@/core/errors'
import { onPageReturn } from '@/core/pageReturn'
import { timestampOf } from '@/utils/dates'
import { createLatestReads } from '@/utils/latestReads'
import type { InboxPlace } from './useInboxPlace'
import type { InboxAddress } from './useInboxQuery'

type Progress = 'loading' | 'ready' | 'failed'

/** Loads the rows that the address asks for, page by page. Responses for an earlier list are dropped. */
export function useInboxList(address: InboxAddress, place: InboxPlace) {
  const { source, unread } = address
  const rows = shallowRef<InboxItem[]>([])
  const total = ref(0)
  const next = ref('')
  const progress = ref<Progress>('loading')
  const pageProgress = ref<Progress>('ready')
  const canManage = ref(false)
  let refreshing: AbortSignal | undefined
  /** A notification has arrived that the response to the running request may lack. */
  let isOutdated = false
  /** Notifications marked as read here: the response to an earlier request may still show them as unread. */
  const marks = new Map<InboxItem['id'], string>()
  const search = ref(address.search.value)
  /** The search text that the list itself has written to the address. The address change that follows starts no new search. */
  let written = search.value

  const reads = createLatestReads()
  onScopeDispose(reads.dispose)
  const pause = useTimeoutFn(load, TYPING_PAUSE, { immediate: false })
  useEventListener(
    window,
    'notification-inbox-changed',
    ({ detail }) => detail && void refresh({ hasNews: true }),
  )
  onPageReturn(() => refresh())
  watch([address.search, source, unread], ([text, ...now], [, ...before]) => {
    const isNarrowedAnew = now.some((value, at) => value !== before[at])
    if (isNarrowedAnew) canManage.value = false
    if (text !== written) search.value = written = text
    else if (!isNarrowedAnew) return
    void load()
  })
  void load()

  /**
   * The inbox can be opened while a check-in kiosk runs, but hides notifications of that centre until it is unlocked.
   */
  const shown = computed(() =>
    rows.value.filter(({ data }) => !isAttendanceLocked(String(data?.center_code ?? ''))),
  )
  const lockedCount = computed(() => rows.value.length - shown.value.length)

  return {
    rows: shown,
    isLocked: computed(() => lockedCount.value > 0),
    search,
    progress,
    pageProgress,
    hasMore: computed(() => !!next.value),
    next,
    canManage,
    count: computed(() => Math.max(total.value, rows.value.length) - lockedCount.value),
    load,
    loadMore,
    refresh,
    type,
    markRead,
  }

  function type(text: string) {
    if (text === search.value) return
    search.value = text
    empty()
    pause.start()
  }

  /** Clears the list and cancels all waiting and running requests. */
  function empty() {
    pause.stop()
    rows.value = []
    total.value = 0
    next.value = ''
    progress.value = 'loading'
    pageProgress.value = 'ready'
    return reads.start()
  }

  async function load() {
    const signal = empty()
    const text = search.value
    if (text !== address.search.value) {
      written = text
      await address.write({ search: text })
    }
    if (signal.aborted) return
    try {
      const page = await readFirst({ signal })
      if (signal.aborted) return
      take(page)
      takeSummary(page)
      progress.value = 'ready'
    } catch (cause) {
      if (signal.aborted || isCancelled(cause)) return
      logFailure('inbox', cause)
      progress.value = 'failed'
    }
  }

  function readFirst(options: Parameters<typeof listInbox>[1]) {
    const narrowed = unread.value ? { unread: 1 as const } : {}
    return listInbox({ search: search.value.trim(), source: source.value, ...narrowed }, options)
  }
  function takeSummary({ count, canManageNotices }: Awaited<ReturnType<typeof readFirst>>) {
    total.value = count
    canManage.value = canManageNotices
  }

  /** Loads the list again in the background, as far as the user has scrolled. */
  async function refresh({ hasNews = false } = {}) {
    if (progress.value === 'failed' || (progress.value === 'loading' && hasNews)) return load()
    if (progress.value === 'loading') return
    if (isRefreshing() || pageProgress.value === 'loading') return void (isOutdated ||= hasNews)
    const signal = (refreshing = reads.start())
    const options = { signal, skipProgress: true }
    isOutdated = false
    try {
      const first = await readFirst(options)
      let found = first
      while (found.next && place.isBelowTop() && isOlder(rows.value.at(-1), found.rows.at(-1))) {
        const more = await listMoreInbox(found.next, options)
        found = { ...more, rows: [...found.rows, ...more.rows] }
      }
      if (signal.aborted) return
      await place.keepInSight(() => {
        rows.value = []
        take(found)
        takeSummary(first)
        pageProgress.value = 'ready'
      })
    } catch (cause) {
      // Keep the present rows: the next return to the page tries again.
      if (!isCancelled(cause)) logFailure('inbox', cause)
    } finally {
      if (refreshing === signal) refreshing = undefined
    }
    if (isOutdated) void refresh()
  }
  function isRefreshing() {
    return refreshing?.aborted === false
  }

  async function loadMore() {
    if (progress.value !== 'ready' || pageProgress.value === 'loading' || !next.value) return
    isOutdated ||= isRefreshing()
    const signal = reads.start()
    pageProgress.value = 'loading'
    try {
      const page = await listMoreInbox(next.value, { signal })
      if (signal.aborted) return
      take(page)
      pageProgress.value = 'ready'
      if (isOutdated) void refresh()
    } catch (cause) {
      if (signal.aborted || isCancelled(cause)) return
      logFailure('inbox', cause)
      pageProgress.value = 'failed'
    }
  }

  /** Adds a page. New notifications may have moved rows to it that are already listed. */
  function take(page: InboxPage) {
    const known = new Set(rows.value.map(({ id }) => id))
    rows.value = [...rows.value, ...page.rows.filter(({ id }) => !known.has(id)).map(withMark)]
    next.value = page.next
  }

  function markRead(id: InboxItem['id'], readAt: string) {
    marks.set(id, readAt)
    rows.value = rows.value.map(withMark)
  }
  function withMark(row: InboxItem): InboxItem {
    const read_at = row.read_at || marks.get(row.id)
    return read_at === row.read_at ? row : { ...row, read_at }
  }
}
const isOlder = (one?: InboxItem, other?: InboxItem) =>
  timestampOf(one?.created_at) < timestampOf(other?.created_at)
export type InboxList = ReturnType<typeof useInboxList>
