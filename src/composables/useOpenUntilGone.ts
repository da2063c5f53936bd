import { ref, watch } from 'vue'

/**
 * Open state of a dialog whose owner may remove it, or its content, as soon as the model becomes `false`: `tellOwner` is called
 * only after the closing animation. The model may identify the content: if it changes while the dialog closes, the dialog opens
 * again.
 */
export function useOpenUntilGone(model: () => string | number | boolean, tellOwner: () => unknown) {
  const open = ref(Boolean(model()))
  watch(model, (shown) => (open.value = Boolean(shown)))
  return { open, afterLeave: () => open.value || tellOwner() }
}
