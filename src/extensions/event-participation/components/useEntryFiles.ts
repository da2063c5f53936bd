import { onScopeDispose, shallowRef, watch, type Ref } from 'vue'
import { settleInPool } from '@/utils/pool'
import { extensionErrorText } from '../../shared/extensionClient'
import type { EventAttachment } from '../records'

/**
 * Loads the attachments of selected entries, which can be published with the results. Entries are loaded a
 * few at a time; after a failure the next attempt loads only the missing ones.
 */
export function useEntryFiles(options: {
  open: Ref<boolean>
  entries: readonly number[]
  read: (entry: number, signal: AbortSignal) => Promise<{ attachments: EventAttachment[] }>
}) {
  const { open, entries, read } = options
  const found = new Map<number, EventAttachment[]>()
  const files = shallowRef<EventAttachment[]>()
  const error = shallowRef('')
  let reading = new AbortController()
  onScopeDispose(stop)
  watch(open, (isOpen) => (isOpen ? void load() : stop()), { immediate: true })
  return { files, error, load }

  function stop() {
    reading.abort()
  }

  async function load() {
    stop()
    const { signal } = (reading = new AbortController())
    error.value = ''
    const missing = entries.filter((id) => !found.has(id))
    const outcomes = await settleInPool(missing, async (id) => {
      if (!signal.aborted) found.set(id, (await read(id, signal)).attachments)
    })
    if (signal.aborted) return
    const failed = outcomes.find(({ status }) => status === 'rejected')
    if (failed) error.value = await extensionErrorText((failed as PromiseRejectedResult).reason)
    else files.value = entries.flatMap((id) => found.get(id)!)
  }
}
