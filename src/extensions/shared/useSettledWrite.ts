import { computed, shallowRef, watch, type Ref } from 'vue'
import { createSettledWrite } from '@/composables/settledWrite'
import { answerFields } from '@/core/refusal'
import { copyOf } from '@/utils/copyOf'
import { useOutcome } from '@/composables/useOutcome'
import { useToolAction } from '@/composables/useToolAction'

/**
 * The write of a dialog whose input waits for its answer: goods handed out, lockers, bookings; see `createSettledWrite`. Where an
 * answer was lost, the input stays locked until people have tried the same once more, or closed the dialog. After success the
 * dialog closes by itself.
 */
export function useSettledWrite<Body extends object, Answer>(options: {
  open: Ref<boolean>
  /** Gets the body with its `request_id`. */
  send: (body: Body & { request_id: string }) => Promise<Answer>
  failure?: string
  /** Where something else than the whole body tells a repetition. */
  contentOf?: (body: Body) => unknown
  /** The dialog has gone without success, and what the page shows may no longer be what the server has. */
  tellOutdated?: () => unknown
}) {
  const { open, send, failure, contentOf, tellOutdated } = options
  const { isUnsettled, note, attempt, isRepetition, forget } = createSettledWrite(
    (body: Body, request_id) => send({ ...body, request_id }),
    { contentOf },
  )
  const { busy, error, fields, problem, ...action } = useToolAction({ failure })
  const { finish, afterLeave } = useOutcome(open, () => action.isOutdated() && tellOutdated?.())
  /** What a refusal tells besides words, such as the bookings that stand in the way. */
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
    /** For every input. */
    isLocked: computed(() => busy.value || isUnsettled.value || !open.value),
    /** Of the button that saves. */
    labelOf(label: string) {
      if (!isUnsettled.value) return label
      return busy.value ? '확인 중…' : '같은 요청 다시 시도'
    },
    save,
    /** Clears what was refused, once the input has changed. */
    reset,
    afterLeave,
  }

  /** `body` counts only while no earlier one waits for its answer. `tell` comes once the dialog has gone. */
  async function save(body: Body, tell: (answer: Answer) => unknown) {
    // The second half of a double click meets a closing dialog.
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

  /** The same done once more on purpose is another request. */
  function begin() {
    action.begin()
    refusal.value = {}
    forget()
  }
}
