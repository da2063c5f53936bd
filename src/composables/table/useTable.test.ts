import { expect, it, vi } from 'vitest'
import { defineComponent, nextTick, provide, ref, shallowRef } from 'vue'
import type { BaseTableQuery, ServerPageState, TableRowKey } from '@/core/tableTypes'
import { readTable } from '@/utils/workbook/readTable'
import { mountApp } from '../../../tests/mountApp'
import { useTable, type ListSource, type TableOptions } from './useTable'
import { LIST_VIEW_STATE_KEY } from '../useListViewState'

const column = (accessorKey: string, more = {}) => ({
  accessorKey,
  header: accessorKey,
  sortable: true,
  ...more,
})
const columns = [column('name'), column('age'), column('note', { defaultVisible: false })]
const people = Array.from({ length: 45 }, (_, i) => ({ id: i + 1, name: `회원 ${i + 1}`, age: (i * 7) % 45 }))
const serverPage = { count: 137, page: 1, loading: false, error: '', countReady: true }

type View = Map<string, Record<string, unknown>>
type Given = Partial<Omit<TableOptions, 'columns' | 'key'>> & {
  rows?: Record<string, any>[]
  paged?: typeof serverPage
  waits?: boolean
  loadExportRows?: ListSource['loadExportRows']
}
async function openTable(
  { rows = people, paged, waits = false, loadExportRows, ...given }: Given = {},
  view: View = new Map(),
) {
  const selectedIds = ref<TableRowKey[]>([])
  const queries: BaseTableQuery[] = []
  const source = {
    rows: shallowRef(rows),
    loading: ref(waits),
    selectedIds,
    queryKey: ref('all'),
    ...(paged && {
      serverPage: shallowRef<ServerPageState>(paged),
      loadPage: (query: BaseTableQuery) => queries.push(query),
      loadExportRows: loadExportRows ?? (async () => rows),
    }),
  }
  const shown = shallowRef(columns)
  const key = ref('list')
  const entry = { parts: view, scroll: 0 }
  let table!: ReturnType<typeof useTable>
  const Table = defineComponent({
    setup() {
      table = useTable(source, { columns: shown, key, ...given })
      return () => null
    },
  })
  const Layout = defineComponent({
    components: { Table },
    setup: () => provide(LIST_VIEW_STATE_KEY, { drop() {}, entry: () => entry }),
    template: '<Table />',
  })
  const { wrapper } = await mountApp(Layout)
  return {
    table,
    source,
    columns: shown,
    key,
    selected: selectedIds,
    queries,
    close: () => wrapper.unmount(),
  }
}
const ids = (rows: Record<string, any>[]) => rows.map(({ id }) => id)

it.each([
  ['nothing stored', null, ['name', 'age']],
  ['unreadable text', '{', ['name', 'age']],
  ['columns that are gone', '["x"]', ['name', 'age']],
  ['a list without the name', '["note","x","note"]', ['name', 'note']],
])('shows the right columns with %s, and stores them', async (_case, stored, shown) => {
  if (stored) localStorage.setItem('list', stored)
  const { table } = await openTable()
  expect(table.visibleColumns.value).toEqual(shown)
  expect(JSON.parse(localStorage.getItem('list')!)).toEqual(shown)
})

it.each([
  ['age|desc', 'age|desc'],
  ['age|up', 'name|asc'],
  ['age|asc|x', 'name|asc'],
  ['note|asc', 'name|asc'],
])('starts with the stored sort %s as %s', async (stored, sort) => {
  localStorage.setItem('BaseTable_sort:list', stored)
  const { table } = await openTable({ defaultSort: 'name|asc' })
  expect(table.sortOption.value).toBe(sort)
  expect(localStorage.getItem('BaseTable_sort:list')).toBe(stored === sort ? stored : null)
})

it('forgets the default sort whose column is hidden, and falls back to the first one', async () => {
  const { table } = await openTable({ defaultSort: 'name|asc' })
  table.saveDefaultSortOption('age|desc')
  expect(localStorage.getItem('BaseTable_sort:list')).toBe('age|desc')
  table.visibleColumns.value = ['name']
  expect([table.sortOption.value, table.savedSortOption.value]).toEqual(['name|asc', ''])
  expect(localStorage.getItem('BaseTable_sort:list')).toBeNull()
})

it('restores the visible columns of a tab when the user returns to it', async () => {
  const { table, columns: offered } = await openTable()
  table.visibleColumns.value = ['name', 'note']
  offered.value = [column('name'), column('result')]
  await nextTick()
  expect(table.visibleColumns.value).toEqual(['name', 'result'])
  expect(JSON.parse(localStorage.getItem('list')!)).toEqual(['name', 'result', 'note'])
  offered.value = columns
  await nextTick()
  expect(table.visibleColumns.value).toEqual(['name', 'note'])
})

it('keeps working if the browser blocks its storage', async () => {
  const refuse = () => {
    throw new DOMException('blocked')
  }
  vi.spyOn(Storage.prototype, 'getItem').mockImplementation(refuse)
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(refuse)
  vi.spyOn(Storage.prototype, 'removeItem').mockImplementation(refuse)
  const { table } = await openTable()
  table.visibleColumns.value = ['name', 'note']
  table.saveDefaultSortOption('name|desc')
  expect([table.visibleColumns.value, table.sortOption.value]).toEqual([['name', 'note'], 'name|desc'])
})

it('searches, sorts and pages the rows it was given', async () => {
  vi.useFakeTimers()
  const { table } = await openTable()
  table.currentPage.value = 3
  await nextTick()
  expect(ids(table.pageRows.value)).toEqual([41, 42, 43, 44, 45])

  table.searchQuery.value = ' 회원 1'
  await nextTick()
  expect(table.resultCount.value).toBeNull()
  vi.advanceTimersByTime(250)
  await nextTick()
  expect(table.resultCount.value).toBe(11)
  expect(table.currentPage.value).toBe(1)

  const orders = [0, 1, 2].map(() => {
    table.handleSort(columns[1]!)
    return ids(table.pageRows.value).slice(0, 3)
  })
  expect(orders).toEqual([
    [1, 14, 15],
    [13, 19, 12],
    [1, 10, 11],
  ])
  table.clearSearch()
  table.localRowsPerPage.value = -1
  expect([table.pageRows.value.length, table.totalPages.value]).toEqual([45, 1])
})

it('asks the server once per change, from the first page on', async () => {
  vi.useFakeTimers()
  const { table, source, selected, queries } = await openTable({ paged: serverPage })
  table.currentPage.value = 3
  await nextTick()
  for (const text of ['ㅎ', '호', '홍']) {
    table.searchQuery.value = text
    vi.advanceTimersByTime(100)
  }
  vi.advanceTimersByTime(250)
  await nextTick()
  table.handleSort(columns[1]!)
  table.handleSort(columns[1]!)
  await nextTick()
  table.currentPage.value = 2
  selected.value = [1]
  await nextTick()
  source.queryKey.value = 'paused'
  await nextTick()
  const query = { search: '', ordering: '', page_size: 20, page: 1 }
  expect(queries).toEqual([
    query,
    { ...query, page: 3 },
    { ...query, search: '홍' },
    { ...query, search: '홍', ordering: '-age' },
    { ...query, search: '홍', ordering: '-age', page: 2 },
    { ...query, search: '홍', ordering: '-age' },
  ])
  expect(selected.value).toEqual([])
})

it('shows the page number that the server returns, even if it is the previous one', async () => {
  const { table, source } = await openTable({ paged: { ...serverPage, page: 3 } })
  table.currentPage.value = 5
  await nextTick()
  source.serverPage!.value = { ...serverPage, page: 3, loading: true }
  await nextTick()
  expect(table.currentPage.value).toBe(5)
  source.serverPage!.value = { ...serverPage, page: 3 }
  await nextTick()
  expect(table.currentPage.value).toBe(3)
})

it('returns to the remembered page with a single request', async () => {
  const view: View = new Map()
  const first = await openTable({ paged: serverPage }, view)
  first.table.searchQuery.value = '홍'
  first.table.localRowsPerPage.value = 50
  first.table.selectSort('age|asc')
  first.table.currentPage.value = 3
  first.close()
  const second = await openTable({ paged: serverPage }, view)
  await nextTick()
  expect(second.queries).toEqual([{ search: '홍', ordering: 'age', page_size: 50, page: 3 }])
  expect(second.table.searchPending.value).toBe(false)
})

it('switches to another list when the key changes, and restores the first one afterwards', async () => {
  const { table, key, selected, queries } = await openTable({ paged: serverPage, defaultSort: 'name|asc' })
  localStorage.setItem('BaseTable_sort:other', 'age|desc')
  table.searchQuery.value = '홍'
  table.applySearch()
  table.visibleColumns.value = ['name']
  table.currentPage.value = 3
  selected.value = [1]
  await nextTick()
  key.value = 'other'
  await nextTick()
  expect([selected.value, table.visibleColumns.value]).toEqual([[], ['name', 'age']])
  key.value = 'list'
  await nextTick()
  expect(table.visibleColumns.value).toEqual(['name'])
  const first = { search: '', ordering: 'name', page_size: 20, page: 1 }
  const left = { ...first, search: '홍', page: 3 }
  expect(queries).toEqual([first, left, { ...first, ordering: '-age' }, left])
})

it('returns to the remembered page after its rows have loaded', async () => {
  const view: View = new Map([['table:list', { search: '회원', size: 20, sort: '', page: 3 }]])
  const { table, source } = await openTable({ rows: [], waits: true }, view)
  await nextTick()
  source.rows.value = people
  source.loading.value = false
  await nextTick()
  expect(ids(table.pageRows.value)).toEqual([41, 42, 43, 44, 45])
})

it('stays on the page of a list in a dialog when the same rows are loaded again, but not for other rows', async () => {
  const { table, source } = await openTable({ forgetsViewState: true })
  table.currentPage.value = 3
  source.rows.value = people.map((one) => ({ ...one, age: 50 }))
  await nextTick()
  expect(table.currentPage.value).toBe(3)
  source.rows.value = people.map((one) => ({ ...one, id: one.id + 100 }))
  await nextTick()
  expect(table.currentPage.value).toBe(1)
})

it('keeps the selection of other pages when all rows of a page are selected', async () => {
  const { table, selected } = await openTable()
  selected.value = [44, 1]
  table.toggleAll()
  expect(selected.value).toHaveLength(21)
  expect(table.allSelected.value).toBe(true)
  table.toggleAll()
  expect(selected.value).toEqual(['44'])
})

it('leaves out a column that only repeats what the screen has chosen', async () => {
  const items = [{ id: 1, name: '가', age: 7 }]
  const { table, source } = await openTable({
    rows: items,
    contextColumnValues: () => ({ age: 7, name: '' }),
  })
  expect([table.renderedColumns.value, table.visibleColumns.value]).toEqual([['name'], ['name', 'age']])
  source.rows.value = [...items, { id: 2, name: '나', age: 8 }]
  expect(table.renderedColumns.value).toEqual(['name', 'age'])
})

async function runExport(table: ReturnType<typeof useTable>, scope: 'filtered' | 'selected' = 'filtered') {
  const files: Blob[] = []
  vi.spyOn(URL, 'createObjectURL').mockImplementation((file) => (files.push(file as Blob), 'blob:file'))
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => {})
  await table.openExcelModal()
  table.exportScope.value = scope
  await table.confirmDownloadExcel()
  const bytes = files[0] && new Uint8Array(await files[0].arrayBuffer())
  return bytes && readTable(bytes)!.map((row) => row.map((cell) => cell?.value))
}

it('exports every row that passes the search in sort order, or the selected ones among them', async () => {
  const { table, selected } = await openTable({ rows: people.slice(0, 30), selectable: true })
  table.searchQuery.value = '회원 2'
  table.selectSort('name|desc')
  selected.value = [2, '20', 30]
  const all = await runExport(table)
  expect(all!.map(([name]) => name)).toEqual([
    'name',
    ...[29, 28, 27, 26, 25, 24, 23, 22, 21, 20, 2].map((n) => `회원 ${n}`),
  ])
  expect(table.exportScopeOptions.value.map(({ label }) => label)).toEqual([
    '검색 결과 전체 (11건)',
    '선택한 항목 (2건)',
  ])
  expect(await runExport(table, 'selected')).toHaveLength(3)
  expect(table.showExcelModal.value).toBe(false)
})

it('saves no file when the selection changes while its rows are fetched', async () => {
  const { table, selected } = await openTable({
    paged: serverPage,
    selectable: true,
    loadExportRows: async () => {
      selected.value = [2]
      return people
    },
  })
  expect(await runExport(table)).toBeUndefined()
  expect(table.excelError.value).toBe('조회 조건이 변경되었습니다. 다시 다운로드해 주세요.')
})

it('doesn’t show the text of unexpected errors', async () => {
  const { table } = await openTable({
    paged: serverPage,
    loadExportRows: () => Promise.reject(new TypeError('x is undefined')),
  })
  await runExport(table)
  expect(table.excelError.value).toBe('파일을 만들지 못했습니다. 다시 시도해 주세요.')
})
