import { mapInPool } from '@/utils/pool'
import { eventParticipationApi as api } from './api'

const MOST_LOOKED_UP = 20
/**
 * Loads the total of fees received and not refunded, for an event or some of its entries, and the number of
 * these entries. `sum` is `undefined` for more than 20 entries, because each needs a request.
 */
export async function readHeldFees(
  code: string,
  event: number,
  signal: AbortSignal,
  entries?: readonly { id: number }[],
) {
  const { results, count } = entries
    ? { results: entries, count: entries.length }
    : await api.entries(code, event, { page: 1, page_size: MOST_LOOKED_UP }, signal)
  if (count > MOST_LOOKED_UP) return {}
  const amounts = await mapInPool(results, async ({ id }) => {
    signal.throwIfAborted()
    const { fee } = await api.entry(code, event, id, signal)
    return fee ? fee.received - fee.refunded : 0
  })
  const held = amounts.filter((amount) => amount > 0)
  return { sum: held.reduce((sum, amount) => sum + amount, 0), count: held.length }
}
