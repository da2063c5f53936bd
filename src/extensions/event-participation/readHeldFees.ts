import { mapInPool } from '@/utils/pool'
import { eventParticipationApi as api } from './api'

const MOST_LOOKED_UP = 20
/**
 * What the centre has received for entries, or for a whole event, and not given back; and for how many of them. `sum` is missing for
 * more than 20 entries: each takes a request.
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
