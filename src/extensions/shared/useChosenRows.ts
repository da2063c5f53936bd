import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { readPage, type FetchPage } from '@/composables/table/fetchAllPages'
import { isCancelled } from '@/core/errors'
import { ClientError } from '@/utils/clientError'
import { createLatestReads } from '@/utils/latestReads'
import { extensionErrorText } from './extensionClient'

const PAGE_SIZE = 100
const CHANGED = '검색 조건이 변경되었습니다. 다시 선택해 주세요.'

export interface ChosenRowsOptions<Row> {
  fetchPage: FetchPage
  /** The search and filters of the list. A change clears the selection. */
  scope: () => unknown
  /** Query parameters that load all results. */
  all: () => Record<string, unknown>
  most?: number
  /** Messages shown when there are more than `most` results, or when the search has changed while they loaded. */
  tooMany?: string
  changed?: string
  /** Whether a row can be selected. */
  isAllowed?: (row: Row) => boolean
}

/**
 * Rows selected across the pages of a list. Each keeps the revision it had when it was selected: if a
 * colleague changes the record, the user has to check it again.
 */
export function useChosenRows<Row extends { id: number | string }>(options: ChosenRowsOptions<Row>) {
  const {
    most = 500,
    tooMany = `한 번에 ${most}명까지 처리할 수 있습니다. 검색 조건을 좁혀 주세요.`,
    changed = CHANGED,
    isAllowed = () => true,
  } = options
  const chosen = shallowRef(new Map<string, Row>())
  /**
   * Rows that the user selected (or unselected: `undefined`) while all results were loading. They override
   * the loaded results.
   */
  const meanwhile = new Map<string, Row | undefined>()
  const busy = ref(false)
  const error = ref('')
  const reads = createLatestReads()
  onScopeDispose(reads.dispose)
  const scopeText = () => JSON.stringify(options.scope())
  watch(scopeText, clear, { flush: 'sync' })

  const rows = computed(() => [...chosen.value.values()])
  return {
    rows,
    busy,
    error,
    isChosen: (row: Row) => chosen.value.has(String(row.id)),
    toggle,
    clear,
    chooseAll,
  }

  function toggle(row: Row) {
    const id = String(row.id)
    const next = new Map(chosen.value)
    if (!next.delete(id) && isAllowed(row)) next.set(id, { ...row })
    chosen.value = next
    if (busy.value) meanwhile.set(id, next.get(id))
  }

  function clear() {
    reads.cancelAll()
    busy.value = false
    error.value = ''
    chosen.value = new Map()
  }

  /** Selects all results of the current search. Selects none if the search changes or there are too many. */
  async function chooseAll() {
    if (busy.value) return
    const signal = reads.start()
    const asked = scopeText()
    busy.value = true
    error.value = ''
    meanwhile.clear()
    try {
      const found = await readAll(signal)
      if (!signal.aborted) chosen.value = withMeanwhile(found.filter(isAllowed))
    } catch (cause) {
      const text = isCancelled(cause) ? '' : await extensionErrorText(cause)
      if (!signal.aborted) error.value = text
    }
    if (!signal.aborted) busy.value = false
    else if (scopeText() !== asked) error.value = changed
  }

  function withMeanwhile(found: Row[]) {
    const all = new Map(found.map((row) => [String(row.id), row]))
    for (const [id, row] of meanwhile)
      if (row) all.set(id, row)
      else all.delete(id)
    return all
  }

  async function readAll(signal: AbortSignal) {
    const found: Row[] = []
    const params = options.all()
    for (let page = 1; ; page++) {
      const answer = await options.fetchPage({ ...params, page, page_size: PAGE_SIZE }, signal)
      const { results, count } = readPage<Row>(answer)
      if (count > most) throw new ClientError(tooMany)
      found.push(...results)
      if (signal.aborted || !results.length || page * PAGE_SIZE >= count) return found
    }
  }
}
