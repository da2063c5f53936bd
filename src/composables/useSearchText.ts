import { ref } from 'vue'
import { useTimeoutFn } from '@vueuse/core'

/** How long every search waits for the next key. */
export const TYPING_PAUSE = 250
/** With that pause, a list asks at most a second after the last key. */
const LONGEST_SYLLABLE = 700

/** What is typed into a search field, told syllable by syllable; one that is left unfinished counts after a moment. */
export function useSearchText(tell: (text: string) => void) {
  const isComposing = ref(false)
  /** What stands in the field meanwhile: writing an older text into it would end the composition. */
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
