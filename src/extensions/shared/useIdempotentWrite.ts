import { computed, shallowRef, watch, type Ref } from 'vue'
import { createIdempotentWrite } from '@/composables/idempotentWrite'
import { answerFields } from '@/core/refusal'
import { copyOf } from '@/utils/copyOf'
import { useDialogResult } from '@/composables/useDialogResult'
import { useToolAction } from '@/composables/useToolAction'

/**
 * Saves the input of a dialog exactly once, such as handing out goods, or booking a space or locker; see
 * `createIdempotentWrite`. After a request without a response the input stays locked until the user repeats it
 * or closes the dialog. The dialog closes after success.
 */
export function useIdempotentWrite<Body extends object, Answer>(options: {
  open: Ref<boolean>
  /** Gets the body with its `request_id` added. */
  send: (body: Body & { request_id: string }) => Promise<Answer>
  failure?: string
  /** Returns the part of the body that identifies a repeated request. Default: all of it. */
  contentOf?: (body: Body) => unknown
  /** Called after the dialog was closed without success, if the page's data may be outdated. */
  tellOutdated?: () => unknown
}) {
  const { open, send, failure, contentOf, tellOutdated } = options
  const { isUnsettled, note, attempt, isRepetition, forget } = createIdempotentWrite(
    (body: Body, request_id) => send({ ...body, request_id }),
    { contentOf },
  )
  const { busy, error, fields, problem, ...action } = useToolAction({ failure })
  const { finish, afterLeave } = useDialogResult(open, () => action.isOutdated() && tellOutdated?.())
  /** Other fields of the server's refusal, such as the conflicting bookings. */
  const refusal = shallowRef<Record<string, unknown>>({})
  watch(open, (isOpen) => isOpen && begin(), { flush: 'sync' })

  return {
    busy,
    fields,
    problem,
    refusal,
    error: computed({
      get() {
        return error.value.includes(note.value)
          ? error.value
          : [error.value, note.value].filter(Boolean).join(' ')
      },
      set: (sentence) => (error.value = sentence),
    }),
    isUnsettled,
    isRepetition,
    /** Disables every input. */
    isLocked: computed(() => busy.value || isUnsettled.value || !open.value),
    /** Returns the label of the save button. */
    labelOf(label: string) {
      if (!isUnsettled.value) return label
      return busy.value ? '확인 중…' : '같은 요청 다시 시도'
    },
    save,
    /** Clears the error after the input has changed. */
    reset,
    afterLeave,
  }

  /**
   * `body` is ignored while an earlier request is unresolved: that one is repeated. `tell` is called after
   * the dialog has closed.
   */
  async function save(body: Body, tell: (answer: Answer) => unknown) {
    // Ignore the second click of a double click while the dialog closes.
    if (!open.value || busy.value) return
    refusal.value = {}
    await action.act(
      () => attempt(() => copyOf(body)).catch(takeRefusal),
      (answer) => finish(() => tell(answer)),
    )
  }

  function takeRefusal(cause: unknown): never {
    refusal.value = answerFields(cause)
    throw cause
  }

  function reset() {
    action.reset()
    refusal.value = {}
  }

  /** Uses a new `request_id` from now on, so that the server doesn't take the same input for a repeated request. */
  function begin() {
    action.begin()
    refusal.value = {}
    forget()
  }
}
