import { computed, onScopeDispose, ref, toValue, type MaybeRefOrGetter, type Ref } from 'vue'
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

export interface ExportWords {
  empty: string
  failed: string
}
interface ExportedList {
  columns: Readonly<Ref<TableColumn[]>>
  /** All rows that match the search, sorted. In a server-paged list, only the rows of the current page. */
  rows: Readonly<Ref<Record<string, any>[]>>
  searchQuery: Readonly<Ref<string>>
  applySearch?: () => void
  sortOption: Readonly<Ref<string>>
  /** Selected rows, if the list allows selection. */
  selectedIds?: Readonly<Ref<TableRowKey[]>>
  isSelected?: (row: any) => boolean
  serverPage?: Readonly<Ref<ServerPageState>>
  queryKey?: Readonly<Ref<string>>
  /** Loads the rows for the file. Needed with server paging. */
  loadExportRows?: LoadExportRows
  /** Name of the file. By default it is derived from the type of the rows. */
  filename?: MaybeRefOrGetter<string | undefined>
  /** Names what the rows belong to, such as a vehicle and its weekday, for the file name. */
  filenameParts?: () => readonly (string | undefined)[]
  /** Replaces the default messages. */
  words?: ExportWords
}

const WORDS: ExportWords = {
  empty: '다운로드할 항목이 없습니다.',
  failed: '파일을 만들지 못했습니다. 다시 시도해 주세요.',
}
const joinWords = (...words: (string | undefined)[]) => words.filter(Boolean).join(' ')
const nameOf = (rows = '') => `${/(내역|기록|이력)$/.test(rows) ? rows : `${rows} 목록`.trim()}.xlsx`

/** State of a list's export dialog. The export stops if the list changes while it runs. */
export function useTableExport(list: ExportedList) {
  const { serverPage, loadExportRows, isSelected = () => false, words = WORDS } = list
  const showExcelModal = ref(false)
  const { busy: excelBusy, error: excelError, run, reset } = useWrite(words.failed, { uncertain: false })
  const excelColumns = computed(() => exportableColumns(list.columns.value))
  const selectedExcelFields = ref<string[]>([])
  const exportScope = ref<TableExportScope>('filtered')
  const selectedIds = computed(() => list.selectedIds?.value ?? [])
  const exportScopeOptions = computed(() => {
    const label = `검색 결과 전체 (${formatCount(serverPage?.value.count ?? list.rows.value.length)}건)`
    const choices: { value: TableExportScope; label: string }[] = [{ value: 'filtered', label }]
    const { length: count } = serverPage ? selectedIds.value : selectedRows()
    if (count) choices.push({ value: 'selected', label: `선택한 항목 (${count}건)` })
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
    list.applySearch?.()
    await closeTableMenus()
    selectedExcelFields.value = excelColumns.value.map(({ accessorKey }) => accessorKey)
    exportScope.value = 'filtered'
    reset()
    showExcelModal.value = true
  }

  /** `what` names the rows in the file name: "직원", "납부 내역". */
  function confirmDownloadExcel(what?: string) {
    return run(
      () => download(joinWords(...(list.filenameParts?.() ?? []), toValue(list.filename) || nameOf(what))),
      () => (showExcelModal.value = false),
    )
  }

  async function download(filename: string) {
    const canDownload = unchangedList()
    const columns = excelColumns.value.filter((c) => selectedExcelFields.value.includes(c.accessorKey))
    const rows = await exportRows()
    if (!canDownload()) throw new ClientError('조회 조건이 변경되었습니다. 다시 다운로드해 주세요.')
    if (!rows.length) throw new ClientError(words.empty)
    const { downloadTableWorkbook } = await importOnPress(() => import('@/utils/tableWorkbook'))
    tellSavedFile(await downloadTableWorkbook({ filename, columns, rows, canDownload }), '엑셀 파일')
  }

  /** Returns a function that tells whether the list is still the same. */
  function unchangedList() {
    const state = () => [
      list.rows.value,
      list.searchQuery.value,
      list.sortOption.value,
      list.queryKey?.value,
      JSON.stringify(selectedIds.value),
    ]
    const before = state()
    return () =>
      onScreen &&
      !serverPage?.value.loading &&
      !serverPage?.value.error &&
      state().every((value, i) => value === before[i])
  }

  async function exportRows() {
    const scope = exportScope.value
    if (loadExportRows) return loadExportRows({ scope, selectedIds: [...selectedIds.value] })
    return scope === 'selected' ? selectedRows() : list.rows.value
  }

  function selectedRows() {
    return selectedIds.value.length ? list.rows.value.filter(isSelected) : []
  }
}
