import type { RequestOptions } from '@/api/request'
import { request } from '@/api/request'
import type { PagedListPage } from '@/core/tableTypes'
import { listOf } from '@/utils/listOf'
import { AS_FILE } from '../shared/extensionClient'
import type { RevisionRef } from '../shared/revisions'
import type { ResultNoticePreview } from '../shared/useResultNotice'
import type {
  Evaluation,
  EvaluationComparison,
  EvaluationEntry,
  EvaluationEntryContent,
  EvaluationEntryRow,
  EvaluationEvent,
  EvaluationRecipient,
  EvaluationResult,
  EvaluationResultRow,
  EvaluationSchema,
  EvaluationSettings,
  EvaluationTemplate,
  PublishVisibility,
} from './records'

type Id = number | string
type Params = object
/** Stamped by the screen with its keeper of request ids. */
type Stamped<Body> = Body & { request_id: string }
export type NewEvaluation = {
  lesson_ids: number[]
  title: string
  date: string
  recipients: Omit<EvaluationRecipient, 'name'>[]
} & (
  | { copy_from: number }
  | { schema: EvaluationSchema }
  | { template_id: number; template_revision: number }
  | { example_id: string }
)

const ROOT = '/evaluation-sheets/'
const evaluationPath = (id: Id, rest = '') => `${ROOT}evaluations/${encodeURIComponent(id)}/${rest}`
const entryPath = (id: Id, entry: Id, rest = '') =>
  evaluationPath(id, `entries/${encodeURIComponent(entry)}/${rest}`)
const get = <Answer>(center: string, path: string, params?: Params, signal?: AbortSignal) =>
  request.get<Answer>(center, path, { params, signal })
const asFile: RequestOptions = AS_FILE

export const evaluationSheetsApi = {
  settings: (center: string, signal?: AbortSignal) =>
    get<EvaluationSettings>(center, `${ROOT}settings/`, undefined, signal),
  saveSettings: (center: string, body: Stamped<{ revision: number; snippets: string[] }>) =>
    request.patch<EvaluationSettings>(center, `${ROOT}settings/`, body),

  templates: async (center: string, withArchived = false, signal?: AbortSignal) =>
    listOf<EvaluationTemplate>(
      await get(center, `${ROOT}templates/`, withArchived ? { archived: 'true' } : {}, signal),
    ),
  saveTemplate: (
    center: string,
    id: number | undefined,
    body: Stamped<{ schema?: EvaluationSchema; archived?: boolean; revision?: number }>,
  ) =>
    id
      ? request.patch<EvaluationTemplate>(center, `${ROOT}templates/${id}/`, body)
      : request.post<EvaluationTemplate>(center, `${ROOT}templates/`, body),

  members: (center: string, params: Params, signal?: AbortSignal) =>
    get<PagedListPage<{ id: number; name: string; member_number?: string; status?: string }>>(
      center,
      `${ROOT}members/`,
      params,
      signal,
    ),

  evaluations: (center: string, params: Params, signal?: AbortSignal) =>
    get<PagedListPage<Evaluation>>(center, `${ROOT}evaluations/`, params, signal),
  create: (center: string, body: Stamped<NewEvaluation>) =>
    request.post<Evaluation>(center, `${ROOT}evaluations/`, body),
  evaluation: (center: string, id: Id, signal?: AbortSignal) =>
    get<Evaluation>(center, evaluationPath(id), undefined, signal),
  update: (
    center: string,
    id: Id,
    body: Stamped<
      { revision: number } & ({ title: string; date: string } | { cancel: true; reason: string })
    >,
  ) => request.patch<Evaluation>(center, evaluationPath(id), body),

  entries: (center: string, id: Id, params: Params, signal?: AbortSignal) =>
    get<PagedListPage<EvaluationEntryRow>>(center, evaluationPath(id, 'entries/'), params, signal),
  add: (
    center: string,
    id: Id,
    body: Stamped<{ revision: number; recipients: Omit<EvaluationRecipient, 'name'>[] }>,
  ) => request.post<unknown>(center, evaluationPath(id, 'entries/'), body),
  entry: (center: string, id: Id, entry: Id, signal?: AbortSignal) =>
    get<EvaluationEntry>(center, entryPath(id, entry), undefined, signal),
  /** Its content, or who writes it. */
  save: (
    center: string,
    id: Id,
    entry: Id,
    body: Stamped<EvaluationEntryContent | { revision: number; evaluator_id: number; reason: string }>,
  ) => request.patch<EvaluationEntry>(center, entryPath(id, entry), body),
  comparison: (center: string, id: Id, entry: Id, previous: Id = '', signal?: AbortSignal) =>
    get<EvaluationComparison>(center, entryPath(id, entry, 'comparison/'), { previous }, signal),

  publish: (
    center: string,
    id: Id,
    body: Stamped<{ entries: RevisionRef[]; visibility: PublishVisibility }>,
  ) => request.post<{ count: number }>(center, evaluationPath(id, 'publish/'), body),
  previewNotice: (center: string, id: Id, entries: RevisionRef[]) =>
    request.post<ResultNoticePreview>(center, evaluationPath(id, 'notifications/'), { entries }),
  notify: (center: string, id: Id, body: Stamped<{ entries: RevisionRef[]; token: string; send: true }>) =>
    request.post<{ message: string }>(center, evaluationPath(id, 'notifications/'), body),
  events: (center: string, id: Id, params: Params, signal?: AbortSignal) =>
    get<PagedListPage<EvaluationEvent>>(center, evaluationPath(id, 'events/'), params, signal),
  export: (center: string, id: Id, body: { entries: RevisionRef[]; format: 'pdf' | 'csv' }) =>
    request.post<Blob>(center, evaluationPath(id, 'export/'), body, asFile),

  results: (center: string, params: Params, signal?: AbortSignal) =>
    get<PagedListPage<EvaluationResultRow> & { members?: { id: number; name: string }[] }>(
      center,
      `${ROOT}results/`,
      params,
      signal,
    ),
  result: (center: string, entry: Id, signal?: AbortSignal) =>
    get<EvaluationResult>(center, `${ROOT}results/${encodeURIComponent(entry)}/`, undefined, signal),
  resultPdf: (center: string, entry: Id) =>
    request.get<Blob>(center, `${ROOT}results/${encodeURIComponent(entry)}/`, {
      params: { download: 'pdf' },
      ...asFile,
    }),
}
