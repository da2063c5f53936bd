import { computed, ref, type Ref } from 'vue'
import { isStillOpen, SILENT_AGAIN } from './idempotentWrite'
import { useDialogResult } from './useDialogResult'
import { REPEATABLE, UNKEYED, useToolAction, type ToolActionOptions } from './useToolAction'

/**
 * Sends the requests of a dialog that changes data. After success the dialog closes, and then the page is informed.
 * `tellOutdated` is called if the user closes the dialog when the page may be outdated.
 */
export function useDialogAction(
  open: Ref<boolean>,
  tellOutdated: () => unknown,
  options: ToolActionOptions = {},
) {
  /** Number of consecutive attempts whose result is unknown. */
  const silences = ref(0)
  const { isIdempotent = true } = options
  const action = useToolAction({
    ...options,
    uncertain:
      options.uncertain ?? (() => (!isIdempotent ? UNKEYED : silences.value > 1 ? SILENT_AGAIN : REPEATABLE)),
  })
  const { finish, afterLeave } = useDialogResult(open, () => action.isOutdated() && tellOutdated())
  return {
    ...action,
    /**
     * Whether the fields are locked: while saving, and after a request without a response, because only an unchanged repetition
     * surely creates no second record. If that gets no response either, they are unlocked.
     */
    isFixed: computed(() => action.busy.value || silences.value === 1),
    /** Closes the dialog without sending a request. */
    finish,
    afterLeave,
    begin() {
      action.begin()
      silences.value = 0
    },
    /** Sends a request, and closes the dialog if it succeeds. Returns whether it did. */
    act: <Answer>(send: () => Promise<Answer>, tell: (answer: Answer) => unknown) =>
      step(send, (answer) => finish(() => tell(answer))),
    /** Like `act`, but the dialog stays open. */
    step,
  }

  async function step<Answer>(send: () => Promise<Answer>, done?: (answer: Answer) => unknown) {
    // Ignore the second click of a double click, which comes while the dialog closes.
    if (!open.value) return false
    const isDone = await action.act(() => send().catch(count), done ?? (() => undefined))
    if (isDone) silences.value = 0
    return isDone
  }

  function count(cause: unknown): never {
    silences.value = isStillOpen(cause, silences.value > 0) ? silences.value + 1 : 0
    throw cause
  }
}
