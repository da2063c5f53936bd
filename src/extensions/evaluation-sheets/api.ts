import type { PagedListPage } from '@/core/tableTypes'
import { listOf } from '@/utils/listOf'
import { AS_FILE, createExtensionClient } from '../shared/extensionClient'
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

const client = createExtensionClient('/evaluation-sheets/')
const { write, preview, blob } = client
const evaluationPath = (id: Id, rest = '') => `evaluations/${encodeURIComponent(id)}/${rest}`
const entryPath = (id: Id, entry: Id, rest = '') =>
  evaluationPath(id, `entries/${encodeURIComponent(entry)}/${rest}`)
const get = <Answer>(center: string, path: string, params?: Params, signal?: AbortSignal) =>
  client.get<Answer>(center, path, params, { signal })

export const evaluationSheetsApi = {
  settings: (center: string, signal?: AbortSignal) =>
    get<EvaluationSettings>(center, 'settings/', undefined, signal),
  saveSettings: (center: string, body: { revision: number; snippets: string[] }) =>
    write<EvaluationSettings>(center, 'settings/', body, 'patch'),

  templates: async (center: string, withArchived = false, signal?: AbortSignal) =>
    listOf<EvaluationTemplate>(
      await get(center, 'templates/', withArchived ? { archived: 'true' } : {}, signal),
    ),
  saveTemplate: (
    center: string,
    id: number | undefined,
    body: { schema?: EvaluationSchema; archived?: boolean; revision?: number },
  ) =>
    id
      ? write<EvaluationTemplate>(center, `templates/${id}/`, body, 'patch')
      : write<EvaluationTemplate>(center, 'templates/', body),

  members: (center: string, params: Params, signal?: AbortSignal) =>
    get<PagedListPage<{ id: number; name: string; member_number?: string; status?: string }>>(
      center,
      'members/',
      params,
      signal,
    ),

  evaluations: (center: string, params: Params, signal?: AbortSignal) =>
    get<PagedListPage<Evaluation>>(center, 'evaluations/', params, signal),
  create: (center: string, body: NewEvaluation) => write<Evaluation>(center, 'evaluations/', body),
  evaluation: (center: string, id: Id, signal?: AbortSignal) =>
    get<Evaluation>(center, evaluationPath(id), undefined, signal),
  update: (
    center: string,
    id: Id,
    body: { revision: number } & ({ title: string; date: string } | { cancel: true; reason: string }),
  ) => write<Evaluation>(center, evaluationPath(id), body, 'patch'),

  entries: (center: string, id: Id, params: Params, signal?: AbortSignal) =>
    get<PagedListPage<EvaluationEntryRow>>(center, evaluationPath(id, 'entries/'), params, signal),
  add: (
    center: string,
    id: Id,
    body: { revision: number; recipients: Omit<EvaluationRecipient, 'name'>[] },
  ) => write<unknown>(center, evaluationPath(id, 'entries/'), body),
  entry: (center: string, id: Id, entry: Id, signal?: AbortSignal) =>
    get<EvaluationEntry>(center, entryPath(id, entry), undefined, signal),
  /** Saves the evaluation of one member, or assigns another evaluator. */
  save: (
    center: string,
    id: Id,
    entry: Id,
    body: EvaluationEntryContent | { revision: number; evaluator_id: number; reason: string },
  ) => write<EvaluationEntry>(center, entryPath(id, entry), body, 'patch'),
  comparison: (center: string, id: Id, entry: Id, previous: Id = '', signal?: AbortSignal) =>
    get<EvaluationComparison>(center, entryPath(id, entry, 'comparison/'), { previous }, signal),

  publish: (center: string, id: Id, body: { entries: RevisionRef[]; visibility: PublishVisibility }) =>
    write<{ count: number }>(center, evaluationPath(id, 'publish/'), body),
  previewNotice: (center: string, id: Id, entries: RevisionRef[]) =>
    preview<ResultNoticePreview>(center, evaluationPath(id, 'notifications/'), { entries }),
  notify: (center: string, id: Id, body: { entries: RevisionRef[]; token: string; send: true }) =>
    write<{ message: string }>(center, evaluationPath(id, 'notifications/'), body),
  events: (center: string, id: Id, params: Params, signal?: AbortSignal) =>
    get<PagedListPage<EvaluationEvent>>(center, evaluationPath(id, 'events/'), params, signal),
  export: (center: string, id: Id, body: { entries: RevisionRef[]; format: 'pdf' | 'csv' }) =>
    blob(center, evaluationPath(id, 'export/'), body),

  results: (center: string, params: Params, signal?: AbortSignal) =>
    get<PagedListPage<EvaluationResultRow> & { members?: { id: number; name: string }[] }>(
      center,
      'results/',
      params,
      signal,
    ),
  result: (center: string, entry: Id, signal?: AbortSignal) =>
    get<EvaluationResult>(center, `results/${encodeURIComponent(entry)}/`, undefined, signal),
  resultPdf: (center: string, entry: Id) =>
    client.get<Blob>(center, `results/${encodeURIComponent(entry)}/`, { download: 'pdf' }, AS_FILE),
}
