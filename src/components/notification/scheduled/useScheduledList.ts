import { onMounted, onScopeDispose, ref, shallowRef } from 'vue'
import { listScheduledSms, type ScheduledSms } from '@/api/messages'
import { isCancelled, logFailure } from '@/core/errors'
import { visibilityPoller } from '@/core/visibilityPoller'
import { toScheduledRow, type ScheduledRow } from './scheduledRow'

const EVERY = 30_000
const NOT_LOADED = '예약 목록을 불러오지 못했습니다.'

/** The centre's scheduled messages, updated regularly while the page is visible, even after a failure. */
export function useScheduledList(center: string) {
  const rows = shallowRef<ScheduledRow[]>([])
  const loading = ref(true)
  const error = ref('')
  const poller = visibilityPoller({ interval: EVERY, task: read, onValue: take })
  onMounted(poller.start)
  onScopeDispose(poller.stop)

  return { rows, loading, error, reload, refresh: poller.refresh, takeSaved }

  async function read(signal: AbortSignal) {
    try {
      // Show progress only while the user waits for the list.
      return await listScheduledSms(center, { signal, skipProgress: !loading.value })
    } catch (cause) {
      if (!signal.aborted && !isCancelled(cause)) {
        logFailure('scheduled messages', cause)
        error.value = NOT_LOADED
        loading.value = false
      }
      throw cause
    }
  }

  function take(list: Awaited<ReturnType<typeof read>>) {
    rows.value = list.map(toScheduledRow)
    error.value = ''
    loading.value = false
  }

  /** Applies a saved change at once: opening the row again must not cause a conflict with the old version. */
  function takeSaved(saved?: Partial<ScheduledSms>) {
    if (!saved?.reservation_version) return
    rows.value = rows.value.map((row) => (row.id === saved.id ? toScheduledRow({ ...row, ...saved }) : row))
  }

  function reload() {
    loading.value = true
    error.value = ''
    poller.refresh()
  }
}
