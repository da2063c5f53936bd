import { labelIn } from '@/utils/labelIn'

export type Id = number | string
export interface CertificateLayout {
  orientation: 'portrait' | 'landscape'
  /** The printed border of blank paper. */
  design: 'classic' | 'modern' | 'minimal'
  /** "preprinted": the paper has its border already. */
  paper_mode: 'blank' | 'preprinted'
  show_number: boolean
  show_logo: boolean
  show_stamp: boolean
  font: 'myeongjo' | 'gothic'
  /** In points. */
  font_size: number
  line_height: number
  align: 'center' | 'left'
  /** To the right, and down. */
  offset_x_mm: number
  offset_y_mm: number
}
export interface CertificateContent {
  title: string
  /** May hold placeholders, as may the issuer and the representative. */
  body: string
  issuer: string
  representative_title: string
  representative_name: string
  logo_id: Id | null
  /** The seal. */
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
  /** An example that comes with the service. */
  is_builtin?: boolean
}
export interface CertificateLesson {
  id: Id
  name?: string
  title?: string
}
export type CertificateMemberStatus = string | { value: string; label: string }
export interface CertificateOptions {
  /** The centre's day. */
  today: string
  center_name: string
  defaults: CertificateTemplate[]
  lessons: CertificateLesson[]
  member_statuses?: CertificateMemberStatus[]
  max_recipients?: number
}
export interface CertificateRecipient {
  /** Null for somebody who is no member of the centre. */
  member_id: Id | null
  name: string
  /** Of this person alone; an empty text stands for the common one. */
  values: Record<string, string | null>
}
export interface CertificateWarning {
  name?: string
  message: string
}
export interface CertificateProblem extends CertificateWarning {
  /** The recipient's place in the list. */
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
  /** In the order of the print. */
  recipients: CertificateRecipient[]
  values: Record<string, string>
  issued_on: string
  batch_name: string
  correction_of_id?: Id
  correction_reason?: string
}
export interface CertificateIssueRequest extends IssueFields {
  /** By which the server knows a repetition: it answers with the first one's result. */
  request_id: string
  acknowledge_duplicates: boolean
}
/** All that is chosen and typed for one issue. */
export interface CertificateIssueData extends IssueFields {
  /** Sent, or about to be, and not answered yet. */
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
  /** In place of `recipient_name` in a run. */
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
  /** Why it could not be made. */
  error?: string
  logs?: CertificateLogEntry[]
}
/** All certificates that were issued in one go. */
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
/** Its PDF is still to come. */
export const isInTheMaking = ({ status }: IssuedCertificate) => ['pending', 'processing'].includes(status)

/** What is typed when certificates are issued. */
export const CERTIFICATE_VALUE_FIELDS = [
  { key: 'award_name', label: '수상명' },
  { key: 'course_name', label: '과정명' },
  { key: 'grade', label: '급수' },
  { key: 'lesson_name', label: '수업명' },
]
export type CertificateValueField = (typeof CERTIFICATE_VALUE_FIELDS)[number]

/** In the order of their buttons. */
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
