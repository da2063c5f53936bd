import { computed, proxyRefs, ref, watch } from 'vue'
import { useLoad, type LoadKey } from '@/composables/useLoad'
import { isCancelled, isConflict, isOutOfReach } from '@/core/errors'
import { readRefusal } from '@/core/refusal'
import { CONTRACT_FAILURE } from './helpers'
import type { ContractRecord } from './records'

export type OpenContract = ReturnType<typeof useOpenContract>

/**
 * One contract on screen, of the centre or of the employee, with its PDF. Nobody signs before every page of the PDF as last loaded
 * has been drawn, nor after somebody else has changed the contract.
 */
export function useOpenContract(options: {
  key: () => LoadKey
  read: (signal: AbortSignal) => Promise<ContractRecord>
  readPdf: (signal: AbortSignal) => Promise<Blob>
  /** The PDF comes by itself, and anew after every change. */
  showsPdf: (record: ContractRecord) => boolean
}) {
  /** One write at a time, and nobody leaves meanwhile. */
  const busy = ref(false)
  const isStale = ref(false)
  const isClosed = ref(false)
  const isReviewed = ref(false)
  const drawingError = ref('')

  const { data, loading, error, reload } = useLoad({
    key: options.key,
    read: (_key, signal) => watched(options.read(signal), signal),
    failure: CONTRACT_FAILURE,
    tellsReason: true,
  })
  const pdf = useLoad({
    key: () => {
      const record = !loading.value && data.value
      return record && options.showsPdf(record) && [record.id, record.revision]
    },
    read: (_key, signal) => watched(options.readPdf(signal), signal),
    failure: CONTRACT_FAILURE,
    tellsReason: true,
  })

  watch(loading, (isBeginning) => isBeginning && (isStale.value = isClosed.value = false), { flush: 'sync' })
  watch([pdf.data, pdf.loading], () => review(false), { flush: 'sync' })

  return proxyRefs({
    record: data,
    loading,
    error,
    reload: () => busy.value || reload(),
    /** The contract as it is by now, without showing it. */
    look: () => options.read(new AbortController().signal),
    busy,
    /** A colleague, or the other side, was first: only the latest record can be signed. */
    isStale,
    isClosed,
    /** Every page has been seen. */
    isReviewed: computed(() => isReviewed.value && !drawingError.value && !pdf.loading.value),
    pdf: pdf.data,
    pdfLoading: pdf.loading,
    pdfError: pdf.error,
    drawingError,
    reloadPdf: pdf.reload,
    review,
    watched,
  })

  /** What the viewer tells. */
  function review(isComplete: boolean, problem = '') {
    isReviewed.value = isComplete
    drawingError.value = problem
  }

  /** Every answer may tell that the contract has changed, or is nobody's business any more. */
  async function watched<Answer>(answer: Promise<Answer>, signal?: AbortSignal) {
    try {
      return await answer
    } catch (cause) {
      if (!signal?.aborted && !isCancelled(cause)) await take(cause)
      throw cause
    }
  }

  async function take(cause: unknown) {
    if (isConflict(cause)) isStale.value = true
    if (!isOutOfReach(cause)) return
    const { text } = await readRefusal(cause, CONTRACT_FAILURE)
    data.value = undefined
    error.value = text
    isClosed.value = true
  }
}
