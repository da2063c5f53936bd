import { watch } from 'vue'
import { refAutoReset } from '@vueuse/core'

/** Time in milliseconds that people need to notice that other rows have come under their finger. */
const UNNOTICED = 400

/**
 * Returns whether rows of a list have just moved, given the keys of its rows. Such a list should ignore taps: they were meant for the
 * rows that were there before.
 */
export function useMovedRows(keys: () => readonly unknown[]) {
  const hasMoved = refAutoReset(false, UNNOTICED)
  watch(
    () => keys().join(),
    () => (hasMoved.value = true),
  )
  return hasMoved
}
