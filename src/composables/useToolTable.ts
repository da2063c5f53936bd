import {
  computed,
  isRef,
  onScopeDispose,
  proxyRefs,
  ref,
  toValue,
  watch,
  type MaybeRefOrGetter,
  type Ref,
} from 'vue'
import { useRoute } from 'vue-router'
import { tellSavedFile } from '@/core/device/savedFile'
import { routeKeyWithoutHelp } from '@/core/navigation/routeRules'
import type { TableColumn, TableRowKey, TableSortOption } from '@/core/tableTypes'
import { ClientError } from '@/utils/clientError'
import { downloadTableWorkbook, exportableColumns } from '@/utils/tableWorkbook'
import { fetchAllPages, type FetchPage } from './table/fetchAllPages'
import { useBaseTable } from './table/useBaseTable'
import { useCollectionView } from './table/useCollectionView'
import { useListViewState } from './useListViewState'
import { useWrite } from './useWrite'

export interface ToolTableExport {
  /** Loads one page of the list. Without it there is no export. */
  fetchPage?: FetchPage
  enabled?: MaybeRefOrGetter<boolean | undefined>
  /** Offered for the file; otherwise those of the list. */
  columns?: MaybeRefOrGetter<TableColumn[] | undefined>
  /** What the list is about: a centre, a chosen record. */
  scope?: () => unknown
  /** The screen's filters, as the server is asked. */
  query?: () => Record<string, unknown>
  filename?: MaybeRefOrGetter<string | undefined>
}
interface ToolTableOptions {
  /** The screen's page number; a new sort or page size sets it to 1. */
  page?: Ref<number> | (() => Ref<number> | number)
  pageSize?: number
  /** Columns that the server can order by. */
  sortKeys?: readonly string[]
  /** Names the list in the browser's storage in place of its route. */
  key?: string
  defaultSort?: TableSortOption
  /** Name of the server's own order. */
  defaultSortLabel?: string
  /** Offers list or gallery, and names the stored choice. */
  viewPreferenceKey?: MaybeRefOrGetter<string | undefined>
  defaultView?: 'list' | 'gallery'
  export?: ToolTableExport
}
export type ToolTable = ReturnType<typeof useToolTable>

const EXPORT_FAILED = '다운로드하지 못했습니다. 다시 시도해 주세요.'

/**
 * The state of an extension's list that the server pages: sort, page size, columns, view and the file of all its records.
 * The screen asks for the rows itself, with its filters, `params` and its page.
 */
export function useToolTable(given: MaybeRefOrGetter<TableColumn[]>, options: ToolTableOptions = {}) {
  const { pageSize = 20, sortKeys = [], defaultSort = '', defaultSortLabel = '기본 순서' } = options
  const route = useRoute()
  const columns = computed(() =>
    toValue(given).map((column) => ({
      ...column,
      header: column.header ?? (['selected', 'select'].includes(column.accessorKey) ? '선택' : '관리'),
      sortable: sortKeys.includes(column.accessorKey),
    })),
  )
  // With its columns, so that a list whose columns have changed begins with the new ones.
  const name = options.key || String(route.name ?? '') || route.path
  const visibleColumnsKey = `ToolTable:${name}:${columns.value.map(({ accessorKey }) => accessorKey).join()}`

  const settings = {
    get columns() {
      return columns.value
    },
    items: [],
    initialSortOption: defaultSort,
    visibleColumnsKey,
  }
  const state = useBaseTable(settings, () => {}, {}, ref<TableRowKey[]>([]))
  const { localRowsPerPage: size, sortOption: sort } = state
  size.value = pageSize
  const controls = proxyRefs(state)
  const collection = useCollectionView({
    get viewPreferenceKey() {
      return toValue(options.viewPreferenceKey)
    },
    defaultView: options.defaultView,
  })

  const params = computed(() => ({ page_size: size.value ?? pageSize, ordering: ordering() }))
  // Before any watcher of the screen sees the change, so that only the first page is asked for.
  watch(() => JSON.stringify(params.value), showFirstPage, { flush: 'sync' })

  const canExport = computed(
    () => Boolean(options.export?.fetchPage) && (toValue(options.export?.enabled) ?? true),
  )
  const excelColumns = computed(() => exportableColumns(toValue(options.export?.columns) ?? columns.value))
  const exporting = useWrite(EXPORT_FAILED, { uncertain: false })
  const leaving = new AbortController()
  onScopeDispose(() => leaving.abort())

  return proxyRefs({
    controls,
    columns,
    params,
    defaultSortLabel,
    ...collection,
    canExport,
    excelColumns,
    exporting: exporting.busy,
    exportError: exporting.error,
    openExcel,
    downloadExcel,
    remember,
  })

  function ordering() {
    const [key = '', direction] = sort.value.split('|')
    if (!sortKeys.includes(key)) return ''
    return direction === 'desc' ? `-${key}` : key
  }

  /** A function may answer a bare number: then the page stands in the address, and the screen sets it. */
  function pageRef() {
    const page = typeof options.page === 'function' ? options.page() : options.page
    return isRef(page) ? page : undefined
  }

  function showFirstPage() {
    const page = pageRef()
    if (page) page.value = 1
  }

  /** Keeps the screen's own values and the list's while the user reads a record and comes back. */
  function remember(values: Record<string, Ref>) {
    const page = pageRef()
    // The page comes last: the others set it to 1.
    useListViewState(`tool-table:${visibleColumnsKey}`, { ...values, size, sort, ...(page && { page }) })
  }

  function openExcel() {
    exporting.reset()
    controls.selectedExcelFields = excelColumns.value.map(({ accessorKey }) => accessorKey)
    controls.showExcelModal = true
  }

  /** What the file is asked for; whatever changes it ends the export. */
  function queryKey() {
    const { scope, query } = options.export ?? {}
    return JSON.stringify([routeKeyWithoutHelp(route), params.value, scope?.(), query?.()])
  }

  async function downloadExcel() {
    if (canExport.value) await exporting.run(download, () => (controls.showExcelModal = false))
  }

  async function download() {
    const { fetchPage, query, filename } = options.export!
    const { signal } = leaving
    const asked = queryKey()
    const isCurrent = () => !signal.aborted && canExport.value && queryKey() === asked
    const fields = new Set(controls.selectedExcelFields)
    const rows = await fetchAllPages({
      fetchPage: fetchPage!,
      params: { ...query?.(), ...params.value },
      isCurrent,
      signal,
    })
    if (!rows.length) throw new ClientError('다운로드할 내역이 없습니다.')
    const saved = await downloadTableWorkbook({
      filename: toValue(filename) || undefined,
      columns: excelColumns.value.filter(({ accessorKey }) => fields.has(accessorKey)),
      rows,
      canDownload: isCurrent,
    })
    tellSavedFile(saved, '엑셀 파일')
  }
}
