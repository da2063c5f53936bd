/*
 * Turns the inventory's calls into requests below one path prefix. The lists share one generic
 * call, stock actions and item edits another, and a single spreadsheet path serves preview, import
 * and download. Nothing is kept between calls, and the request's promise goes straight back to the
 * caller, who handles errors.
 */
import { request, type RequestOptions } from '@/api/request'
import type { PagedListPage } from '@/core/tableTypes'
import { AS_FILE, FILE_TIMEOUT } from '../shared/extensionClient'
import type {
  InventoryAssignment,
  InventoryImportPreview,
  InventoryImportRow,
  InventoryItem,
  InventoryLesson,
  InventoryOperation,
  InventoryRecipient,
  InventorySettingsRecord,
  ItemFields,
  StockAction,
} from './records'

const PREFIX = '/inventory/'
type Id = number | string
/**
 * The id is encoded, so a text id such as `a/b` becomes `a%2Fb` and stays one part of the path.
 */
const pathOf = (kind: 'items' | 'assignments', id: Id) => `${PREFIX}${kind}/${encodeURIComponent(id)}/`

/** The body for all stock actions. Each action ignores the fields that it doesn't need. */
export interface StockActionBody {
  action: StockAction
  revision: number
  quantity: number
  location: string
  destination: string
  stock_state: 'available' | 'unavailable'
  damaged: number
  unavailable: number
  date: string
  due_date: string
  note: string
  recipients: Pick<InventoryRecipient, 'kind' | 'id'>[]
  assignment_id?: Id
  operation_id?: Id
}
/** Without `photo` the picture is kept; an empty one removes it. */
export type ItemEditBody = ItemFields & { action: 'edit'; revision: number; photo?: string }
export type NewItemBody = ItemFields & { quantity: number; location: string; photo?: string }

/**
 * Maps the path segment of each list to its record type, so asking for `items` gives pages of
 * `InventoryItem`. A key added here also becomes part of a request path.
 */
interface Lists {
  items: InventoryItem
  assignments: InventoryAssignment
  operations: InventoryOperation
  recipients: InventoryRecipient
}

/** Longer timeout: a photo can take long on a weak connection. */
const withPhoto = ({ photo }: { photo?: string }) => (photo ? { timeout: FILE_TIMEOUT } : undefined)

/** The dialogs add a `request_id` to the body when they save, by which the server recognises a repeated request. */
export const inventoryApi = {
  settings: (code: string, signal?: AbortSignal) =>
    request.get<InventorySettingsRecord>(code, `${PREFIX}settings/`, { signal }),
  saveSettings: (code: string, body: Pick<InventorySettingsRecord, 'revision' | 'locations'>) =>
    request.patch<InventorySettingsRecord>(code, `${PREFIX}settings/`, body),
  list: <Kind extends keyof Lists>(code: string, kind: Kind, params: object, signal?: AbortSignal) =>
    request.get<PagedListPage<Lists[Kind]>>(code, `${PREFIX}${kind}/`, { params, signal }),
  lessons: (code: string, signal?: AbortSignal) =>
    request.get<InventoryLesson[]>(code, `${PREFIX}lessons/`, { signal }),
  item: (code: string, id: Id) => request.get<InventoryItem>(code, pathOf('items', id)),
  assignment: (code: string, id: Id) => request.get<InventoryAssignment>(code, pathOf('assignments', id)),
  create: (code: string, body: NewItemBody) => request.post(code, `${PREFIX}items/`, body, withPhoto(body)),
  // `photo?: undefined` keeps a picture out of stock actions and lets `withPhoto` read either
  // body. Given `options` replace the photo timeout instead of adding to it, so a caller that
  // passes them with a photo has to set `timeout` itself.
  action: (
    code: string,
    id: Id,
    body: (StockActionBody & { photo?: undefined }) | ItemEditBody,
    options?: RequestOptions,
  ) => request.post(code, `${pathOf('items', id)}actions/`, body, options ?? withPhoto(body)),
  // Sends the file as a form, while `import` posts the rows themselves to the same path.
  preview(code: string, file: File) {
    const form = new FormData()
    form.append('file', file)
    return request.post<InventoryImportPreview>(code, `${PREFIX}spreadsheet/`, form, {
      timeout: FILE_TIMEOUT,
    })
  },
  import: (code: string, body: { rows: InventoryImportRow[] }) =>
    request.post<{ count: number }>(code, `${PREFIX}spreadsheet/`, body, { timeout: FILE_TIMEOUT }),
  excel: (code: string, params: { template: true }) =>
    request.get<Blob>(code, `${PREFIX}spreadsheet/`, { params, ...AS_FILE }),
}
