import type { PersonSearchResult } from '@/utils/personSearch'
import type { SignatureRecord } from '../shared/signature'

export type ContractStatus = 'draft' | 'waiting' | 'completed' | 'declined' | 'cancelled' | 'expired'
export const CONTRACT_STATUSES: readonly {
  value: ContractStatus
  label: string
  /** Colour of the status badge. */
  color: 'neutral' | 'primary' | 'success'
}[] = [
  { value: 'draft', label: '작성 중', color: 'neutral' },
  { value: 'waiting', label: '서명 대기', color: 'primary' },
  { value: 'completed', label: '체결 완료', color: 'success' },
  { value: 'declined', label: '서명 거절', color: 'neutral' },
  { value: 'cancelled', label: '취소', color: 'neutral' },
  { value: 'expired', label: '기한 만료', color: 'neutral' },
]

/** An account that can sign for an employee. */
export interface ContractRecipient {
  id: number | string
  name?: string
  username: string
}
export interface ContractStaffOption extends PersonSearchResult {
  id: number | string
  name: string
  recipients?: ContractRecipient[]
}

export interface ContractEvent {
  action: string
  actor_name?: string
  created_at?: string
  reason?: string
}

export interface ContractRecord {
  /** UUID. */
  id: string
  title: string
  status: ContractStatus
  staff_name: string
  recipient?: Omit<ContractRecipient, 'id'>
  company_name: string
  employer_name: string
  center_name?: string
  created_at: string
  /** When the employer signed and created the link. */
  requested_at?: string | null
  /** Deadline for the employee's signature. */
  expires_at?: string | null
  /** When the employee signed, which completes the contract. */
  signed_at?: string | null
  employee_downloaded_at?: string | null
  revision: number
  /**
   * Checksums of the PDFs that the employer (`source`) and the employee (`review`) have read. Each is sent
   * back with the signature.
   */
  source_sha256?: string
  review_sha256?: string
  can_request?: boolean
  can_cancel?: boolean
  can_sign?: boolean
  request_unavailable_reason?: string
  unavailable_reason?: string
  /** Path of the page where the employee signs. */
  recipient_path?: string
  /** Reason for declining or cancelling. */
  reason?: string
  events?: ContractEvent[]
}
export type ContractRow = Pick<ContractRecord, 'id' | 'title' | 'staff_name' | 'status' | 'created_at'>

export interface ContractRequest {
  revision: number
  source_sha256?: string
  signature: SignatureRecord
  content_confirmed: true
  authority_confirmed: true
  expires_days: number
  request_id: string
  /** The signed-in account's password, entered again for each attempt. */
  password: string
}
export interface ContractSignRequest {
  revision: number
  review_sha256?: string
  signer_name: string
  signature: SignatureRecord
  content_confirmed: true
  electronic_consent: true
  submission_id: string
  password: string
}
export interface ContractDeclineRequest {
  revision: number
  reason: string
}
