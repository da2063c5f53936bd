import { ref } from 'vue'

export const NUMBER_LENGTH = 5

/** The number typed at the kiosk, and the box whose digit is replaced next. */
export function useKioskNumber() {
  const digits = ref('')
  const selected = ref(0)
  /**
   * The number was rejected. It can be corrected or sent again, but a new digit starts a new number: it may be the next
   * child's.
   */
  let isRefused = false
  return { digits, selected, enter, set, removeLast, select, refuse }

  function set(text: string) {
    digits.value = text
    select(text.length)
  }

  /** Adds a digit in the first empty box. If all are filled, replaces the selected digit. */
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
