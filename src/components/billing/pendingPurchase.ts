import type { PurchaseCompletion } from '@/api/billing'
import { statusOf } from '@/core/errors'
import { readStored, writeStored } from '@/utils/storedText'

type PurchaseKind = 'data-transfer' | 'credit'
const session = () => sessionStorage
const keyOf = (kind: PurchaseKind, center: string) => `billing:pending-${kind}:${center}`

/** Returns the stored data of a payment that the server hasn't confirmed yet. */
export function readPendingPurchase(kind: PurchaseKind, center: string): Partial<PurchaseCompletion> {
  try {
    return Object(JSON.parse(readStored(keyOf(kind, center), session) ?? '{}'))
  } catch {
    return {}
  }
}

export const writePendingPurchase = (
  kind: PurchaseKind,
  center: string,
  purchase: Partial<PurchaseCompletion> | null,
) => writeStored(keyOf(kind, center), purchase && JSON.stringify(purchase), session)

/**
 * Statuses that say nothing about the payment: they concern the session, permissions, a running completion or
 * the request rate.
 */
const NO_JUDGEMENT = [401, 403, 408, 409, 429]

/** Whether the server has rejected the payment itself. */
export function isPurchaseRefused(cause: unknown) {
  const status = statusOf(cause)
  return status >= 400 && status < 500 && !NO_JUDGEMENT.includes(status)
}

/**
 * Reports a payment to the server. The stored data is kept until the server has answered, so that nobody pays
 * twice.
 */
export async function completePurchase<Answer>(
  kind: PurchaseKind,
  center: string,
  completion: PurchaseCompletion,
  complete: (center: string, completion: PurchaseCompletion) => Promise<Answer>,
) {
  writePendingPurchase(kind, center, completion)
  const answer = await complete(center, completion)
  writePendingPurchase(kind, center, null)
  return answer
}
