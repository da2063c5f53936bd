import type { RequestOptions } from '@/api/request'
import type { PagedListPage } from '@/core/tableTypes'
import { AS_FILE, createExtensionClient } from '../shared/extensionClient'
import type { RevisionRef } from '../shared/revisions'
import type { ResultNoticePreview } from '../shared/useResultNotice'
import type {
  ConsentRequest,
  EntryValues,
  EventEntry,
  EventEntryRow,
  EventFeeLine,
  EventHistoryRecord,
  EventImportPreview,
  EventPerson,
  EventRow,
  EventSettings,
  EventTeam,
  EventValues,
  ParticipationEvent,
  PublishedResult,
} from './records'

type Id = number | string
type Params = object
export type NewPerson = { member_id: number } | { name: string; phone: string }
interface NewEntry {
  division_id: string
  person_id?: number
  team_id?: number
  content: string
  separate: boolean
}
/** Rows of a spreadsheet to import, with their options. */
export interface ImportBody {
  mode: 'people' | 'results'
  revision: number
  rows: Record<string, string>[]
  /** Whether rows without a member number are imported as guests. */
  external: boolean
}
interface BulkChanges {
  registration?: string
  attendance?: string
  result_state?: string
  /** Replaces the entries' awards. Can be sent with any `result_state`. */
  awards?: string[]
  reason: string
  correction_reason: string
}

const { get, write, preview, blob, upload } = createExtensionClient('/event-participation/')
/** Requests for hundreds of people or entries take longer. */
const MANY: RequestOptions = { timeout: 60_000 }
const event = (id: Id, rest = '') => `events/${encodeURIComponent(id)}/${rest}`
const entry = (id: Id, entryId: Id, rest = '') => event(id, `entries/${encodeURIComponent(entryId)}/${rest}`)
const attachment = (id: Id, attachmentId: Id) => event(id, `attachments/${encodeURIComponent(attachmentId)}/`)
const result = (id: Id, rest = '') => `results/${encodeURIComponent(id)}/${rest}`

export const eventParticipationApi = {
  settings: (center: string, signal?: AbortSignal) => get<EventSettings>(center, 'settings/', {}, { signal }),
  members: (center: string, params: Params, signal?: AbortSignal) =>
    get<PagedListPage<{ id: number; name: string }>>(center, 'members/', params, { signal }),

  events: (center: string, params: Params, signal?: AbortSignal) =>
    get<PagedListPage<EventRow>>(center, 'events/', params, { signal }),
  create: (center: string, values: EventValues) => write<{ id: number }>(center, 'events/', values),
  event: (center: string, id: Id, signal?: AbortSignal) =>
    get<ParticipationEvent>(center, event(id), {}, { signal }),
  update: (center: string, id: Id, values: EventValues & { revision: number }) =>
    write<ParticipationEvent>(center, event(id), values, 'patch'),
  act: (center: string, id: Id, body: { revision: number; action: string; reason: string }) =>
    write<{ deleted?: boolean }>(center, event(id), body, 'patch'),
  copy: (
    center: string,
    id: Id,
    body: {
      revision: number
      title: string
      start_date: string | null
      end_date: null
      include_people: boolean
    },
  ) => write<ParticipationEvent>(center, event(id, 'copy/'), body, 'post', MANY),
  history: (center: string, id: Id, params: Params, signal?: AbortSignal) =>
    get<PagedListPage<EventHistoryRecord>>(center, event(id, 'history/'), params, { signal }),

  addPeople: (center: string, id: Id, people: NewPerson[]) =>
    write<{ people: EventPerson[]; event: ParticipationEvent }>(
      center,
      event(id, 'people/'),
      { people },
      'post',
      MANY,
    ),
  updatePerson: (
    center: string,
    id: Id,
    person: Id,
    body: { revision: number; name: string; phone: string },
  ) => write(center, event(id, `people/${encodeURIComponent(person)}/`), body, 'patch'),
  addTeam: (center: string, id: Id, body: { name: string; people: number[] }) =>
    write<{ team: EventTeam; event: ParticipationEvent }>(center, event(id, 'teams/'), body),
  updateTeam: (
    center: string,
    id: Id,
    body: RevisionRef<number> & { name: string; people: number[]; representative: number | null },
  ) => write(center, event(id, 'teams/'), body),

  entries: (center: string, id: Id, params: Params, signal?: AbortSignal) =>
    get<PagedListPage<EventEntryRow>>(center, event(id, 'entries/'), params, { signal }),
  addEntries: (center: string, id: Id, body: { skip_existing: boolean; items: NewEntry[] }) =>
    write<{ added_count: number; skipped_count: number }>(center, event(id, 'entries/'), body, 'post', MANY),
  entry: (center: string, id: Id, entryId: Id, signal?: AbortSignal) =>
    get<EventEntry>(center, entry(id, entryId), {}, { signal }),
  saveEntry: (
    center: string,
    id: Id,
    entryId: Id,
    body: Partial<EntryValues> & { revision: number; correction_reason: string },
  ) => write<EventEntry>(center, entry(id, entryId), body, 'patch'),
  recordFee: (
    center: string,
    id: Id,
    entryId: Id,
    body: { revision: number; amount: number | null; request_id: string } & Pick<
      EventFeeLine,
      'kind' | 'date' | 'note'
    >,
  ) => write<EventEntry>(center, entry(id, entryId, 'fees/'), body),
  voidFee: (
    center: string,
    id: Id,
    entryId: Id,
    body: { revision: number; void_id: number; reason: string },
  ) => write<EventEntry>(center, entry(id, entryId, 'fees/'), body),
  consentRequests: (center: string, id: Id, entryId: Id, signal?: AbortSignal) =>
    get<{ requests: ConsentRequest[] }>(center, entry(id, entryId, 'documents/'), {}, { signal }),
  saveDocument: (
    center: string,
    id: Id,
    entryId: Id,
    body: {
      revision: number
      person_id: number
      form_request_id: number | ''
      checked: boolean
      note: string
    },
  ) => write<EventEntry>(center, entry(id, entryId, 'documents/'), body),

  addLink: (
    center: string,
    id: Id,
    body: { name: string; url: string; revision: number; entry_id: number | null },
  ) => write(center, event(id, 'attachments/'), body),
  /** The form already contains a `request_id`. */
  addFile: (center: string, id: Id, form: FormData, signal?: AbortSignal) =>
    upload(center, event(id, 'attachments/'), form, { signal }),
  attachment: (center: string, id: Id, attachmentId: Id) =>
    get<Blob>(center, attachment(id, attachmentId), {}, AS_FILE),
  removeAttachment: (center: string, id: Id, attachmentId: Id, revision: number) =>
    write(center, attachment(id, attachmentId), { revision }),

  previewImport: (center: string, id: Id, body: ImportBody) =>
    preview<EventImportPreview>(center, event(id, 'import/'), body, MANY),
  import: (
    center: string,
    id: Id,
    body: ImportBody & { confirm: true; token: string; selected_rows: number[] },
  ) => write(center, event(id, 'import/'), body, 'post', MANY),
  export: (
    center: string,
    id: Id,
    body:
      | { entries: RevisionRef[]; format: 'pdf' | 'xlsx' | 'csv'; kind?: 'roster' | 'results' }
      | { format: 'xlsx'; template: true },
  ) => blob(center, event(id, 'export/'), body),

  bulk: (center: string, id: Id, body: { entries: RevisionRef[]; changes: BulkChanges }) =>
    write(center, event(id, 'bulk/'), body, 'post', MANY),
  previewPublish: (center: string, id: Id, body: { entries: RevisionRef[]; attachment_ids: number[] }) =>
    preview<{ results: PublishedResult[] }>(center, event(id, 'publish/'), body, MANY),
  publish: (
    center: string,
    id: Id,
    body: { entries: RevisionRef[]; attachment_ids: number[]; confirm: true },
  ) => write<{ count: number }>(center, event(id, 'publish/'), body, 'post', MANY),
  previewNotice: (center: string, id: Id, body: { entries: RevisionRef[] }) =>
    preview<ResultNoticePreview>(center, event(id, 'notifications/'), body, MANY),
  notify: (center: string, id: Id, body: { entries: RevisionRef[]; token: string; send: true }) =>
    write<{ count: number }>(center, event(id, 'notifications/'), body, 'post', MANY),

  results: (center: string, params: Params, signal?: AbortSignal) =>
    get<PagedListPage<PublishedResult>>(center, 'results/', params, { signal }),
  result: (center: string, id: Id, signal?: AbortSignal) =>
    get<PublishedResult>(center, result(id), {}, { signal }),
  resultPdf: (center: string, id: Id) => get<Blob>(center, result(id), { download: 'pdf' }, AS_FILE),
  resultAttachment: (center: string, id: Id, attachmentId: Id) =>
    get<Blob>(center, result(id, `attachments/${encodeURIComponent(attachmentId)}/`), {}, AS_FILE),
}
