import { fetchAllPages } from '@/composables/table/fetchAllPages'
import { eventParticipationApi as api } from './api'
import type { EventEntryRow } from './records'

/** Requests at once: the server works out each entry's money by itself. */
const AT_ONCE = 6

/** Everybody who takes part, or did. */
export const readEntries = async (code: string, event: number, signal: AbortSignal) =>
  (await fetchAllPages({
    fetchPage: (params) => api.entries(code, event, params, signal),
    params: {},
    isCurrent: () => true,
    signal,
  })) as EventEntryRow[]

/** What the centre has received for an event and not given back, and for how many entries. */
export async function readHeldFees(code: string, event: number, signal: AbortSignal) {
  const left = (await readEntries(code, event, signal)).map(({ id }) => id)
  const held: number[] = []
  await Promise.all(Array.from({ length: AT_ONCE }, readNext))
  return { sum: held.reduce((sum, amount) => sum + amount, 0), count: held.length }

  async function readNext() {
    for (let id = left.pop(); id !== undefined; id = left.pop()) {
      const { fee } = await api.entry(code, event, id, signal)
      const amount = fee ? fee.received - fee.refunded : 0
      if (amount > 0) held.push(amount)
    }
  }
}
