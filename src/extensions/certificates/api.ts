/*
 * Wraps the certificate endpoints of the server as typed functions and turns their failures into
 * text for the user. Callers pass `code` first, which goes to the shared `request` client along
 * with a path under one prefix. Lists pass through `listOf`, and requests for files ask for a
 * `Blob`. No state is kept here, so drafts' revisions and request ids must come from the caller.
 * If a call fails, `certificatesErrorText` reads the body through `answerOf` and falls back to the
 * general refusal text.
 */
import { request, type RequestOptions } from '@/api/request'
import { readRefusal } from '@/core/refusal'
import { listOf } from '@/utils/listOf'
import type { PersonSearchPage } from '@/utils/personSearch'
import { AS_FILE, FILE_TIMEOUT } from '../shared/extensionClient'
import type { IssuePayload } from './issueData'
import type {
  CertificateAsset,
  CertificateBatch,
  CertificateDraft,
  CertificateIssueData,
  CertificateIssueRequest,
  CertificateOptions,
  CertificateProblem,
  CertificateSettings,
  CertificateTemplate,
  CertificateValidation,
  Id,
  IssuedCertificate,
} from './records'

const PREFIX = '/certificates/'
/**
 * Builds the path of one record: `place('issues', 7, 'pdf/')` gives `/certificates/issues/7/pdf/`.
 * `more` has to bring its own final slash. Encoding keeps a slash in an id from changing the path.
 */
const place = (list: string, id: Id, more = '') => `${PREFIX}${list}/${encodeURIComponent(id)}/${more}`
const LONG = { timeout: FILE_TIMEOUT }
/** For background saves: no progress bar. */
const BEHIND = { skipProgress: true }

export type FileUse = 'download' | 'print' | 'preview'
export type TemplateValues = Omit<CertificateTemplate, 'id' | 'is_builtin'> & { id?: Id }
/**
 * Without an `id` these values create a draft. `id` and `revision` come from the draft that was
 * last loaded or saved.
 */
export type DraftValues = Pick<CertificateDraft, 'name' | 'data'> &
  Partial<Pick<CertificateDraft, 'id' | 'revision'>>

/** Only issuing can be repeated safely: the server recognises its `request_id`. */
export const certificatesApi = {
  settings: (code: string, signal?: AbortSignal) =>
    request.get<CertificateSettings>(code, `${PREFIX}settings/`, { signal }),
  options: (code: string, signal?: AbortSignal) =>
    request.get<CertificateOptions>(code, `${PREFIX}options/`, { signal }),

  templates: async (code: string, signal?: AbortSignal) =>
    listOf<CertificateTemplate>(await request.get(code, `${PREFIX}templates/`, { signal })),
  /** Creates a template, or changes only the given fields of an existing one. */
  saveTemplate: (code: string, { id, ...values }: TemplateValues | (Partial<TemplateValues> & { id: Id })) =>
    id === undefined
      ? request.post<CertificateTemplate>(code, `${PREFIX}templates/`, values)
      : request.patch<CertificateTemplate>(code, place('templates', id), { id, ...values }),
  deleteTemplate: (code: string, id: Id) => request.delete(code, place('templates', id)),

  assets: async (code: string, signal?: AbortSignal) =>
    listOf<CertificateAsset>(await request.get(code, `${PREFIX}assets/`, { signal })),
  // A file can't travel as JSON, so the file and its kind are sent as form data.
  uploadAsset(code: string, file: File, kind: CertificateAsset['kind'], options: RequestOptions = {}) {
    const form = new FormData()
    form.append('file', file)
    form.append('kind', kind)
    return request.post<CertificateAsset>(code, `${PREFIX}assets/`, form, options)
  },
  members: (code: string, params: object, signal?: AbortSignal) =>
    request.get<PersonSearchPage>(code, `${PREFIX}members/`, { params, signal }),

  drafts: async (code: string) =>
    listOf<CertificateDraft>(await request.get(code, `${PREFIX}drafts/`, BEHIND)),
  draft: (code: string, id: Id) => request.get<CertificateDraft>(code, place('drafts', id)),
  // Repeating a create request may leave two drafts, so look for the first one before sending
  // again, as `createDraftSaving` does.
  saveDraft: (code: string, { id, name, data, revision }: DraftValues) =>
    id === undefined
      ? request.post<CertificateDraft>(code, `${PREFIX}drafts/`, { name, data }, BEHIND)
      : request.patch<CertificateDraft>(code, place('drafts', id), { name, data, revision }, BEHIND),
  deleteDraft: (code: string, id: Id) => request.delete(code, place('drafts', id)),

  validate: (code: string, payload: IssuePayload) =>
    request.post<CertificateValidation>(code, `${PREFIX}validate/`, payload, LONG),
  // `recipient_index` points into `payload.recipients`, so that list mustn't be empty:
  // `previewSample` adds a sample recipient if needed.
  preview: (code: string, payload: IssuePayload, recipient_index: number, signal?: AbortSignal) =>
    request.post<Blob>(code, `${PREFIX}preview/`, { ...payload, recipient_index }, { ...AS_FILE, signal }),
  // After a lost response, send the same `request_id` again. A new one would count as another
  // request and could issue the certificates twice.
  issue: (code: string, body: CertificateIssueRequest) =>
    request.post<CertificateBatch>(code, `${PREFIX}batches/`, body, LONG),
  correct: (code: string, id: Id, body: CertificateIssueRequest & { reason?: string }) =>
    request.post<CertificateBatch>(code, place('issues', id, 'correct/'), body, LONG),
  // Skips the progress bar because the batch is read repeatedly while certificates are pending.
  batch: (code: string, id: Id) => request.get<CertificateBatch>(code, place('batches', id), BEHIND),
  retry: (code: string, id: Id) =>
    request.post<CertificateBatch>(code, place('batches', id, 'retry/'), {}, LONG),

  issues: (code: string, params: object, signal?: AbortSignal) =>
    request.get<{ results: IssuedCertificate[]; count: number }>(code, `${PREFIX}issues/`, {
      params,
      signal,
    }),
  detail: (code: string, id: Id, signal?: AbortSignal) =>
    request.get<IssuedCertificate>(code, place('issues', id), { signal }),
  issuePdf: (code: string, id: Id, action: FileUse = 'download', signal?: AbortSignal) =>
    request.get<Blob>(code, place('issues', id, 'pdf/'), { params: { action }, signal, ...AS_FILE }),
  // Sends the ids in the body, so a large selection doesn't lengthen the URL.
  mergedPdf: (code: string, ids: Id[], action: FileUse = 'download') =>
    request.post<Blob>(code, `${PREFIX}issues/merged-pdf/`, { ids, action }, AS_FILE),
  cancel: (code: string, id: Id, reason: string) =>
    request.post(code, place('issues', id, 'cancel/'), { reason }),
  copy: (code: string, id: Id) => request.get<CertificateIssueData>(code, place('issues', id, 'copy/')),
  note: (code: string, id: Id, note: string) => request.patch(code, place('issues', id), { note }),
}

export const FAILED = '요청을 처리하지 못했습니다. 다시 시도해 주세요.'

/** Returns the message for a failed request. Errors about single recipients get a line each. */
export async function certificatesErrorText(cause: unknown, fallback = FAILED) {
  // `answerOf` returns an empty object if there is no usable body, so this also works for network
  // errors.
  const { detail, message, errors } = await answerOf(cause)
  // A `detail` or `message` for the whole request takes precedence over the list. Problems without
  // a message give no line: `[{ name: 'A', message: 'x' }, { message: 'y' }, {}]` becomes "A: x"
  // and "y".
  const lines = detail || message ? [] : listOf<CertificateProblem>(errors).map(problemText).filter(Boolean)
  return lines.length ? lines.join('\n') : (await readRefusal(cause, fallback)).text
}

export const problemText = ({ name, message }: CertificateProblem) =>
  name && message ? `${name}: ${message}` : message

/** Returns the body of an error response. If a file was requested, the body is a `Blob` and must be parsed. */
export async function answerOf(cause: unknown): Promise<Record<string, unknown>> {
  // `cause` can be anything that was thrown. An error without a response gives `undefined` here
  // and ends as an empty object.
  const data = (cause as { response?: { data?: unknown } } | undefined)?.response?.data
  if (!(data instanceof Blob))
    return typeof data === 'object' && data ? (data as Record<string, unknown>) : {}
  try {
    // `Object` turns a JSON `null` into an empty object, so callers can destructure the result.
    return Object(JSON.parse(await data.text()))
  } catch {
    // The body was no JSON, such as an HTML page from a gateway.
    return {}
  }
}
