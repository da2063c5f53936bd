import { ref, watch } from 'vue'

/**
 * The open state of a dialog whose owner may take it, or what it shows, off the page when the model turns false: the owner
 * hears of the closing only once the dialog has gone. The model may name what is shown: something else chosen while the
 * dialog is closing opens it again.
 */
export function useOpenUntilGone(model: () => string | number | boolean, tellOwner: () => unknown) {
  const open = ref(Boolean(model()))
  watch(model, (shown) => (open.value = Boolean(shown)))
  return { open, afterLeave: () => open.value || tellOwner() }
}
