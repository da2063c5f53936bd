/** What became of the notice that a payment has been received. */
export interface PaymentCompleteAlertResult {
  type: 'success' | 'info' | 'error'
  message: string
  /** Of an error: nothing can have been sent, so it may be sent again. */
  retryable?: boolean
}
