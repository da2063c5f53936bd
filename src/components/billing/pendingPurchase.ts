import type { PurchaseCompletion } from '@/api/billing'
import { statusOf } from '@/core/errors'
import { readStored, writeStored } from '@/utils/storedText'

type PurchaseKind = 'data-transfer' | 'credit'
const session = () => sessionStorage
const keyOf = (kind: PurchaseKind, center: string) => `billing:pending-${kind}:${center}`

/** What is known of a payment whose completion the server has not confirmed yet. */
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

/** About the session, the person who asks, an earlier completion that is still at work, or the pace of the requests. */
const NO_JUDGEMENT = [401, 403, 408, 409, 429]

/** The server has judged the payment itself. */
export function isPurchaseRefused(cause: unknown) {
  const status = statusOf(cause)
  return status >= 400 && status < 500 && !NO_JUDGEMENT.includes(status)
}

/** Tells the server of a payment. Until it has answered, the record stays, so that nobody has to pay again. */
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
