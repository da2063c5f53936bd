import { watch } from 'vue'
import { refAutoReset } from '@vueuse/core'

/**
 * Time in milliseconds that people need to notice that other rows have come under their finger. A practised person taps the next row
 * soon after that.
 */
const UNNOTICED = 300

/**
 * Returns whether rows of a list have just moved, given the keys of its rows. Such a list should ignore taps: they were meant for the
 * rows that were there before. Rows that move because of a new `search` don't count: people expect it, and their tap on a row may
 * itself complete the Korean syllable in the search field.
 */
export function useMovedRows(keys: () => readonly unknown[], search = () => '') {
  const hasMoved = refAutoReset(false, UNNOTICED)
  watch([() => keys().join(), search], ([, now], [, before]) => {
    if (now === before) hasMoved.value = true
  })
  return hasMoved
}
