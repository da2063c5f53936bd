// The part of the list records that the workbook writer needs too; everything above reads it through core/tableTypes.

export type TableRowKey = string | number

/** What a list shows, sorts, hides and exports of its rows: one column. */
export interface TableColumn<Row = any> {
  /** Field of the row, and the name of the column everywhere: slot `cell-<accessorKey>`, stored choices, sort. */
  accessorKey: string
  header?: string
  /** Names the column in the sort menu in place of `header`. */
  sortHeader?: string
  sortable?: boolean
  /** Order of two rows, ascending; without it values are compared by their kind. */
  sortFunction?: (a: Row, b: Row) => number
  /** Feeds the sort menu only: neither drawn nor exported. */
  sortOnly?: boolean
  /** False hides the column until the user shows it. */
  defaultVisible?: boolean
  /**
   * What the cells hold: a person's "name", a thing's "title", a "select" box; without it plain text. The title or name heads the
   * cards, with the "status" beside it.
   */
  cellType?:
    | 'plain'
    | 'name'
    | 'title'
    | 'amount'
    | 'status'
    | 'photo'
    | 'phone'
    | 'address'
    | 'tags'
    | 'actions'
    | 'select'
  /** Field of the photo drawn at the start of this column's cells. */
  identityPhotoKey?: string
  /** Phone cards show the field only with details on, or while the rows are sorted by it. */
  mobileSecondary?: boolean
  /** In a narrow window the column stands behind the others, where a wide table is scrolled to. */
  yieldsPlace?: boolean
  /** The field takes the whole width of a card. */
  fullSpan?: boolean
  /** What heads the card says it already. */
  hideInCard?: boolean
  hideHeaderInCard?: boolean
  /** Of its cells in a table. */
  class?: string
  exportValue?: (row: Row) => unknown
}

export interface TableExportRequest<Row = any> {
  filename?: string
  columns: TableColumn<Row>[]
  rows: Row[]
  /** False as soon as the list is no longer the one that the user asked to export. */
  canDownload?: () => boolean
}

/** The page size of a list that shows all of its rows at once. */
export const ALL_ROWS = -1
