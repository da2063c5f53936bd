import type { SignatureRecord } from '../shared/signature'

export type FormKind = 'signup' | 'consent'
export type FormRequestStatus =
  | 'waiting'
  | 'submitted'
  | 'revision_requested'
  | 'expired'
  | 'completed'
  | 'cancelled'
export const FORM_REQUEST_STATUS_LABELS: Record<FormRequestStatus, string> = {
  waiting: '작성 대기',
  submitted: '검토 대기',
  revision_requested: '수정 요청',
  expired: '기한 지남',
  completed: '처리 완료',
  cancelled: '요청 취소',
}

export interface FormSettings {
  enabled?: boolean
  permissions?: FormPermissions
}
export interface FormPermissions {
  view?: boolean
  /** Sends requests. */
  request?: boolean
  /** Looks through what was handed in. */
  review?: boolean
  /** Edits the forms. */
  templates?: boolean
}

export interface FormFieldDefinition {
  key: string
  label: string
  /** One line of text without it. */
  type?: 'date' | 'select' | 'tel' | 'email' | 'textarea'
  required?: boolean
  max_length?: number
  choices?: readonly (string | { value: string; label: string })[]
}
export interface ConsentItem {
  id: string
  label: string
  body: string
  /** Nobody hands the form in without it. */
  required: boolean
}

/** What a form asks: keys of fields, or the fields themselves. */
interface FormContents {
  fields?: (string | FormFieldDefinition)[]
  field_definitions?: FormFieldDefinition[]
  consents?: ConsentItem[]
}

export interface FormTemplate {
  id: number
  kind: FormKind
  name: string
  intro: string
  fields: string[]
  consents: ConsentItem[]
  /** Staff have looked it through: only then it can be sent. */
  ready: boolean
  revision?: number
}

export interface FormAnswers {
  answers: Record<string, string>
  /** Ids of the items that were agreed to. */
  consents: string[]
  signer_name: string
  signer_relation: string
  signature: SignatureRecord | null
}
export interface FormSubmission extends FormAnswers {
  /** By which the server knows a repetition. */
  submission_id: string
  version: number
}

export interface FormEvent {
  id: number
  label?: string
  action?: string
  kind?: string
  created_at: string
  reason?: string
}
export interface FormRequest {
  id: number
  kind: FormKind
  title: string
  status: FormRequestStatus
  recipient_name: string
  recipient_phone: string
  member_id?: number | null
  /** Where it is filled in; its last part is a secret. */
  public_path?: string
  created_at: string
  expires_at: string
  revision: number
  /** The form as it was when the request was made. */
  template_snapshot?: FormContents & { id?: number }
  submission?: (FormAnswers & { submitted_at?: string }) | null
  submitted_at?: string | null
  has_pdf?: boolean
  submissions?: { id: number; submitted_at: string; has_pdf?: boolean }[]
  events?: FormEvent[]
  server_time?: string
}
export interface FormRequestPage {
  results: FormRequest[]
  count: number
  page: number
  page_size: number
  server_time?: string
  /** When the next request of the list runs out. */
  next_expiry?: string | null
}

export interface FormMember {
  id: number
  name: string
  birth?: string | null
  tel?: string
  phone?: string
}

/** A form as whoever has its link gets it. */
export interface PublicFormView extends FormContents {
  status: FormRequestStatus
  kind: FormKind
  title: string
  intro?: string
  revision_reason?: string
  expires_at?: string
  center_name?: string
  member_title?: string
  version: number
  submitted_at?: string
  receipt_id?: string
  /** When the server answered, by its own clock, where the browser may read it. */
  answered_at?: string
}
export interface FormReceipt {
  submitted_at?: string
  receipt_id?: string
}

/** What a new request begins with, as addresses say it. */
export interface ComposeLaunch {
  /** Its kind: the first form that is ready is chosen. */
  compose?: string
  template_id?: string
  member?: string
  prospect?: string
  recipient_name?: string
  recipient_phone?: string
}
