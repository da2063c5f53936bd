import { computed, onBeforeUpdate, shallowRef, type FunctionalComponent, type Slot } from 'vue'
import { useMediaQuery } from '@vueuse/core'
import type { RowAction, TableColumn, TableEmptyType, TableRowKey, TableSortOption } from '@/core/tableTypes'
import { wholePhotoUrl } from '@/utils/driveThumbnail'
import type { Person } from '@/utils/namesakes'
import { formatTableValue, tableAddress } from '@/utils/tableRows'
import { useTablePhotos } from './useTablePhotos'

export type TableRecord = Record<string, any>

/** Props for drawing the rows of a list. */
export interface TableContentProps {
  /** The parent's slots, if it passes them as a prop. */
  slots?: SlotTable
  /** Name of the table for screen readers. */
  tableLabel?: string
  /** Default: depends on the window's width. */
  isMobile?: boolean
  /** "gallery" draws cards at every width. */
  viewMode?: 'list' | 'gallery' | null
  mobileTitleKey?: string
  /** Cards show the row's actions themselves instead of a menu. */
  mobileActionsInline?: boolean
  mobileDetailsVisible?: boolean
  columns?: TableColumn[]
  /** Names of the columns to draw; their order is that of `columns`. */
  visibleColumns?: string[]
  selectable?: boolean
  allSelected?: boolean
  rows?: TableRecord[]
  sortOption?: TableSortOption
  selectedItems?: TableRowKey[]
  emptyType?: TableEmptyType
  emptyLabel?: string
  emptyTitle?: string
  emptyDescription?: string
  currentPage: number
  totalPages: number
  /** Returns a row's name, which tells people with the same name apart. */
  distinctName?: (row: any) => string
  toPerson?: (row: any) => Person
  getRowKey: (row: TableRecord) => TableRowKey
  handleSort: (column: TableColumn) => void
  openMemberModal?: ((row: any) => void) | null
  statusBarClass?: ((status: any) => string | undefined) | null
  nameLabelFallback?: string
  /** Shown in cells without a value, such as "—". */
  blank?: string
  editAction?: ((row: any) => void) | null
  deleteAction?: ((row: any) => void) | null
  rowActions?: ((row: any) => RowAction[]) | null
  onRowClick?: ((row: any) => void) | null
}

/** Returns the style of a column's cells. */
export const cellLook = ({ cellType = 'plain' }: TableColumn) => (cellType === 'title' ? 'name' : cellType)

export type SlotTable = Readonly<Record<string, Slot | undefined>>
/** Draws a slot that was passed on as a value. A change in the slot's data only draws this cell again. */
export const SlotContent: FunctionalComponent<{ content: Slot; data: object }> = ({ content, data }) =>
  content(data)
SlotContent.props = ['content', 'data']

/** Fields that contain people's names. A tooltip shows the whole name if it is cut. */
export const PERSON_NAMES = ['name', 'member_name', 'staff_name']

export type TableView = ReturnType<typeof useTableView>
export type DrawnCell = TableView['drawnCells']['value'][number]

const placeOf = (column: TableColumn) => (column.cellType === 'actions' ? 2 : Number(!!column.yieldsPlace))

/** Returns what rows and cards need to draw a record: the parent's functions, its slots, and the photos. */
export function useTableView(
  props: Readonly<TableContentProps>,
  ownSlots: SlotTable,
  openPhoto: (address: string) => void,
) {
  const photos = useTablePhotos()
  const isTight = useMediaQuery('screen and (min-width: 48rem) and (max-width: 79.98rem)')
  const slots = shallowRef<SlotTable>({})
  const shownKeys = computed(() => new Set(props.visibleColumns))
  /** Keys of photo columns, by the column that draws the photo. */
  const identityPhotos = computed(() => {
    const pairs = shownColumns.value.map((c) => [c.accessorKey, c.identityPhotoKey ?? ''] as const)
    return new Map(pairs.filter(([, photoKey]) => shownKeys.value.has(photoKey)))
  })
  /** In the order of `columns`, whatever order the user's choice was stored in. */
  const shownColumns = computed(() => props.columns!.filter((c) => shownKeys.value.has(c.accessorKey)))
  const offersActions = computed(() => {
    const { rows, rowActions, editAction, deleteAction } = props
    if (slots.value['cell-actions']) return true
    return rows!.length
      ? rows!.some((row) => actions(row).length)
      : Boolean(rowActions || editAction || deleteAction)
  })
  /** Leaves out photos that are shown beside a name, and the actions if no row has any. */
  const drawnColumns = computed(() => {
    const left = new Set(identityPhotos.value.values())
    if (!offersActions.value) left.add('actions')
    const drawn = shownColumns.value.filter(({ accessorKey }) => !left.has(accessorKey))
    return isTight.value ? drawn.toSorted((a, b) => placeOf(a) - placeOf(b)) : drawn
  })
  /** Everything about the cells that is the same in each row. */
  const drawnCells = computed(() =>
    drawnColumns.value.map((column) => {
      const { accessorKey: key } = column
      const photo = identityPhotos.value.get(key)
      return {
        column,
        key,
        kind: column.cellType,
        look: cellLook(column),
        slot: slots.value[`cell-${key}`],
        photo: photo && { key: photo, slot: slots.value[`cell-${photo}`] },
      }
    }),
  )

  onBeforeUpdate(takeSlots)
  takeSlots()

  return {
    owner: props,
    shownColumns,
    drawnColumns,
    drawnCells,
    keyOf: (row: TableRecord) => String(props.getRowKey(row)),
    slot: (name: string) => slots.value[name],
    photo,
    isShown: (key: string) => shownKeys.value.has(key),
    recordName,
    nameIn,
    nameValue: (row: TableRecord, key: string) =>
      nameIn(row, key) || row.member_name || row.lesson_title || row.title || props.nameLabelFallback,
    actions,
    press,
    statusClass: (status: unknown) => props.statusBarClass?.(status) ?? '',
    text,
  }

  function actions(row: TableRecord): RowAction[] {
    const { rowActions, editAction: edit, deleteAction: remove } = props
    if (rowActions) return rowActions(row)
    return [
      ...(edit ? [{ label: '수정', icon: 'i-lucide-pencil', run: () => edit(row) }] : []),
      ...(remove
        ? [{ label: '삭제', icon: 'i-lucide-trash-2', color: 'error' as const, run: () => remove(row) }]
        : []),
    ]
  }

  /** Opens the row that was pressed, unless the press was on one of its controls or the user has selected text to copy it. */
  function press(row: TableRecord, { target }: MouseEvent) {
    const isControl = (target as Element).closest('button, a, input, select, textarea, label')
    // A press just beside a checkbox was meant for it.
    const isBesideTick = (target as Element).closest('td, dd')?.querySelector('.table-check')
    if (!isControl && !isBesideTick && !getSelection()?.toString()) props.onRowClick?.(row)
  }

  /**
   * Updates `slots` only if the slot of a cell or card has changed. The list's other slots change often, which would draw every
   * row again.
   */
  function takeSlots() {
    const all = Object.entries({ ...props.slots, ...ownSlots })
    const now: SlotTable = Object.fromEntries(
      all.filter(([name]) => name.startsWith('cell-') || name === 'card'),
    )
    const names = Object.keys(now)
    const isSame =
      names.length === Object.keys(slots.value).length &&
      names.every((name) => now[name] === slots.value[name])
    if (!isSame) slots.value = now
  }

  function photo(value: unknown, name?: string) {
    return {
      src: photos.source(value),
      name: name || props.nameLabelFallback,
      failed: photos.hasFailed(value),
      onOpen: () => openPhoto(wholePhotoUrl(value as string)),
      onLoad: () => photos.onLoad(value),
      onError: (event: Event) => photos.onError(value, event),
    }
  }

  function nameIn(row: TableRecord, key: string) {
    return row[key] && PERSON_NAMES.includes(key) && props.distinctName ? props.distinctName(row) : row[key]
  }

  function recordName(row: TableRecord): string {
    return props.distinctName?.(row) || row.name || row.member_name || row.title || props.nameLabelFallback
  }

  function text(row: TableRecord, column: TableColumn) {
    const { accessorKey: key, cellType } = column
    if (cellType === 'address') return tableAddress(row)
    const isAmount = cellType === 'amount' && typeof row[key] === 'number'
    return isAmount ? row[key].toLocaleString('ko-KR') : formatTableValue(nameIn(row, key), props.blank)
  }
}

/** Number of rows in one part of a long list. Divisible by every likely number of cards in a line. */
const BLOCK_SIZE = 60
const MOST_WHOLE_ROWS = 100

/** Splits a long list into parts, of which only those near the screen are drawn. Rows with very many cells need smaller parts. */
export function rowBlocks<Row>(rows: readonly Row[], size = BLOCK_SIZE, mostWhole = MOST_WHOLE_ROWS) {
  if (rows.length <= mostWhole) return rows.length ? [{ key: 'whole', rows }] : []
  return Array.from({ length: Math.ceil(rows.length / size) }, (_, i) => ({
    key: String(i),
    rows: rows.slice(i * size, (i + 1) * size),
  }))
}
