import type { Ref } from 'vue'

/** Closes a dialog, and tells its outcome once it has gone; without one, `otherwise` is called then. */
export function useOutcome(open: Ref<boolean>, otherwise: () => unknown) {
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
