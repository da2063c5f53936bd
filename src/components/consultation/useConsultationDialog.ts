import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { readConsultation } from '@/api/consultations'
import { useLoad } from '@/composables/useLoad'
import { isHiddenOrGone } from '@/core/errors'
import { ClientError } from '@/utils/clientError'
import { mapConsultationRow, type ConsultationListRow } from './consultationRow'

export type ConsultationDialog = ReturnType<typeof useConsultationDialog>

const MISSING = '상담을 찾을 수 없습니다. 삭제되었거나 접근 권한이 변경되었을 수 있습니다.'
const FAILED = '상담 내용을 불러오지 못했습니다. 다시 시도해 주세요.'

/** A dialog that shows one consultation: a row of the list, or the one named in the address. */
export function useConsultationDialog(center: string) {
  const route = useRoute()
  const router = useRouter()
  const isOpen = ref(false)
  const row = shallowRef<ConsultationListRow>()
  /** Runs after the dialog has closed. */
  const next = shallowRef<() => unknown>()
  const asked = computed(() => String(route.query.consultation ?? ''))
  const { data, loading, error, reload } = useLoad({ open: isOpen, key: asked, read, failure: FAILED })

  watch(asked, (id) => id && open(), { immediate: true })
  watch(data, (record) => {
    if (!record) return
    row.value = mapConsultationRow(record)
    forgetAddress()
  })
  watch(isOpen, (isShown) => isShown || forgetAddress(), { flush: 'sync' })
  return reactive({ isOpen, row, loading, error, next, open, reload, closeThen, afterLeave })

  function open(shown?: ConsultationListRow) {
    next.value = undefined
    row.value = shown
    isOpen.value = true
  }

  async function read(id: string, signal: AbortSignal) {
    if (!/^\d+$/.test(id)) throw new ClientError(MISSING)
    return readConsultation(center, id, signal).catch((cause) => {
      throw isHiddenOrGone(cause) ? new ClientError(MISSING) : cause
    })
  }

  /**
   * Removes the consultation from the address, so that neither a reload nor the browser's Back opens it
   * again.
   */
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
    void action?.()
  }
}
