import { labelIn } from '@/utils/labelIn'

export type Id = number | string
export interface CertificateLayout {
  orientation: 'portrait' | 'landscape'
  /** Border printed on blank paper. */
  design: 'classic' | 'modern' | 'minimal'
  /** `preprinted`: the paper already has a border. */
  paper_mode: 'blank' | 'preprinted'
  show_number: boolean
  show_logo: boolean
  show_stamp: boolean
  font: 'myeongjo' | 'gothic'
  /** In typographic points. */
  font_size: number
  line_height: number
  align: 'center' | 'left'
  /** Positive values shift the text to the right and down. */
  offset_x_mm: number
  offset_y_mm: number
}
export interface CertificateContent {
  title: string
  /** May contain placeholders, like `issuer` and the representative's fields. */
  body: string
  issuer: string
  representative_title: string
  representative_name: string
  logo_id: Id | null
  /** Id of the seal. */
  stamp_id: Id | null
  layout: CertificateLayout
}
export interface CertificateAsset {
  id: Id
  kind: 'logo' | 'seal'
  name?: string
  original_name?: string
}
export interface CertificateTemplate {
  id: Id
  name: string
  content: CertificateContent
  is_default: boolean
  /** An example provided by the service. */
  is_builtin?: boolean
}
export interface CertificateLesson {
  id: Id
  name?: string
  title?: string
}
export type CertificateMemberStatus = string | { value: string; label: string }
export interface CertificateOptions {
  /** Today's date at the centre. */
  today: string
  center_name: string
  defaults: CertificateTemplate[]
  lessons: CertificateLesson[]
  member_statuses?: CertificateMemberStatus[]
  max_recipients?: number
}
export interface CertificateRecipient {
  /** `null` for a guest, who isn't a member of the centre. */
  member_id: Id | null
  name: string
  /** This recipient's own texts. An empty one is replaced by the common text. */
  values: Record<string, string | null>
}
export interface CertificateWarning {
  name?: string
  message: string
}
export interface CertificateProblem extends CertificateWarning {
  /** The recipient's index in the list. */
  index?: number
}
export interface CertificateValidation {
  valid?: boolean
  errors?: CertificateProblem[]
  warnings?: CertificateWarning[]
}
interface IssueFields {
  template_id: Id | null
  content: CertificateContent
  /** In print order. */
  recipients: CertificateRecipient[]
  values: Record<string, string>
  issued_on: string
  batch_name: string
  correction_of_id?: Id
  correction_reason?: string
}
export interface CertificateIssueRequest extends IssueFields {
  /** Identifies a repeated request: the server returns the first one's result. */
  request_id: string
  acknowledge_duplicates: boolean
}
/** All data entered in the wizard that issues certificates. */
export interface CertificateIssueData extends IssueFields {
  /** A request that is being sent or has no response yet. */
  pending_request: CertificateIssueRequest | null
}
export interface CertificateDraft {
  id: Id
  name: string
  data: CertificateIssueData
  revision: number
  updated_at?: string
}
export type CertificateStatus = 'issued' | 'pending' | 'processing' | 'failed' | 'cancelled' | 'corrected'
export interface CertificateLogEntry {
  id: Id
  action: string
  actor_name?: string
  created_at: string
  reason?: string
}
export interface IssuedCertificate {
  id: Id
  number: string
  recipient_name: string
  /** Used instead of `recipient_name` in a `CertificateBatch`. */
  name?: string
  member_id: Id | null
  title: string
  issued_on: string
  created_by_name?: string
  status: CertificateStatus
  batch_id: Id
  has_pdf?: boolean
  note?: string
  cancel_reason?: string
  corrected_by_id?: Id | null
  correction_of_id?: Id | null
  /** Why the PDF couldn't be created. */
  error?: string
  logs?: CertificateLogEntry[]
}
/** All certificates issued with one request. */
export interface CertificateBatch {
  id: Id
  issues: IssuedCertificate[]
}
export interface CertificateSettings {
  enabled: boolean
  permissions: Partial<Record<'view' | 'issue' | 'templates', boolean>>
}

export const CERTIFICATE_STATUSES: Record<CertificateStatus, string> = {
  issued: '발급 완료',
  pending: '생성 대기',
  processing: '생성 중',
  failed: '실패',
  cancelled: '취소',
  corrected: '정정',
}
export const statusLabel = ({ status }: Pick<IssuedCertificate, 'status'>) =>
  labelIn(CERTIFICATE_STATUSES, status) ?? status
export const recipientOf = ({ recipient_name, name = '' }: IssuedCertificate) => recipient_name || name
/** Whether the PDF is still being created. */
export const isInTheMaking = ({ status }: IssuedCertificate) => ['pending', 'processing'].includes(status)

/** Texts that are filled in when certificates are issued. */
export const CERTIFICATE_VALUE_FIELDS = [
  { key: 'award_name', label: '수상명' },
  { key: 'course_name', label: '과정명' },
  { key: 'grade', label: '급수' },
  { key: 'lesson_name', label: '수업명' },
]
export type CertificateValueField = (typeof CERTIFICATE_VALUE_FIELDS)[number]

/** Placeholders for the texts, in the order of their buttons in the editor. */
export const CERTIFICATE_PLACEHOLDERS = [
  { key: 'recipient_name', label: '대상자 이름' },
  { key: 'center_name', label: '센터명' },
  { key: 'lesson_name', label: '수업명' },
  { key: 'issued_on', label: '발급일' },
  { key: 'number', label: '상장번호' },
  { key: 'award_name', label: '수상명' },
  { key: 'course_name', label: '과정명' },
  { key: 'grade', label: '급수' },
]

export const ASSET_KINDS = { logo: '센터 로고', seal: '직인' }
export const assetLabel = ({ name, original_name, kind }: CertificateAsset) =>
  name || original_name || ASSET_KINDS[kind]
