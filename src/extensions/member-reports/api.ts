/*
 * Holds the requests for member reports, for the staff pages as well as the families' results
 * page. Each method takes the center first, builds a path below one common prefix and passes it to
 * the shared client. Reads for pages and lists accept a signal, so a caller can abandon them,
 * while writes, previews and files don't. Changes to existing reports carry revisions, by which
 * the server notices that a colleague was faster.
 */
import type { RequestOptions } from '@/api/request'
import type { PagedListPage } from '@/core/tableTypes'
import { AS_FILE, createExtensionClient, FILE_TIMEOUT } from '../shared/extensionClient'
import type { RevisionRef } from '../shared/revisions'
import type { ResultNoticePreview } from '../shared/useResultNotice'
import type {
  MemberReport,
  MemberReportBatch,
  MemberReportEntry,
  NewReportBatch,
  ReportEntryContent,
  ReportEntryRow,
  ReportHistoryEvent,
  ReportResultRow,
  ReportSettings,
} from './records'

/**
 * Ids from the address are strings, those from the server are numbers.
 */
type Id = number | string
type Params = object

const { get, write, preview, blob } = createExtensionClient('/member-reports/')
/**
 * For writes that don't need the longer time allowed for creating a set.
 */
const WRITE: RequestOptions = { timeout: 30_000 }
/**
 * `rest` needs its own slash at the end: `batchPath(3, 'history/')` gives `batches/3/history/`.
 * The id is encoded, so a slash in an address can't lead to another path.
 */
const batchPath = (id: Id, rest = '') => `batches/${encodeURIComponent(id)}/${rest}`
const entryPath = (id: Id) => `entries/${encodeURIComponent(id)}/`
const resultPath = (id: Id) => `results/${encodeURIComponent(id)}/`

export const memberReportsApi = {
  settings: (center: string, signal?: AbortSignal) =>
    get<ReportSettings>(center, 'settings/', {}, { signal }),
  members: (center: string, params: Params, signal?: AbortSignal) =>
    get<PagedListPage<{ id: number; name: string }>>(center, 'members/', params, { signal }),

  batches: (center: string, params: Params, signal?: AbortSignal) =>
    get<PagedListPage<MemberReportBatch>>(center, 'batches/', params, { signal }),
  /** Longer timeout: the server collects the records of up to hundreds of members. */
  create: (center: string, body: NewReportBatch) =>
    write<MemberReportBatch>(center, 'batches/', body, 'post', { timeout: FILE_TIMEOUT }),
  batch: (center: string, id: Id, signal?: AbortSignal) =>
    get<MemberReportBatch>(center, batchPath(id), {}, { signal }),
  // Goes to the path of the set itself, where `action` tells the server what to do.
  cancel: (center: string, id: Id, body: { reason: string; revision: number }) =>
    write(center, batchPath(id), { action: 'cancel', ...body }, 'post', WRITE),
  history: (center: string, id: Id, params: Params, signal?: AbortSignal) =>
    get<PagedListPage<ReportHistoryEvent>>(center, batchPath(id, 'history/'), params, { signal }),

  entries: (center: string, id: Id, params: Params, signal?: AbortSignal) =>
    get<PagedListPage<ReportEntryRow>>(center, batchPath(id, 'entries/'), params, { signal }),
  entry: (center: string, id: Id, signal?: AbortSignal) =>
    get<MemberReportEntry>(center, entryPath(id), {}, { signal }),
  // The body includes the revision that the edits are based on. If the server has a newer one, it
  // answers with a conflict.
  save: (center: string, id: Id, body: ReportEntryContent) =>
    write<MemberReportEntry>(center, entryPath(id), body, 'patch', WRITE),

  previewPublish: (center: string, id: Id, entries: RevisionRef[]) =>
    preview<{ results: MemberReport[] }>(center, batchPath(id, 'publish/'), { entries }),
  // Publishing and hiding share this path with the preview above; `unpublish` selects the
  // direction.
  publish: (center: string, id: Id, entries: RevisionRef[], unpublish: boolean) =>
    write(center, batchPath(id, 'publish/'), { entries, confirm: true, unpublish }, 'post', WRITE),
  previewNotice: (center: string, id: Id, entries: RevisionRef[]) =>
    preview<ResultNoticePreview>(center, batchPath(id, 'notifications/'), { entries }),
  notify: (center: string, id: Id, body: { entries: RevisionRef[]; token: string; send: true }) =>
    write<{ count: number }>(center, batchPath(id, 'notifications/'), body, 'post', WRITE),
  export: (center: string, id: Id, entries: RevisionRef[], published: boolean) =>
    blob(center, batchPath(id, 'export/'), { entries, published }),

  results: (center: string, params: Params, signal?: AbortSignal) =>
    get<PagedListPage<ReportResultRow> & { members?: { id: number; name: string }[] }>(
      center,
      'results/',
      params,
      { signal },
    ),
  result: (center: string, id: Id, signal?: AbortSignal) =>
    get<MemberReport>(center, resultPath(id), {}, { signal }),
  // Same path as `result`, but the parameter asks for a file. It can't be aborted, so the caller
  // has to check on arrival whether the file is still wanted.
  resultPdf: (center: string, id: Id) => get<Blob>(center, resultPath(id), { download: 'pdf' }, AS_FILE),
}
