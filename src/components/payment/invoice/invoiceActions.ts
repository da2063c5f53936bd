import type { PayssamAction, PayssamConnection, PayssamInvoice } from '@/api/payssam'

/**
 * Returns the actions on a bill for those who may manage payments. A bill of another environment can only be
 * cancelled.
 */
export function offeredActions(invoice: PayssamInvoice, connection: PayssamConnection): PayssamAction[] {
  const canReach =
    connection.active && invoice.connection_enabled === true && invoice.environment === connection.environment
  if (invoice.state === 'draft') return canReach ? ['send'] : []
  if (invoice.state === 'W') return canReach ? ['resend', 'destroy'] : ['destroy']
  if (invoice.state === 'F') return connection.can_manage ? ['cancel'] : []
  return []
}

/** Returns whether the remaining visits must be entered: the payment was cancelled, but is still in the records. */
export const canBeSettled = (invoice: PayssamInvoice, connection: PayssamConnection) =>
  invoice.state === 'C' && invoice.posting_status === 'review' && connection.can_manage
