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
import { ClientError } from '@/utils/clientError'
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
  /** Loading a page, or selecting many people. A new search cancels both. */
  const work = ref<'loading' | 'selecting'>()
  const loadError = ref('')
  /** Tells why people were not selected. */
  const message = ref('')
  /** The latest row of each person: the selection itself lacks the person's number. */
  const seen = shallowReactive(new Map<string, PersonSearchResult>())
  const reads = createLatestReads()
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
  onScopeDispose(reads.cancelAll)
  return {
    rows,
    count,
    page,
    search,
    filterValues,
    work,
    loadError,
    message,
    loadPage,
    reload: () => loadPage(page.value),
    beginSyllable: () => startPage(1),
    // Without a change of the text, nothing else would bring the results back. Those of a shown search stay under the cursor.
    endSyllable: () => work.value === 'loading' && schedule(),
    isChosen,
    isRefused,
    toggle,
    addPage,
    selectAll,
    remove,
    clear,
    detailOf,
  }

  /** Loads the first page once typing pauses. */
  function schedule() {
    startPage(1)
    pause.start()
  }

  /** Cancels all work, shows this page as loading, and returns the signal for its request. While somebody types, none is sent. */
  function startPage(number: number) {
    pause.stop()
    work.value = 'loading'
    rows.value = []
    loadError.value = ''
    page.value = number
    return reads.start()
  }

  async function loadPage(number: number) {
    const signal = startPage(number)
    message.value = ''
    try {
      const answer = await options.fetchPage(searchQuery(), signal)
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
      if (!signal.aborted) work.value = undefined
    }
  }

  function searchQuery() {
    const { query, pageSize } = options
    return { ...query, ...filterValues, search: search.value.trim(), page: page.value, page_size: pageSize }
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

  function canEdit() {
    return !isBlocked.value && work.value !== 'selecting'
  }

  function toggle(row: PersonSearchResult, isWanted: boolean) {
    if (!canEdit() || isRefused(row)) return
    if (isWanted) add([row])
    else events.change(options.modelValue.filter((entry) => selectionKeyOf(entry) !== keyOf(row)))
  }

  function remove(entry: any) {
    if (canEdit()) events.change(options.modelValue.filter((one) => one !== entry))
  }

  function clear() {
    if (canEdit()) events.change([])
  }

  /** Adds people to the selection. Returns `false`, and adds nobody, if it would become too large. */
  function add(people: PersonSearchResult[]) {
    remember(people)
    const { modelValue, maxSelection, toSelection = (row) => row } = options
    const keys = new Set(chosenKeys.value)
    const selection = [...modelValue]
    for (const row of people) {
      if (isRefused(row) || keys.has(keyOf(row))) continue
      keys.add(keyOf(row))
      selection.push(toSelection(row))
    }
    const fits = selection.length <= maxSelection
    message.value = fits ? '' : `한 번에 ${formatCount(maxSelection)}명까지 선택해 주세요.`
    if (fits) events.change(selection)
    return fits
  }

  /** Selects everybody on the page. */
  function addPage() {
    return addMany(() => rows.value)
  }

  /** Selects everybody found. */
  function selectAll() {
    return addMany(loadAll)
  }

  /** Selects many people at once, without former members: users rarely check each name. */
  async function addMany(
    find: (signal: AbortSignal) => PersonSearchResult[] | Promise<PersonSearchResult[]>,
  ) {
    if (isBlocked.value || work.value) return
    work.value = 'selecting'
    const signal = reads.start()
    try {
      const people = await find(signal)
      const former = await findFormer(people)
      if (signal.aborted || isBlocked.value) return
      const isAdded = add(people.filter((row) => !former.includes(row)))
      if (isAdded && former.length)
        message.value = `${former[0]!.status} ${formatCount(former.length)}명은 제외했습니다. 필요하면 한 명씩 선택해 주세요.`
    } catch (error) {
      const text = await loadProblem(error, NO_PEOPLE)
      if (!signal.aborted) message.value = text
    } finally {
      if (!signal.aborted) work.value = undefined
    }
  }

  /** Loads everybody found, page by page. Throws if they are too many, or if their number changes meanwhile. */
  async function loadAll(signal: AbortSignal) {
    const { maxSelection, pageSize } = options
    const expected = count.value
    if (expected > maxSelection)
      throw new ClientError(`검색 결과가 ${formatCount(maxSelection)}명을 초과합니다. 조건을 좁혀 주세요.`)
    message.value = ''
    const people = new Map<string, PersonSearchResult>()
    const query = searchQuery()
    for (let number = 1; number <= Math.max(1, Math.ceil(expected / pageSize)); number++) {
      const answer = await options.fetchPage({ ...query, page: number }, signal)
      // `addMany` selects nobody then.
      if (signal.aborted || isBlocked.value) return []
      const total = Array.isArray(answer) ? undefined : answer.count
      if (typeof total === 'number' && total !== expected)
        throw new ClientError('검색 결과가 변경되었습니다. 다시 검색한 뒤 선택해 주세요.')
      const { results } = readPersonPage(answer, number)
      for (const row of results) if (!people.has(keyOf(row))) people.set(keyOf(row), row)
      if (people.size > maxSelection)
        throw new ClientError('검색 결과가 늘었습니다. 조건을 좁힌 뒤 다시 선택해 주세요.')
      if (!results.length) break
    }
    if (people.size !== expected)
      throw new ClientError('전체 명단을 확인하지 못했습니다. 다시 검색한 뒤 선택해 주세요.')
    return [...people.values()]
  }

  /** Returns the former members among these people; none if the search asks for a status. */
  async function findFormer(people: PersonSearchResult[]) {
    if (filterValues.status || options.query?.status) return []
    const ended = people.filter((row) => hasLeft(row) && !isChosen(row) && !isRefused(row))
    // Without a last day, it is unknown whether they have left: members who stay until the end of the month have the same status.
    const unclear = ended.filter((row) => isFormer(row) && row.end_day === undefined)
    const gone = await readFormerAmong(
      center,
      unclear.map(({ id }) => id!),
    )
    return ended.filter((row) => !gone || !unclear.includes(row) || gone.has(String(row.id)))
  }
}
