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
  /** May ask people to fill in forms. */
  request?: boolean
  /** May process submitted forms. */
  review?: boolean
  /** May edit the templates. */
  templates?: boolean
}

export interface FormFieldDefinition {
  key: string
  label: string
  /** Default: one line of text. */
  type?: 'date' | 'select' | 'tel' | 'email' | 'textarea'
  required?: boolean
  max_length?: number
  choices?: readonly (string | { value: string; label: string })[]
}
export interface ConsentItem {
  id: string
  label: string
  body: string
  /** Whether the form can only be submitted with this consent. */
  required: boolean
}

/** Contents of a form. `fields` contains keys, or complete definitions. */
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
  /** Whether staff have confirmed the template. Only then can it be sent. */
  ready: boolean
  revision?: number
}

export interface FormAnswers {
  answers: Record<string, string>
  /** Ids of the accepted consents. */
  consents: string[]
  signer_name: string
  signer_relation: string
  signature: SignatureRecord | null
}
export interface FormSubmission extends FormAnswers {
  /** Identifies a repeated request. */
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
/** A request to somebody to fill in a form, and the submitted form. */
export interface FormRequest {
  id: number
  kind: FormKind
  title: string
  status: FormRequestStatus
  recipient_name: string
  recipient_phone: string
  member_id?: number | null
  /** Path of the public form. Its last part is a secret token. */
  public_path?: string
  created_at: string
  expires_at: string
  revision: number
  /** The template as it was when the form request was created. */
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
  /** When the next form request in the whole list expires. */
  next_expiry?: string | null
}

export interface FormMember {
  id: number
  name: string
  birth?: string | null
  tel?: string
  phone?: string
}

/** A form as returned for its public link. */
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
  /** Server time of the response, if the browser may read that header. */
  answered_at?: string
}
export interface FormReceipt {
  submitted_at?: string
  receipt_id?: string
}

/** Initial data of a new form request, taken from the address. */
export interface ComposeLaunch {
  /** Kind of form. The first confirmed template of this kind is preselected. */
  compose?: string
  template_id?: string
  member?: string
  prospect?: string
  recipient_name?: string
  recipient_phone?: string
}
