import { ref } from 'vue'

export const NUMBER_LENGTH = 5

/** The number typed at the kiosk, and the box whose digit is replaced next. */
export function useKioskNumber() {
  const digits = ref('')
  const selected = ref(0)
  /** When the number or the selected box last changed, in milliseconds. 0 if the number was rejected since. */
  let changedAt = 0
  return { digits, selected, enter, set, removeLast, select, refuse }

  function set(text: string) {
    digits.value = text
    select(text.length)
  }

  /** Adds a digit in the first empty box. If all are filled, replaces the selected digit. */
  function enter(digit: string) {
    const text = isLeftBehind() ? '' : digits.value
    const at = text.length < NUMBER_LENGTH ? text.length : selected.value
    set(text.slice(0, at) + digit + text.slice(at + 1))
  }

  /**
   * Whether a new digit starts a new number, because it may be the next child's: the number was rejected, or nobody has changed it
   * for a while. Children who are still typing or have chosen a digit to correct have more time.
   */
  function isLeftBehind() {
    const isTyped = digits.value.length === NUMBER_LENGTH && selected.value === NUMBER_LENGTH - 1
    return Date.now() - changedAt > (isTyped ? 3_000 : 10_000)
  }

  function removeLast() {
    set(digits.value.slice(0, -1))
  }

  function select(box: number) {
    changedAt = Date.now()
    selected.value = Math.min(Math.max(box, 0), NUMBER_LENGTH - 1)
  }

  /** The number can still be corrected or sent again. */
  function refuse() {
    select(0)
    changedAt = 0
  }
}
export type KioskNumber = ReturnType<typeof useKioskNumber>
