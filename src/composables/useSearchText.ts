import { ref } from 'vue'
import { useTimeoutFn } from '@vueuse/core'

/** Time in milliseconds that a search waits for the next key. */
export const TYPING_PAUSE = 250
/**
 * Longest time in milliseconds that an incomplete syllable delays a search. Together with `TYPING_PAUSE`
 * this is less than a second.
 */
const LONGEST_SYLLABLE = 700

/**
 * Reports the text typed into a search field after each complete Korean syllable, or after a moment if the syllable stays
 * incomplete.
 */
export function useSearchText(tell: (text: string) => void) {
  const isComposing = ref(false)
  /** The field's text during composition. Setting an older text would end the composition. */
  const typed = ref('')
  const pause = useTimeoutFn(tell, LONGEST_SYLLABLE, { immediate: false })
  return { isComposing, typed, start, type, end }

  function start(event: Event) {
    typed.value = (event.target as HTMLInputElement).value
    isComposing.value = true
  }

  function type(text: string) {
    typed.value = text
    pause.stop()
    if (isComposing.value) pause.start(text)
    else tell(text)
  }

  function end(event: Event) {
    isComposing.value = false
    type((event.target as HTMLInputElement).value)
  }
}
