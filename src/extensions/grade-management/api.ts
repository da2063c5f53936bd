import { streamingAdapter } from '@/core/streamingAdapter'
import type { PagedListPage } from '@/core/tableTypes'
import { AS_FILE, createExtensionClient } from '../shared/extensionClient'
import type { RevisionRef } from '../shared/revisions'
import type { ResultNoticePreview } from '../shared/useResultNotice'
import type {
  GradeEntry,
  GradeEntryChanges,
  GradeExam,
  GradeExamPayload,
  GradeHistoryEvent,
  GradeHistoryRow,
  GradeImportPreview,
  GradeImportRow,
  GradeResult,
  GradeSettings,
} from './records'

type Params = object
export type GradeMember = {
  id: number
  name: string
  member_number?: string
}
interface GradePublishBody {
  exam_revision: number
  entries: RevisionRef[]
  options: { comment: boolean; official_rank: boolean }
}
type GradeExamAction = { revision: number; reason: string } & (
  | { action: 'close' | 'reopen' | 'cancel' | 'delete' }
  | { action: 'copy'; title: string; date: string; copy_members: boolean }
)

const client = createExtensionClient('/grade-management/')
const examPath = (exam: string, rest = '') => `exams/${encodeURIComponent(exam)}/${rest}`
const resultPath = (entry: string) => `results/${encodeURIComponent(entry)}/`

/** Requests that change data carry an idempotency key, which stays the same when an unanswered request is repeated. */
export const gradeManagementApi = {
  settings: (center: string, signal?: AbortSignal) =>
    client.get<GradeSettings>(center, 'settings/', {}, { signal }),
  saveSubject: (
    center: string,
    subject: string,
    body: { revision: number; name: string; archived: boolean },
  ) => client.write<GradeSettings>(center, `subjects/${encodeURIComponent(subject)}/`, body, 'patch'),

  exams: (center: string, params: Params, signal?: AbortSignal) =>
    client.get<PagedListPage<GradeExam>>(center, 'exams/', params, { signal }),
  exam: (center: string, exam: string, signal?: AbortSignal) =>
    client.get<GradeExam>(center, examPath(exam), {}, { signal }),
  create: (center: string, body: GradeExamPayload & { lesson_ids: number[]; member_ids: number[] }) =>
    client.write<Pick<GradeExam, 'id'>>(center, 'exams/', body),
  update: (
    center: string,
    exam: string,
    body: GradeExamPayload & { lesson_ids: number[]; revision: number; reason: string },
  ) => client.write<GradeExam>(center, examPath(exam), body, 'patch'),
  act: (center: string, exam: string, body: GradeExamAction) =>
    client.write<GradeExam & { deleted?: boolean }>(center, examPath(exam, 'action/'), body),
  events: (center: string, exam: string, params: Params, signal?: AbortSignal) =>
    client.get<PagedListPage<GradeHistoryEvent>>(center, examPath(exam, 'history/'), params, { signal }),

  entries: (center: string, exam: string, params: Params, signal?: AbortSignal) =>
    client.get<PagedListPage<GradeEntry>>(center, examPath(exam, 'entries/'), params, { signal }),
  saveEntries: (
    center: string,
    exam: string,
    body: {
      exam_revision: number
      entries: (GradeEntryChanges | RevisionRef)[]
      action?: 'save' | 'remove'
      reason?: string
    },
  ) => client.write<unknown>(center, examPath(exam, 'entries/'), body, 'patch'),
  addMembers: (center: string, exam: string, body: { exam_revision: number; member_ids: number[] }) =>
    client.write<{ added: number; skipped: number }>(center, examPath(exam, 'entries/'), body),

  previewPublish: (center: string, exam: string, body: GradePublishBody) =>
    client.preview<{ results: GradeResult[] }>(center, examPath(exam, 'publish/'), body),
  publish: (center: string, exam: string, body: GradePublishBody & { confirm: true; unpublish: boolean }) =>
    client.write<{ count: number }>(center, examPath(exam, 'publish/'), body),
  previewNotice: (center: string, exam: string, body: { entries: RevisionRef[] }) =>
    client.preview<ResultNoticePreview>(center, examPath(exam, 'notifications/'), body),
  notify: (center: string, exam: string, body: { entries: RevisionRef[]; token: string; send: true }) =>
    client.write<{ count: number }>(center, examPath(exam, 'notifications/'), body),

  export: (
    center: string,
    exam: string,
    body: { format: 'pdf' | 'xlsx' | 'csv'; entries: RevisionRef[] } | { format: 'xlsx'; template: true },
  ) => client.blob(center, examPath(exam, 'export/'), body),
  previewImport: (center: string, exam: string, body: { rows: GradeImportRow[]; reason: string }) =>
    client.preview<GradeImportPreview>(center, examPath(exam, 'import/'), body, {
      adapter: streamingAdapter,
    }),
  import: (
    center: string,
    exam: string,
    body: {
      rows: GradeImportRow[]
      reason: string
      token: string
      apply: true
      selected_rows: number[]
    },
  ) => client.write<{ members: number; count: number }>(center, examPath(exam, 'import/'), body),

  members: (center: string, params: Params, signal?: AbortSignal) =>
    client.get<PagedListPage<GradeMember>>(center, 'members/', params, { signal }),
  /** One member's grades, for staff. */
  memberHistory: (center: string, params: Params, signal?: AbortSignal) =>
    client.get<PagedListPage<GradeHistoryRow>>(center, 'history/', params, { signal }),
  /** Published results of the members that the account may see. */
  results: (center: string, params: Params, signal?: AbortSignal) =>
    client.get<PagedListPage<GradeHistoryRow> & { members?: { id: number; name: string }[] }>(
      center,
      'results/',
      params,
      { signal },
    ),
  result: (center: string, entry: string, signal?: AbortSignal) =>
    client.get<GradeResult>(center, resultPath(entry), {}, { signal }),
  resultPdf: (center: string, entry: string) =>
    client.get<Blob>(center, resultPath(entry), { download: 'pdf' }, AS_FILE),
}
