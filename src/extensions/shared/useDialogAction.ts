import { computed, type Ref } from 'vue'
import { useOutcome } from './useOutcome'
import { useToolAction, type ToolActionOptions } from './useToolAction'

/**
 * The write of a dialog that ends with it: after success it closes, and the page hears of it once it has gone. Whoever closes it
 * without success may leave a page that is outdated.
 */
export function useDialogAction(
  open: Ref<boolean>,
  tellOutdated: () => unknown,
  options?: ToolActionOptions,
) {
  const action = useToolAction(options)
  const { finish, afterLeave } = useOutcome(open, () => action.isOutdated() && tellOutdated())
  return {
    ...action,
    /** For the fields of something new: after a lost answer only the same once more makes no second one. */
    isFixed: computed(() => action.busy.value || action.problem.value === 'uncertain'),
    /** For what ends the dialog without a write. */
    finish,
    afterLeave,
    async act<Answer>(send: () => Promise<Answer>, tell: (answer: Answer) => unknown) {
      // The second half of a double click meets a closing dialog.
      if (open.value) await action.act(send, (answer) => finish(() => tell(answer)))
    },
  }
}
