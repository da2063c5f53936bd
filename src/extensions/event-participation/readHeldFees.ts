import { fetchAllPages } from '@/composables/table/fetchAllPages'
import { mapInPool } from '@/utils/pool'
import { eventParticipationApi as api } from './api'
import type { EventEntryRow } from './records'

/** Everybody who takes part, or did. */
export const readEntries = (code: string, event: number, signal: AbortSignal) =>
  fetchAllPages<EventEntryRow>({
    fetchPage: (params) => api.entries(code, event, params, signal),
    signal,
  })

/** What the centre has received for an event and not given back, and for how many entries. */
export async function readHeldFees(code: string, event: number, signal: AbortSignal) {
  const amounts = await mapInPool(await readEntries(code, event, signal), async ({ id }) => {
    signal.throwIfAborted()
    const { fee } = await api.entry(code, event, id, signal)
    return fee ? fee.received - fee.refunded : 0
  })
  const held = amounts.filter((amount) => amount > 0)
  return { sum: held.reduce((sum, amount) => sum + amount, 0), count: held.length }
}
