import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import type { FetchPage } from '@/composables/table/fetchAllPages'
import { useCenter } from '@/composables/useCenter'
import { useLoad } from '@/composables/useLoad'
import { usePageInUrl } from '@/composables/usePageInUrl'
import { useToolList } from '@/composables/useToolList'
import { isAccessLostOrGone } from '@/core/errors'
import { loadProblem } from '@/core/permanentProblem'
import type { TableColumn, TableSortOption } from '@/core/tableTypes'
import { createLatestReads } from '@/utils/latestReads'
import { queryValue } from '@/utils/queryValue'
import { saveExtensionFile } from './extensionClient'

const FAILED = '결과를 불러오지 못했습니다. 다시 시도해 주세요.'
const FILE_FAILED = 'PDF를 불러오지 못했습니다. 다시 시도해 주세요.'

interface Person {
  id: number | string
  name: string
}
/** Loads an extension's published results: a page of the list, or one result. */
interface PublishedResultsSource<Copy> {
  list: FetchPage
  read: (id: string, signal: AbortSignal) => Promise<Copy>
  /** Leave it out if results have no PDF. */
  pdf?: (id: string) => Promise<Blob>
  fileName?: (copy: Copy) => string
}

/**
 * An extension's published results for members and their families: the list, filtered by the member in the
 * address, or the single result in the address. The list's page stays in the address while one result is
 * read. A result that the user may no longer see is removed from the screen.
 */
export function usePublishedResults<Row extends { id: number | string }, Copy>(
  /** Id of the result in the address. */
  id: () => string | undefined,
  source: PublishedResultsSource<Copy>,
  options: {
    columns: () => TableColumn<Row>[]
    defaultSortLabel: string
    /** Columns that the server can sort by. Default: all. */
    sortKeys?: readonly string[]
    defaultSort?: TableSortOption
    /** Additional query parameters for the list. */
    query?: () => Record<string, unknown>
  },
) {
  const center = useCenter()
  const route = useRoute()
  const router = useRouter()
  const routeName = route.name!
  const entryId = computed(() => id() ?? '')
  const member = computed(() => queryValue(route.query, 'member') || undefined)

  const members = shallowRef<Person[]>([])
  const list = useToolList<Row>({
    columns: options.columns,
    fetchPage: readList,
    query: () => ({ ...options.query?.(), ...(member.value && { member: member.value }) }),
    page: usePageInUrl(() => route.name === routeName),
    sortKeys: options.sortKeys ?? options.columns().map(({ accessorKey }) => accessorKey),
    defaultSort: options.defaultSort,
    defaultSortLabel: options.defaultSortLabel,
  })

  const one = useLoad({
    key: entryId,
    read: source.read,
    failure: FAILED,
    showsServerReason: true,
  })
  const files = createLatestReads()
  const preparing = ref(false)
  const fileError = ref('')
  const isRefused = ref(false)
  onScopeDispose(files.dispose)
  watch([entryId, member], dropFile, { flush: 'sync' })
  watch(entryId, (id) => id || list.records.reload())

  return {
    entryId,
    member,
    members,
    list,
    records: list.records,
    copy: computed(() => (isRefused.value || one.error.value ? undefined : one.data.value)),
    loading: one.loading,
    error: computed(() => fileError.value || one.error.value),
    reload,
    preparing,
    open,
    chooseMember,
    savePdf: () => withPdf(saveExtensionFile),
    withPdf,
  }

  async function readList(params: Record<string, unknown>, signal: AbortSignal) {
    // The list isn't needed while one result is shown; it is loaded when the user goes back to it.
    if (entryId.value) return { results: [], count: 0 }
    const answer = (await source.list(params, signal)) as { members?: Person[] }
    if (!signal.aborted) members.value = answer.members ?? []
    return answer
  }

  function open(row: Row) {
    const { member: id, page } = route.query
    const params = { code: center, entryId: String(row.id) }
    void router.push({ name: routeName, params, query: { member: id, page } })
  }

  function chooseMember(id: string | undefined) {
    void router.replace({ query: { ...route.query, member: id, page: undefined }, hash: route.hash })
  }

  function dropFile() {
    files.cancelAll()
    preparing.value = isRefused.value = false
    fileError.value = ''
  }

  function reload() {
    dropFile()
    return one.reload()
  }

  /** Passes the PDF of the current result to `use`, unless another result has been opened meanwhile. */
  async function withPdf(use: (file: Blob, name: string) => unknown) {
    const copy = one.data.value
    if (!copy || !source.pdf || preparing.value) return
    const signal = files.start()
    preparing.value = true
    fileError.value = ''
    try {
      const file = await source.pdf(entryId.value)
      if (!signal.aborted) await use(file, source.fileName?.(copy) ?? '결과.pdf')
    } catch (cause) {
      const isTakenBack = isAccessLostOrGone(cause)
      const text = await loadProblem(cause, isTakenBack ? FAILED : FILE_FAILED)
      if (signal.aborted) return
      fileError.value = text
      isRefused.value = isTakenBack
    } finally {
      if (!signal.aborted) preparing.value = false
    }
  }
}
