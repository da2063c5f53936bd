import { isCardNumber } from '@/api/cardNumber'

const LONGEST = 256

/** A complete scan. `number` is missing if it wasn't an attendance card. */
interface CardScan {
  number?: string
}

/**
 * Recognises a card reader, which sends key events, by its typing speed. `gap` is the longest pause between its keys in
 * milliseconds.
 */
export function createCardScanReader(gap = 100) {
  let typed = ''
  let last: number | undefined
  return { read, reset }

  function read(key: string, time: number): CardScan | undefined {
    if (last !== undefined && time - last > gap) typed = ''
    if (key === 'Enter') return finish()
    if (key.length !== 1) return reset()
    typed = (typed + key).slice(-LONGEST)
    last = time
    return undefined
  }

  function finish(): CardScan | undefined {
    const text = typed
    reset()
    if (text.length < 4) return undefined
    return isCardNumber(text) ? { number: text } : {}
  }

  function reset(): undefined {
    typed = ''
    last = undefined
  }
}
