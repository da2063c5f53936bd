import { computed, proxyRefs, ref, watch } from 'vue'
import { useLoad, type LoadKey } from '@/composables/useLoad'
import { isCancelled, isConflict, isAccessLostOrGone } from '@/core/errors'
import { readRefusal } from '@/core/refusal'
import { CONTRACT_FAILURE } from './helpers'
import type { ContractRecord } from './records'

export type OpenContract = ReturnType<typeof useOpenContract>

/**
 * Logic of an open contract and its PDF, for the centre and the employee. It can be signed only after all
 * pages of the latest PDF have been drawn, and not after somebody else has changed the contract.
 */
export function useOpenContract(options: {
  key: () => LoadKey
  read: (signal: AbortSignal) => Promise<ContractRecord>
  readPdf: (signal: AbortSignal) => Promise<Blob>
  /** Whether the PDF is loaded automatically, and again after each change. */
  showsPdf: (record: ContractRecord) => boolean
}) {
  /** Set while a request is running: no other one can start, and the page can't be left. */
  const busy = ref(false)
  const isStale = ref(false)
  const isClosed = ref(false)
  const isReviewed = ref(false)
  const drawingError = ref('')

  const { data, loading, error, reload } = useLoad({
    key: options.key,
    read: (_key, signal) => watched(options.read(signal), signal),
    failure: CONTRACT_FAILURE,
    showsServerReason: true,
  })
  const pdf = useLoad({
    key: () => {
      const record = !loading.value && data.value
      return record && options.showsPdf(record) && [record.id, record.revision]
    },
    read: (_key, signal) => watched(options.readPdf(signal), signal),
    failure: CONTRACT_FAILURE,
    showsServerReason: true,
  })

  watch(loading, (isBeginning) => isBeginning && (isStale.value = isClosed.value = false), { flush: 'sync' })
  watch([pdf.data, pdf.loading], () => review(false), { flush: 'sync' })

  return proxyRefs({
    record: data,
    loading,
    error,
    reload: () => busy.value || reload(),
    /** Loads the latest contract without showing it. */
    look: () => options.read(new AbortController().signal),
    busy,
    /** Somebody else has changed the contract: it must be loaded again before signing. */
    isStale,
    isClosed,
    /** Whether all pages have been viewed. */
    isReviewed: computed(() => isReviewed.value && !drawingError.value && !pdf.loading.value),
    pdf: pdf.data,
    pdfLoading: pdf.loading,
    pdfError: pdf.error,
    drawingError,
    reloadPdf: pdf.reload,
    review,
    watched,
  })

  /** Called by the PDF viewer: stores whether all pages have been drawn, and the viewer's error. */
  function review(isComplete: boolean, problem = '') {
    isReviewed.value = isComplete
    drawingError.value = problem
  }

  /** Checks a failed request for signs that the contract has changed or can no longer be accessed. */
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
    if (!isAccessLostOrGone(cause)) return
    const { text } = await readRefusal(cause, CONTRACT_FAILURE)
    data.value = undefined
    error.value = text
    isClosed.value = true
  }
}
