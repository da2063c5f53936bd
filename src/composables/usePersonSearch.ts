import { onScopeDispose, ref, shallowRef, toValue, watch, type MaybeRefOrGetter } from 'vue'
import { useTimeoutFn } from '@vueuse/core'
import { loadProblem } from '@/core/permanentProblem'
import { createLatestReads } from '@/utils/latestReads'
import {
  readPersonPage,
  type FetchPersonPage,
  type PersonSearchQuery,
  type PersonSearchResult,
} from '@/utils/personSearch'
import { TYPING_PAUSE } from './useSearchText'

/** Options are read at each use, so a component can pass its props. */
export interface PersonSearchOptions {
  fetchPage?: FetchPersonPage
  /** Fields that go with every request. */
  query?: Record<string, unknown>
  /** Identifies the set of people. A new value starts a new search. */
  scopeKey?: unknown
  pageSize?: number
  minSearchLength?: number
  disabled?: boolean
  readonly?: boolean
}
export interface LoadedPeople {
  results: PersonSearchResult[]
  count: number
  page: number
  [field: string]: unknown
}

const PERSON_PAGE_SIZE = 20
export const NO_PEOPLE = '대상을 불러오지 못했습니다. 다시 시도해 주세요.'

/** A paged search for people. Sends requests only while `active`, and ignores responses of earlier searches. */
export function usePersonSearch(
  options: PersonSearchOptions,
  notify: (event: 'loaded', page: LoadedPeople) => void = () => {},
  active: MaybeRefOrGetter<boolean> = true,
) {
  const rows = shallowRef<PersonSearchResult[]>([])
  const count = ref(0)
  const page = ref(1)
  const search = ref('')
  const loading = ref(false)
  const error = ref('')
  const reads = createLatestReads()
  const pause = useTimeoutFn(load, TYPING_PAUSE, { immediate: false })

  const scope = () => JSON.stringify([options.scopeKey, options.query])
  watch(
    () => toValue(active),
    (isActive) => (isActive ? find('', true) : invalidate()),
    { immediate: true, flush: 'sync' },
  )
  watch(scope, () => find('', true), { flush: 'sync' })
  onScopeDispose(invalidate)
  return { rows, count, page, search, loading, error, load, find, changePage, invalidate }

  /** Starts a new search at its first page, after a pause in typing unless `immediate`. */
  function find(text: string, immediate = false) {
    invalidate()
    search.value = text
    page.value = 1
    empty()
    if (!options.fetchPage || !toValue(active)) return
    if (immediate) return void load()
    loading.value = isLongEnough()
    pause.start()
  }

  function changePage(number: number) {
    page.value = number
    return load()
  }

  async function load() {
    invalidate()
    empty()
    const { fetchPage, disabled, readonly } = options
    if (!fetchPage || !toValue(active) || disabled || readonly || !isLongEnough()) return
    const signal = reads.start()
    loading.value = true
    try {
      const found = readPersonPage(await fetchPage(query(), signal), page.value)
      if (signal.aborted) return
      rows.value = found.results
      count.value = found.count
      page.value = found.page
      notify('loaded', found)
    } catch (failure) {
      const text = await loadProblem(failure, NO_PEOPLE)
      if (!signal.aborted) error.value = text
    } finally {
      if (!signal.aborted) loading.value = false
    }
  }

  function query(): PersonSearchQuery {
    return {
      ...options.query,
      search: search.value.trim(),
      page: page.value,
      page_size: options.pageSize ?? PERSON_PAGE_SIZE,
    }
  }

  function isLongEnough() {
    return search.value.trim().length >= (options.minSearchLength ?? 0)
  }

  function empty() {
    rows.value = []
    error.value = ''
    count.value = 0
  }

  /** Cancels the waiting or running search. */
  function invalidate() {
    pause.stop()
    reads.cancelAll()
    loading.value = false
  }
}
