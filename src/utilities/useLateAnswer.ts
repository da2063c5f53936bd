import { computed, nextTick, onScopeDispose, ref, shallowRef } from 'vue'

/**
 * A question whose answer takes effect once its dialog has closed, so that what follows finds the focus free. Bind
 * `dialog` to a `BaseConfirmDialog`; `asked` keeps the question's subject while the dialog fades.
 */
export function useLateAnswer<Subject>() {
  const asked = shallowRef<Subject>()
  const isOpen = ref(false)
  let answer = false
  let opener: Element | null = null
  let settle: ((answer: boolean) => void) | undefined
  onScopeDispose(() => (settle = undefined))

  const isPending = ref(false)
  const dialog = computed(() => ({
    modelValue: isOpen.value,
    onConfirm: () => (answer = true),
    'onUpdate:modelValue': (open: boolean) => (isOpen.value = open),
    'onAfter:leave': finish,
  }))
  return { asked, isPending, dialog, ask, returnFocus }

  /** Refused (never answered) while another question is open or pending. */
  function ask(subject: Subject): Promise<boolean> {
    if (isPending.value) return new Promise(() => {})
    asked.value = subject
    answer = false
    opener = document.activeElement
    isOpen.value = isPending.value = true
    return new Promise((resolve) => (settle = resolve))
  }

  function finish() {
    isPending.value = false
    settle?.(answer)
    settle = undefined
  }

  /** To the element that opened the question; false when it is no longer on the page. */
  async function returnFocus() {
    await nextTick()
    if (!opener?.isConnected || opener === document.body) return false
    ;(opener as HTMLElement).focus()
    return true
  }
}
