import { onScopeDispose, ref } from 'vue'
import { copyText } from '@/core/copyText'

const CONFIRMATION = 2500

/** Copies a result. If the clipboard can't be used, `fallback` holds the text for manual copying. */
export function useResultCopy() {
  const isCopied = ref(false)
  const fallback = ref('')
  let newest = 0
  let timer: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(clear)
  return { isCopied, fallback, copy, clear }

  async function copy(text: string) {
    clear()
    const mine = newest
    const wasWritten = await copyText(text)
    if (mine !== newest) return
    if (!wasWritten) {
      fallback.value = text
      return
    }
    isCopied.value = true
    timer = setTimeout(() => (isCopied.value = false), CONFIRMATION)
  }

  /** Call when the result changes: clears the message about the copied one. */
  function clear() {
    newest++
    clearTimeout(timer)
    isCopied.value = false
    fallback.value = ''
  }
}
