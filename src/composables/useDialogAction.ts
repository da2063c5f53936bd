import { computed, ref, type Ref } from 'vue'
import { isStillOpen, SILENT_AGAIN } from './settledWrite'
import { useOutcome } from './useOutcome'
import { REPEATABLE, UNKEYED, useToolAction, type ToolActionOptions } from './useToolAction'

/**
 * The write of a dialog that ends with it: after success it closes, and the page hears of it once it has gone. Whoever closes it
 * without success may leave a page that is outdated.
 */
export function useDialogAction(
  open: Ref<boolean>,
  tellOutdated: () => unknown,
  options: ToolActionOptions = {},
) {
  /** Attempts in a row after which nobody knows whether it was done. */
  const silences = ref(0)
  const { isKeyed = true } = options
  const action = useToolAction({
    ...options,
    uncertain:
      options.uncertain ?? (() => (!isKeyed ? UNKEYED : silences.value > 1 ? SILENT_AGAIN : REPEATABLE)),
  })
  const { finish, afterLeave } = useOutcome(open, () => action.isOutdated() && tellOutdated())
  return {
    ...action,
    /**
     * Locks the fields of a new record after a lost answer: sent unchanged, it makes no second one. After a second lost answer
     * they are free again.
     */
    isFixed: computed(() => action.busy.value || silences.value === 1),
    /** For what ends the dialog without a write. */
    finish,
    afterLeave,
    begin() {
      action.begin()
      silences.value = 0
    },
    /** Answers whether it was done. */
    act: <Answer>(send: () => Promise<Answer>, tell: (answer: Answer) => unknown) =>
      step(send, (answer) => finish(() => tell(answer))),
    /** A write after which the dialog stays open. */
    step,
  }

  async function step<Answer>(send: () => Promise<Answer>, done?: (answer: Answer) => unknown) {
    // The second click of a double click comes while the dialog closes.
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
