import type { AttestationPermissions as AttestationAccess } from '@/api/attestations'
import { dottedDate, dottedTime } from '@/utils/dates'

export type AttestationKind = 'enrollment' | 'tuition' | 'employment'
export type AttestationScope = 'member' | 'staff'
export type AttestationPermissions = Omit<AttestationAccess, 'enabled'>

/** The texts say "회원"; replace it with the centre's own word for members before showing them. */
export const ATTESTATION_KINDS: {
  value: AttestationKind
  label: string
  description: string
  scope: AttestationScope
}[] = [
  {
    value: 'enrollment',
    label: '재원 증명서',
    description: '회원의 현재 재원 사실을 확인해요.',
    scope: 'member',
  },
  {
    value: 'tuition',
    label: '교육비 납입 증명서',
    description: '선택한 기간의 납입 내역을 확인해요.',
    scope: 'member',
  },
  {
    value: 'employment',
    label: '직원 재직 증명서',
    description: '직원의 현재 재직 사실을 확인해요.',
    scope: 'staff',
  },
]

export interface AttestationIssuer {
  name: string
  representative: string
  address: string
  tel: string
}
export interface AttestationSettings {
  enabled: boolean
  permissions: AttestationPermissions
  /** Whether the user may edit the issuer. */
  is_admin: boolean
  revision: number
  issuer: AttestationIssuer
  today: string
}

export interface AttestationPaymentRow {
  id: number
  description: string
  date: string
  amount: number
}
export interface AttestationPayments {
  rows: AttestationPaymentRow[]
  warnings: string[]
}

/** Content of an issued certificate. It doesn't change when the member's data changes later. */
export interface AttestationSnapshot {
  title?: string
  kind: AttestationKind
  person: { name: string; birth: string; status: string; start_day: string }
  period_start?: string
  period_end?: string
  reference_date?: string
  purpose: string
  tuition?: { rows: AttestationPaymentRow[]; total_amount: number }
  statement: string
  issuer: AttestationIssuer
}
export interface AttestationPreview {
  preview_token: string
  snapshot: AttestationSnapshot
  warnings: string[]
}
export interface AttestationRecord {
  id: number | string
  number: string
  kind: AttestationKind
  person_name: string
  status: 'issued' | 'voided'
  issued_at: string
  voided_at: string | null
  void_reason: string
  snapshot: AttestationSnapshot
}

const kindOf = (kind: unknown) => ATTESTATION_KINDS.find(({ value }) => value === kind)
export const attestationKindLabel = (kind: unknown) => kindOf(kind)?.label ?? '증명서'
export const attestationKindScope = (kind: unknown) => kindOf(kind)?.scope
export const sameAttestationScope = (one: unknown, other: unknown) =>
  !!kindOf(one) && attestationKindScope(one) === attestationKindScope(other)

export function canViewAttestationKind(permissions: AttestationPermissions, kind: unknown) {
  const scope = attestationKindScope(kind)
  return !!scope && permissions[`${scope}_view`]
}
/** Issuing also requires the right to view. */
export function canIssueAttestationKind(permissions: AttestationPermissions, kind: unknown) {
  const scope = attestationKindScope(kind)
  return !!scope && canViewAttestationKind(permissions, kind) && permissions[`${scope}_issue`]
}

export const isIssuerComplete = ({ name, representative, address }: AttestationIssuer) =>
  [name, representative, address].every((text) => !!text?.trim())

/** Formats a date, or the Korean date of a point in time. */
export function formatAttestationDate(value: unknown) {
  const isDay = typeof value === 'string' && /^\d{4}-\d\d-\d\d$/.test(value)
  return (isDay ? dottedDate(value) : value ? dottedTime(value).slice(0, 'YYYY.MM.DD'.length) : '') || '—'
}

/** Returns the file's name and whether the certificate has been voided. */
export function attestationPdfFile(record: AttestationRecord, fileStatus: unknown) {
  const voided = fileStatus === 'voided' || record.status === 'voided'
  const name = [record.number, record.person_name, attestationKindLabel(record.kind)].join('_')
  return { voided, status: voided ? 'voided' : 'issued', filename: `${voided ? '취소원본_' : ''}${name}.pdf` }
}
