import { onScopeDispose, ref } from 'vue'
import { copyText } from '@/core/copyText'

const CONFIRMATION = 2500

/** Copies a result; where the clipboard refuses, `fallback` holds the text to be selected by hand. */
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

  /** A newer result: what was copied, or is being copied, is no longer it. */
  function clear() {
    newest++
    clearTimeout(timer)
    isCopied.value = false
    fallback.value = ''
  }
}
