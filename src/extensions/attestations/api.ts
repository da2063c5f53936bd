/*
 * Gathers the server calls for certificates, each taking the centre's code first. The usual path
 * is to find a person, load payments if the kind needs them, request a preview and pass its token
 * to `issue`; the token also fetches the preview as a PDF. Issued records are then listed, opened,
 * voided or downloaded by their id.
 */
import { request } from '@/api/request'
import { isFormerEmployee } from '@/api/staff'
import { listOf } from '@/utils/listOf'
import type { PersonSearchPage, PersonSearchResult } from '@/utils/personSearch'
import { AS_FILE } from '../shared/extensionClient'
import type { AttestationRequest } from './attestationRequest'
import type {
  AttestationIssuer,
  AttestationKind,
  AttestationPayments,
  AttestationPreview,
  AttestationRecord,
  AttestationSettings,
} from './records'

const PREFIX = '/documents/certificates/'
/**
 * Encoding keeps an id within one segment of the path: "a/b" becomes "a%2Fb". The slash at the end
 * lets callers append `void/` or `pdf/`.
 */
const recordPath = (id: string | number) => `${PREFIX}records/${encodeURIComponent(id)}/`

interface OriginalPdf {
  file: Blob
  /** `voided` if the certificate has been voided, possibly by a colleague after the page was loaded. */
  status: unknown
}

/** Only `issue` can be repeated safely: the server recognises its `request_id`. */
export const attestationsApi = {
  settings: (code: string, signal?: AbortSignal) =>
    request.get<AttestationSettings>(code, `${PREFIX}settings/`, { signal }),
  // The revision tells the server which version the edit is based on, so a save over newer
  // settings can be refused.
  saveSettings: (code: string, body: { revision: number; issuer: AttestationIssuer }) =>
    request.patch<AttestationSettings>(code, `${PREFIX}settings/`, body),
  /**
   * Finds people for a certificate. Former employees are left out, because it certifies current employment.
   */
  async people(code: string, params: { kind: AttestationKind | ''; id?: string }, signal?: AbortSignal) {
    const found = await request.get<PersonSearchPage>(code, `${PREFIX}people/`, { params, signal })
    // The result has two shapes: other kinds return the server's page untouched, employment a
    // plain filtered array without the page's other fields. Callers must accept both.
    if (params.kind !== 'employment') return found
    return listOf<PersonSearchResult>(found).filter((person) => !isFormerEmployee(person))
  },
  payments: (
    code: string,
    params: { person_id: string; period_start: string; period_end: string },
    signal?: AbortSignal,
  ) => request.get<AttestationPayments>(code, `${PREFIX}payments/`, { params, signal }),
  preview: (code: string, body: AttestationRequest) =>
    request.post<AttestationPreview>(code, `${PREFIX}preview/`, body),
  previewPdf: (code: string, preview_token: string) =>
    request.post<Blob>(code, `${PREFIX}preview/pdf/`, { preview_token }, AS_FILE),
  // To repeat a request after a lost response, send the same `request_id`; a new one would count
  // as a new certificate. `tuition_confirmed` is either `true` or left out.
  issue: (code: string, body: { request_id: string; preview_token: string; tuition_confirmed?: true }) =>
    request.post<AttestationRecord>(code, `${PREFIX}records/`, body),
  records: (code: string, params: object, signal?: AbortSignal) =>
    request.get<{ results: AttestationRecord[]; count: number }>(code, `${PREFIX}records/`, {
      params,
      signal,
    }),
  detail: (code: string, id: string | number, signal?: AbortSignal) =>
    request.get<AttestationRecord>(code, recordPath(id), { signal }),
  void: (code: string, id: string | number, reason: string) =>
    request.post<AttestationRecord>(code, `${recordPath(id)}void/`, { reason }),
  // The body is the file itself, so the certificate's state travels in a header and is joined to
  // it here. The header may be absent, so check `status` before relying on it.
  pdf: (code: string, id: string | number) =>
    request.get<OriginalPdf>(code, `${recordPath(id)}pdf/`, {
      ...AS_FILE,
      // Pass error responses on unchanged.
      transformResponse: (file, headers, status) =>
        status === 200 ? { file, status: headers.get('x-certificate-status') } : file,
    }),
}
