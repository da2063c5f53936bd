import type { Ref } from 'vue'

/** Closes a dialog and reports its result after the closing animation. Without a result, `otherwise` is called instead. */
export function useDialogResult(open: Ref<boolean>, otherwise: () => unknown) {
  let outcome: (() => unknown) | undefined
  return {
    finish(tell: () => unknown) {
      outcome = tell
      open.value = false
    },
    afterLeave() {
      const tell = outcome ?? otherwise
      outcome = undefined
      tell()
    },
  }
}
