import { ref } from 'vue'

export const NUMBER_LENGTH = 5

/** The number in the kiosk's boxes: a run of digits from the first box on, and the box that the next digit may replace. */
export function useKioskNumber() {
  const digits = ref('')
  const selected = ref(0)
  /** It was refused: it can be corrected or sent again, but the next digit may be another child's first. */
  let isRefused = false
  return { digits, selected, enter, set, removeLast, select, refuse }

  function set(text: string) {
    digits.value = text
    select(text.length)
  }

  /** Into the first empty box; once all are filled, in place of the selected digit. */
  function enter(digit: string) {
    const text = isRefused ? '' : digits.value
    const at = text.length < NUMBER_LENGTH ? text.length : selected.value
    set(text.slice(0, at) + digit + text.slice(at + 1))
  }

  function removeLast() {
    set(digits.value.slice(0, -1))
  }

  function select(box: number) {
    isRefused = false
    selected.value = Math.min(Math.max(box, 0), NUMBER_LENGTH - 1)
  }

  function refuse() {
    select(0)
    isRefused = true
  }
}
export type KioskNumber = ReturnType<typeof useKioskNumber>
