import {
  computed,
  onMounted,
  onScopeDispose,
  reactive,
  ref,
  shallowReactive,
  shallowRef,
  watch,
  type Ref,
} from 'vue'
import { useTimeoutFn } from '@vueuse/core'
import { isFormer, readFormerAmong } from '@/api/members'
import { isFormerEmployee } from '@/api/staff'
import { useCenter } from '@/composables/useCenter'
import { NO_PEOPLE, type LoadedPeople } from '@/composables/usePersonSearch'
import { TYPING_PAUSE } from '@/composables/useSearchText'
import { loadProblem } from '@/core/permanentProblem'
import { formatCount } from '@/utils/count'
import { createLatestReads } from '@/utils/latestReads'
import {
  personDetail,
  personKey,
  readPersonPage,
  selectionDetail,
  type PersonSearchResult,
} from '@/utils/personSearch'
import type { PersonPanelProps } from './personPicker'

type Options = PersonPanelProps &
  Required<Pick<PersonPanelProps, 'modelValue' | 'pageSize' | 'maxSelection' | 'itemKey' | 'selectionKey'>>
const hasLeft = (row: PersonSearchResult) => isFormer(row) || isFormerEmployee(row)
interface PanelEvents {
  loaded: (page: LoadedPeople) => void
  change: (selection: any[]) => void
}

/** Search and selection of a panel. The selection is kept when the page changes and can include all pages. */
export function usePersonPanel(options: Options, isBlocked: Ref<boolean>, events: PanelEvents) {
  const center = useCenter()
  const rows = shallowRef<PersonSearchResult[]>([])
  const count = ref(0)
  const page = ref(1)
  const search = ref('')
  /** Only filters that have been used have a value. */
  const filterValues = reactive<Record<string, string | number>>({})
  const loading = ref(false)
  const loadError = ref('')
  const isWalking = ref(false)
  const message = ref('')
  /** The latest row of each person: the selection itself lacks the person's number. */
  const seen = shallowReactive(new Map<string, PersonSearchResult>())
  const reads = createLatestReads()
  let running = reads.start()
  const pause = useTimeoutFn(() => loadPage(1), TYPING_PAUSE, { immediate: false })

  const keyOf = (row: PersonSearchResult) => personKey(row, options.itemKey)
  const selectionKeyOf = (entry: any) => personKey(entry, options.selectionKey)
  const chosenKeys = computed(() => new Set(options.modelValue.map(selectionKeyOf)))

  watch([search, filterValues], schedule, { flush: 'sync' })
  watch(
    () => options.scopeKey,
    () => seen.clear(),
    { flush: 'sync' },
  )
  watch(
    () => JSON.stringify([options.scopeKey, options.query]),
    () => loadPage(1),
  )
  onMounted(() => loadPage(1))
  onScopeDispose(cancel)
  return {
    rows,
    count,
    page,
    search,
    filterValues,
    loading,
    loadError,
    isWalking,
    message,
    loadPage,
    reload: () => loadPage(page.value),
    composing,
    schedule,
    isChosen,
    isRefused,
    toggle,
    addPage,
    selectAll,
    remove,
    clear,
    detailOf,
  }

  function cancel() {
    pause.stop()
    reads.cancelAll()
    isWalking.value = false
  }

  /** Loads the first page once typing pauses. */
  function schedule() {
    composing()
    pause.start()
  }

  /** Clears the results until the search text is complete. */
  function composing() {
    cancel()
    rows.value = []
    loadError.value = ''
    page.value = 1
    loading.value = true
  }

  async function loadPage(number: number) {
    cancel()
    page.value = number
    rows.value = []
    loadError.value = ''
    message.value = ''
    const signal = (running = reads.start())
    loading.value = true
    try {
      const answer = await options.fetchPage(queryFor(number), signal)
      if (signal.aborted) return
      const found = readPersonPage(answer, number)
      remember(found.results)
      rows.value = found.results
      count.value = found.count
      page.value = found.page
      events.loaded({ ...(Array.isArray(answer) ? {} : answer), ...found })
    } catch (error) {
      const text = await loadProblem(error, NO_PEOPLE)
      if (signal.aborted) return
      loadError.value = text
      count.value = 0
    } finally {
      if (!signal.aborted) loading.value = false
    }
  }

  function queryFor(number: number) {
    const { query, pageSize } = options
    return { ...query, ...filterValues, search: search.value.trim(), page: number, page_size: pageSize }
  }

  function remember(people: PersonSearchResult[]) {
    for (const row of people) seen.set(keyOf(row), row)
  }

  function isChosen(row: PersonSearchResult) {
    return chosenKeys.value.has(keyOf(row))
  }

  function isRefused(row: PersonSearchResult) {
    return Boolean(options.isOptionDisabled?.(row))
  }

  function detailOf(entry: any) {
    const row = seen.get(selectionKeyOf(entry))
    return row ? personDetail(row) : selectionDetail(entry)
  }

  function toggle(row: PersonSearchResult, isWanted: boolean) {
    if (isBlocked.value || isWalking.value || isRefused(row)) return
    if (isWanted) addRows([row])
    else change(options.modelValue.filter((entry) => selectionKeyOf(entry) !== keyOf(row)))
  }

  function addRows(people: PersonSearchResult[]) {
    if (isBlocked.value) return
    remember(people)
    const { modelValue, maxSelection, toSelection = (row) => row } = options
    const keys = new Set(chosenKeys.value)
    const selection = [...modelValue]
    for (const row of people) {
      if (isRefused(row) || keys.has(keyOf(row))) continue
      keys.add(keyOf(row))
      selection.push(toSelection(row))
    }
    if (selection.length > maxSelection)
      return void (message.value = `한 번에 ${formatCount(maxSelection)}명까지 선택해 주세요.`)
    message.value = ''
    change(selection)
  }

  /** Selects everybody on the page. */
  async function addPage() {
    if (isBlocked.value || loading.value || isWalking.value) return
    const signal = running
    isWalking.value = true
    await addMany(rows.value, signal)
    if (!signal.aborted) isWalking.value = false
  }

  /**
   * Selects many people at once. Leaves out former members, unless the search asks for a status: users rarely check each name.
   */
  async function addMany(people: PersonSearchResult[], signal: AbortSignal) {
    const isAskedFor = Boolean(filterValues.status || options.query?.status)
    const ended = people.filter((row) => !isAskedFor && hasLeft(row) && !isChosen(row) && !isRefused(row))
    // Without a last day, it is unknown whether they have left: members who stay until the end of the month have the same status.
    const unclear = ended.filter((row) => isFormer(row) && row.end_day === undefined)
    const gone = await readFormerAmong(
      center,
      unclear.map(({ id }) => id!),
    )
    if (signal.aborted || isBlocked.value) return
    const former = ended.filter((row) => !gone || !unclear.includes(row) || gone.has(String(row.id)))
    addRows(people.filter((row) => !former.includes(row)))
    if (former.length && !message.value)
      message.value = `${former[0]!.status} ${formatCount(former.length)}명은 제외했습니다. 필요하면 한 명씩 선택해 주세요.`
  }

  function remove(entry: any) {
    if (!isBlocked.value && !isWalking.value) change(options.modelValue.filter((one) => one !== entry))
  }

  function clear() {
    if (!isBlocked.value && !isWalking.value) change([])
  }

  function change(selection: any[]) {
    events.change(selection)
  }

  /** Selects everybody found, page by page. Selects nobody if the number of people changes meanwhile. */
  async function selectAll() {
    if (isBlocked.value || loading.value || isWalking.value) return
    const { maxSelection } = options
    if (count.value > maxSelection)
      return void (message.value = `검색 결과가 ${formatCount(maxSelection)}명을 초과합니다. 조건을 좁혀 주세요.`)
    const signal = running
    isWalking.value = true
    message.value = ''
    try {
      const people = await collect(count.value, signal)
      if (people) await addMany(people, signal)
    } catch (error) {
      const text = await loadProblem(error, NO_PEOPLE)
      if (!signal.aborted) message.value = text
    } finally {
      if (!signal.aborted) isWalking.value = false
    }
  }

  async function collect(expected: number, signal: AbortSignal) {
    const { maxSelection, pageSize } = options
    const people = new Map<string, PersonSearchResult>()
    const query = queryFor(1)
    for (let number = 1; number <= Math.max(1, Math.ceil(expected / pageSize)); number++) {
      const answer = await options.fetchPage({ ...query, page: number }, signal)
      if (signal.aborted || isBlocked.value) return
      const total = Array.isArray(answer) ? undefined : answer.count
      if (typeof total === 'number' && total !== expected)
        return refuse('검색 결과가 변경되었습니다. 다시 검색한 뒤 선택해 주세요.')
      const { results } = readPersonPage(answer, number)
      for (const row of results) if (!people.has(keyOf(row))) people.set(keyOf(row), row)
      if (people.size > maxSelection)
        return refuse('검색 결과가 늘었습니다. 조건을 좁힌 뒤 다시 선택해 주세요.')
      if (!results.length) break
    }
    if (people.size !== expected)
      return refuse('전체 명단을 확인하지 못했습니다. 다시 검색한 뒤 선택해 주세요.')
    return [...people.values()]
  }

  function refuse(reason: string) {
    message.value = reason
    return undefined
  }
}
