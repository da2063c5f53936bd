import type { PayssamAction, PayssamConnection, PayssamInvoice } from '@/api/payssam'

/** What can be done with a bill by those who may manage payments. A bill of another environment can still be taken back. */
export function offeredActions(invoice: PayssamInvoice, connection: PayssamConnection): PayssamAction[] {
  const canReach =
    connection.active && invoice.connection_enabled === true && invoice.environment === connection.environment
  if (invoice.state === 'draft') return canReach ? ['send'] : []
  if (invoice.state === 'W') return canReach ? ['resend', 'destroy'] : ['destroy']
  if (invoice.state === 'F') return connection.can_manage ? ['cancel'] : []
  return []
}

/** A cancelled payment still stands in the records, and somebody has to say what remains. */
export const canBeSettled = (invoice: PayssamInvoice, connection: PayssamConnection) =>
  invoice.state === 'C' && invoice.posting_status === 'review' && connection.can_manage
