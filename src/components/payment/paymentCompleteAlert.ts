/** The result of notifying a member of a received payment. */
export interface PaymentCompleteAlertResult {
  type: 'success' | 'info' | 'error'
  message: string
  /** Set for an error after which nothing can have been sent: the notice may be sent again. */
  retryable?: boolean
}
