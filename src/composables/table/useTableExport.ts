import { computed, onScopeDispose, ref, type Ref } from 'vue'
import { tellSavedFile } from '@/core/device/savedFile'
import { importOnPress } from '@/core/navigation/openAnew'
import { ClientError } from '@/utils/clientError'
import type {
  LoadExportRows,
  ServerPageState,
  TableColumn,
  TableExportScope,
  TableRowKey,
} from '@/core/tableTypes'
import { formatCount } from '@/utils/count'
import { exportableColumns } from '@/utils/tableCells'
import { useWrite } from '../useWrite'
import { closeTableMenus } from './useTableMenus'

interface TableExportOptions {
  items?: Record<string, any>[]
  serverPage?: ServerPageState | null
  queryKey?: string
  /** Without it the file is named after its rows. */
  exportFilename?: string
  /** What the rows are: "직원", "납부 내역". */
  emptyLabel?: string
  loadExportRows?: LoadExportRows | null
  /** What people read in place of the usual sentences. */
  exportWords?: { empty: string; failed: string }
}
interface TableExportList {
  columns: Ref<TableColumn[]>
  /** Every row that passes the search, sorted; of a server-paged list the rows of its page. */
  rows: Ref<Record<string, any>[]>
  selected: Ref<TableRowKey[]>
  selectable: Ref<boolean>
  searchQuery: Ref<string>
  sortOption: Ref<string>
  applySearch: () => void
  getRowKey: (row: Record<string, any>) => TableRowKey
  /** Whether the row with this key passes the search. */
  isListed: (key: TableRowKey) => boolean
}

const nameOf = (rows = '') => `${/(내역|기록|이력)$/.test(rows) ? rows : `${rows} 목록`.trim()}.xlsx`

/** The export dialog of one list: what may go into the file, and a run that ends when the list changes under it. */
export function useTableExport(options: Readonly<TableExportOptions>, list: TableExportList) {
  const words = options.exportWords ?? {
    empty: '다운로드할 항목이 없습니다.',
    failed: '파일을 만들지 못했습니다. 다시 시도해 주세요.',
  }
  const showExcelModal = ref(false)
  const { busy: excelBusy, error: excelError, run, reset } = useWrite(words.failed, { uncertain: false })
  const excelColumns = computed(() => exportableColumns(list.columns.value))
  const selectedExcelFields = ref<string[]>([])
  const exportScope = ref<TableExportScope>('filtered')
  const exportScopeOptions = computed(() => {
    const choices: { value: TableExportScope; label: string }[] = [
      {
        value: 'filtered',
        label: `검색 결과 전체 (${formatCount(options.serverPage?.count ?? list.rows.value.length)}건)`,
      },
    ]
    const { length: count } = options.serverPage
      ? list.selected.value
      : list.selected.value.filter(list.isListed)
    if (list.selectable.value && count) choices.push({ value: 'selected', label: `선택한 항목 (${count}건)` })
    return choices
  })

  let onScreen = true
  onScopeDispose(() => (onScreen = false))

  return {
    showExcelModal,
    excelBusy,
    excelError,
    excelColumns,
    selectedExcelFields,
    exportScope,
    exportScopeOptions,
    openExcelModal,
    confirmDownloadExcel,
  }

  async function openExcelModal() {
    if (excelBusy.value) return
    list.applySearch()
    await closeTableMenus()
    selectedExcelFields.value = excelColumns.value.map(({ accessorKey }) => accessorKey)
    exportScope.value = 'filtered'
    reset()
    showExcelModal.value = true
  }

  function confirmDownloadExcel() {
    return run(download, () => (showExcelModal.value = false))
  }

  async function download() {
    const canDownload = unchangedList()
    const columns = excelColumns.value.filter((c) => selectedExcelFields.value.includes(c.accessorKey))
    const rows = await exportRows()
    if (!canDownload()) throw new ClientError('조회 조건이 변경되었습니다. 다시 다운로드해 주세요.')
    if (!rows.length) throw new ClientError(words.empty)
    const { downloadTableWorkbook } = await importOnPress(() => import('@/utils/tableWorkbook'))
    const filename = options.exportFilename || nameOf(options.emptyLabel)
    tellSavedFile(await downloadTableWorkbook({ filename, columns, rows, canDownload }), '엑셀 파일')
  }

  /** A test that the list is still the one whose rows the user asked for. */
  function unchangedList() {
    const state = () => [
      options.items,
      list.searchQuery.value,
      list.sortOption.value,
      options.queryKey,
      JSON.stringify(list.selected.value),
    ]
    const before = state()
    return () =>
      onScreen &&
      !options.serverPage?.loading &&
      !options.serverPage?.error &&
      state().every((value, i) => value === before[i])
  }

  async function exportRows() {
    const scope = exportScope.value
    if (options.serverPage && options.loadExportRows)
      return options.loadExportRows({ scope, selectedIds: [...list.selected.value] })
    const rows = scope === 'selected' ? selectedRows() : list.rows.value
    if (options.serverPage) checkComplete(scope, rows.length, options.serverPage.count)
    return rows
  }

  /** Without a loader only the page on screen is at hand: a file must not pass it off as the whole list. */
  function checkComplete(scope: TableExportScope, found: number, count: number) {
    if (scope === 'filtered' && found < count)
      throw new ClientError('전체 목록을 확인하지 못했습니다. 다시 시도해 주세요.')
    if (scope === 'selected' && found < new Set(list.selected.value.map(String)).size)
      throw new ClientError('선택한 자료가 변경되었습니다. 목록을 다시 확인해 주세요.')
  }

  function selectedRows() {
    if (!list.selected.value.length) return []
    const keys = new Set(list.selected.value.map(String))
    return list.rows.value.filter((row) => keys.has(String(list.getRowKey(row))))
  }
}
