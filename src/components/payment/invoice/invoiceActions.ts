import type { PayssamAction, PayssamConnection, PayssamInvoice } from '@/api/payssam'

/**
 * Returns the possible actions on a bill for users who may manage payments. A bill from the service's test environment can't be
 * sent again while the centre uses the live one, and the other way round.
 */
export function offeredActions(invoice: PayssamInvoice, connection: PayssamConnection): PayssamAction[] {
  const canReach =
    connection.active && invoice.connection_enabled === true && invoice.environment === connection.environment
  if (invoice.state === 'draft') return canReach ? ['send'] : []
  if (invoice.state === 'W') return canReach ? ['resend', 'destroy'] : ['destroy']
  if (invoice.state === 'F') return connection.can_manage ? ['cancel'] : []
  return []
}

/** Returns whether the payment was cancelled, but is still in the records. The user removes it and enters the remaining visits. */
export const canBeSettled = (invoice: PayssamInvoice, connection: PayssamConnection) =>
  invoice.state === 'C' && invoice.posting_status === 'review' && connection.can_manage
