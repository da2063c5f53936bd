import { ref, watch } from 'vue'

/**
 * The open state of a dialog whose owner may take it, or what it shows, off the page when the model turns false: the owner
 * hears of the closing only once the dialog has gone.
 */
export function useOpenUntilGone(model: () => boolean, tellOwner: () => unknown) {
  const open = ref(model())
  watch(model, (isOpen) => (open.value = isOpen))
  return { open, afterLeave: () => open.value || tellOwner() }
}
