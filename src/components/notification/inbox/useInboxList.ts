import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { useEventListener, useTimeoutFn } from '@vueuse/core'
import { listInbox, listMoreInbox, type InboxItem, type InboxPage } from '@/api/inbox'
import { TYPING_PAUSE } from '@/composables/useSearchText'
import { isAttendanceLocked } from '@/core/center/attendanceLock'
import { isCancelled, logFailure } from '@/core/errors'
import { onPageReturn } from '@/core/pageReturn'
import { momentOf } from '@/utils/dates'
import { createLatestReads } from '@/utils/latestReads'
import type { InboxPlace } from './useInboxPlace'
import type { InboxAddress } from './useInboxQuery'

type Progress = 'loading' | 'ready' | 'failed'

/** The rows that the address asks for, page after page. Nothing of an older list ever lands in a newer one. */
export function useInboxList(address: InboxAddress, place: InboxPlace) {
  const { source, unread } = address
  const rows = shallowRef<InboxItem[]>([])
  const total = ref(0)
  const next = ref('')
  const progress = ref<Progress>('loading')
  const pageProgress = ref<Progress>('ready')
  const canManage = ref(false)
  let refreshing: AbortSignal | undefined
  /** Something has come that the reading under way may not bring. */
  let isOutdated = false
  /** What was read here: a list that was asked for before may answer after. */
  const marks = new Map<InboxItem['id'], string>()
  const search = ref(address.search.value)
  /** What the address has from here: coming back, it is no new search. */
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

  /** The inbox opens also while a check-in kiosk runs, but what it tells of that centre's members stays behind the lock. */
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
    search.value = text
    empty()
    pause.start()
  }

  /** Also ends whatever waits or runs. */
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

  /** Reads the list anew behind what is on screen, as far down as somebody looks at it. */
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
      // What is there stays, and the next return asks again.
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

  /** What has come meanwhile moves rows on to the next page: each is listed once. */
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
  momentOf(one?.created_at) < momentOf(other?.created_at)
export type InboxList = ReturnType<typeof useInboxList>
