// Types that the workbook writer needs, too. All other code imports them from core/tableTypes.

export type TableRowKey = string | number

/** One column of a list: how its values are shown, sorted, hidden and exported. */
export interface TableColumn<Row = any> {
  /** Field of the row. Also names the column in slots (`cell-<accessorKey>`), stored settings and the sort order. */
  accessorKey: string
  header?: string
  /** Name of the column in the sort menu. Default: `header`. */
  sortHeader?: string
  sortable?: boolean
  /** Compares two rows in ascending order. By default their values are compared by type. */
  sortFunction?: (a: Row, b: Row) => number
  /** Only offered in the sort menu: neither shown nor exported. */
  sortOnly?: boolean
  /** False hides the column until the user shows it. */
  defaultVisible?: boolean
  /**
   * Type of the cells: a person's "name", a thing's "title", a "select" box. Default: plain text. On cards the title or name is
   * the heading, with the "status" beside it.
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
  /** On phones, cards show the field only if the user has turned on details, or while the rows are sorted by it. */
  mobileSecondary?: boolean
  /** In a narrow window the column moves behind the others, where the user must scroll to it. */
  yieldsPlace?: boolean
  /** The field takes the whole width of a card. */
  fullSpan?: boolean
  /** Hides the field on cards, because their heading already contains it. */
  hideInCard?: boolean
  hideHeaderInCard?: boolean
  /** Class of the column's cells in a table. */
  class?: string
  exportValue?: (row: Row) => unknown
}

export interface TableExportRequest<Row = any> {
  filename?: string
  columns: TableColumn<Row>[]
  rows: Row[]
  /** Returns `false` when the list is no longer the one that the user asked to export. */
  canDownload?: () => boolean
}

/** The page size of a list that shows all of its rows at once. */
export const ALL_ROWS = -1
