import { onScopeDispose, reactive, ref, shallowRef, watch } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { readConsultation } from '@/api/consultations'
import { statusOf } from '@/core/errors'
import { createLatestReads } from '@/utils/latestReads'
import { mapConsultationRow, type ConsultationListRow } from './consultationRow'

export type ConsultationDialog = ReturnType<typeof useConsultationDialog>

const MISSING = '상담을 찾을 수 없습니다. 삭제되었거나 접근 권한이 변경되었을 수 있습니다.'
const FAILED = '상담 내용을 불러오지 못했습니다. 다시 시도해 주세요.'

/** One consultation to read: a row of the list, or the one that the address names. */
export function useConsultationDialog(center: string) {
  const route = useRoute()
  const router = useRouter()
  const reads = createLatestReads()
  const isOpen = ref(false)
  const row = shallowRef<ConsultationListRow>()
  const loading = ref(false)
  const error = ref('')
  /** Waits until the dialog has gone. */
  const next = shallowRef<() => unknown>()

  watch(() => route.query.consultation, openFromAddress, { immediate: true })
  watch(isOpen, (open) => open || stop(), { flush: 'sync' })
  onScopeDispose(reads.dispose)
  return reactive({ isOpen, row, loading, error, next, open, openFromAddress, closeThen, afterLeave })

  function open(shown?: ConsultationListRow) {
    next.value = undefined
    row.value = shown
    error.value = ''
    loading.value = !shown
    isOpen.value = true
  }

  async function openFromAddress() {
    const signal = reads.start()
    const id = route.query.consultation
    if (!id) return
    open()
    try {
      const answer = /^\d+$/.test(String(id)) && (await readConsultation(center, String(id), signal))
      if (signal.aborted) return
      if (answer) open(mapConsultationRow(answer))
      else error.value = MISSING
    } catch (cause) {
      if (signal.aborted) return
      error.value = [403, 404].includes(statusOf(cause)) ? MISSING : FAILED
    }
    loading.value = false
    if (row.value) forgetAddress()
  }

  function stop() {
    reads.cancelAll()
    forgetAddress()
  }

  /** Neither a reload nor the browser's Back opens the dialog again. */
  function forgetAddress() {
    const { consultation, ...query } = route.query
    if (consultation) void router.replace({ query })
  }

  function closeThen(action: () => unknown) {
    if (!isOpen.value) return void action()
    next.value = action
    isOpen.value = false
  }

  function afterLeave() {
    if (isOpen.value) return
    const action = next.value
    next.value = row.value = undefined
    error.value = ''
    loading.value = false
    void action?.()
  }
}
