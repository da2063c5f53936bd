import type { PaymentDue } from './paymentDue'

/** The result of one payment request. "unknown": it may have been sent. */
export interface PaymentWarningOutcome {
  id: PaymentDue['id']
  status: 'success' | 'skipped' | 'failed' | 'unknown'
  label: string
  message: string
  /** The member was asked although the latest payments couldn't be loaded. */
  isUnchecked?: boolean
}
