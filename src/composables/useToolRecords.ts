import { computed, proxyRefs, watch, type Ref } from 'vue'
import { useTimeoutFn } from '@vueuse/core'
import { statusOf } from '@/core/errors'
import { readPage, type FetchPage } from './table/fetchAllPages'
import { useLoad } from './useLoad'
import { TYPING_PAUSE } from './useSearchText'
import type { ToolTable } from './useToolTable'

const FAILURE = '목록을 불러오지 못했습니다. 다시 시도해 주세요.'

interface ToolRecordsOptions {
  page: Ref<number>
  fetchPage: FetchPage
  /** The screen's filters, as the server is asked; `search` waits until the typing pauses. */
  query?: () => Record<string, unknown>
  /** What the list is about: nothing of another one stays on screen. */
  scope?: () => unknown
  failure?: string
  /** The server's reason comes first: where people can do something about it. */
  tellsReason?: boolean
}
export type ToolRecords<Row> = ReturnType<typeof useToolRecords<Row>>

/**
 * The rows of an extension's list, a page at a time. Filters lead to the first page, whatever changes together is asked for
 * once, and older rows stay until the new ones are there. Comes after the table's `remember`, so that a list that somebody
 * returns to asks for its remembered page only.
 */
export function useToolRecords<Row>(
  table: ToolTable,
  {
    page,
    fetchPage,
    query = () => ({}),
    scope = () => '',
    failure = FAILURE,
    tellsReason,
  }: ToolRecordsOptions,
) {
  const { data, loading, error, reload } = useLoad({
    key: 'list',
    read: (_key, signal) => read({ ...query(), ...table.params, page: page.value }, signal),
    failure,
    tellsReason,
  })
  const pause = useTimeoutFn(reload, TYPING_PAUSE, { immediate: false })

  watch(
    () => JSON.stringify(query()),
    () => (page.value = 1),
    { flush: 'sync' },
  )
  watch(asked, ([scopeNow, searchNow], [scopeBefore, searchBefore]) => {
    pause.stop()
    const isSameList = scopeNow === scopeBefore
    if (!isSameList) data.value = undefined
    if (isSameList && searchNow !== searchBefore) pause.start()
    else void reload()
  })
  watch(data, leaveMissingPage)

  return proxyRefs({
    rows: computed(() => data.value?.results ?? []),
    count: computed(() => data.value?.count ?? 0),
    page,
    loading: computed(() => loading.value || pause.isPending.value),
    error,
    reload,
  })

  function asked() {
    const { search, ...filters } = query()
    return [scope(), search, [filters, table.params, page.value]].map((part) => JSON.stringify(part))
  }

  async function read(params: Record<string, unknown>, signal: AbortSignal) {
    try {
      return readPage<Row>(await fetchPage(params, signal))
    } catch (cause) {
      // What the user may no longer see leaves the screen.
      if (!signal.aborted && [401, 403].includes(statusOf(cause))) data.value = undefined
      throw cause
    }
  }

  /** The list has become shorter than the page that is on screen. */
  function leaveMissingPage() {
    const { results, count } = data.value ?? {}
    if (!results || results.length || !count) return
    page.value = Math.max(1, Math.min(page.value - 1, Math.ceil(count / table.params.page_size)))
  }
}
