/*
 * Turns the staff's actions on forms into HTTP requests for one centre. The paths built here share
 * one prefix, and those of a single form request go through `requestPath`. Changes to an existing
 * request carry the `revision` of the record that the caller acted on, so callers must pass on the
 * one they last read. Settings, registration data and prospects come from shared readers, which
 * are passed through unchanged.
 */
import { readFormRegistration, readFormSettings } from '@/api/memberEntry'
import { getProspect } from '@/api/prospects'
import { request } from '@/api/request'
import type { PagedListPage } from '@/core/tableTypes'
import { listOf } from '@/utils/listOf'
import { AS_FILE } from '../shared/extensionClient'
import type { FormMember, FormRequest, FormRequestPage, FormTemplate } from './records'

type Id = number | string
export interface NewFormRequest {
  template_id: number
  recipient_name: string
  recipient_phone: string
  expires_in_days: number
  /**
   * The compose dialog sends at most one of these two ids, and leaves both out for a new
   * applicant.
   */
  prospect_id?: Id
  member_id?: Id
}

/** Shown when the server refuses without giving a reason. */
export const FAILED = '요청을 처리하지 못했습니다. 다시 시도해 주세요.'
const PREFIX = '/documents/forms/'
/**
 * Encoding keeps an id with a slash or question mark inside its own segment. `rest` must bring its
 * own final slash: id 5 with `pdf/` gives `/documents/forms/requests/5/pdf/`.
 */
const requestPath = (id: Id, rest = '') => `${PREFIX}requests/${encodeURIComponent(id)}/${rest}`

/**
 * Requests of the staff's screens. Only `create` can be repeated safely: the server recognises its
 * `request_id`.
 */
export const formsApi = {
  settings: readFormSettings,
  templates: async (center: string, signal?: AbortSignal) =>
    listOf<FormTemplate>(await request.get(center, `${PREFIX}templates/`, { signal })),
  // A template without an id is created, and one with an id is updated. Either way the whole
  // template is the body, including its `revision`.
  saveTemplate: (center: string, template: FormTemplate) =>
    template.id
      ? request.patch<FormTemplate>(
          center,
          `${PREFIX}templates/${encodeURIComponent(template.id)}/`,
          template,
        )
      : request.post<FormTemplate>(center, `${PREFIX}templates/`, template),

  // Returns one page, not all requests, so a caller that searches for a request has to choose the
  // order and page size itself.
  requests: (center: string, params: object, signal?: AbortSignal) =>
    request.get<FormRequestPage>(center, `${PREFIX}requests/`, { params, signal }),
  // A retry has to send the same `request_id` again: with a fresh one, the server would treat it
  // as another form request.
  create: (center: string, body: NewFormRequest & { request_id: string }) =>
    request.post<FormRequest>(center, `${PREFIX}requests/`, body),
  detail: (center: string, id: Id, signal?: AbortSignal) =>
    request.get<FormRequest>(center, requestPath(id), { signal }),
  cancel: (center: string, id: Id, body: { reason: string; revision: number }) =>
    request.post<FormRequest>(center, requestPath(id, 'cancel/'), body),
  revise: (center: string, id: Id, body: { reason: string; revision: number }) =>
    request.post<FormRequest>(center, requestPath(id, 'revise/'), body),
  /** Links a submitted form to a member. */
  link: (center: string, id: Id, body: { member_id: Id; revision: number }) =>
    request.post<FormRequest>(center, requestPath(id, 'link/'), body),
  registration: readFormRegistration,
  /** Loads the PDF of the latest submission, or of an earlier one. */
  pdf: (center: string, id: Id, submission?: Id) =>
    request.get<Blob>(center, requestPath(id, 'pdf/'), {
      ...AS_FILE,
      params: submission === undefined ? {} : { submission },
    }),

  members: (center: string, params: object, signal?: AbortSignal) =>
    request.get<PagedListPage<FormMember>>(center, `${PREFIX}members/`, { params, signal }),
  prospect: getProspect,
}
