/** A text of the browser's storage; a storage that is blocked holds nothing. */
export function readStored(key: string, storage: () => Storage = () => localStorage) {
  try {
    return storage().getItem(key)
  } catch {
    return null
  }
}

/**
 * What belongs to a window, and outlives its reload: another window may be in another centre, or somebody else's. A new window
 * begins with what was kept last in any of them, and has its own from `settle` on.
 */
export const windowStorage = {
  getItem: (key: string) => readStored(key, () => sessionStorage) ?? readStored(key),
  setItem(key: string, text: string) {
    // Where the new text finds no room, the old one must not stay in its place.
    writeStored(key, null, () => sessionStorage)
    writeStored(key, text, () => sessionStorage)
    writeStored(key, text)
  },
  /** All together, and once: later another window may have gone elsewhere. */
  settle(first: string, ...others: string[]) {
    if (readStored(first, () => sessionStorage) !== null) return
    for (const key of [first, ...others]) writeStored(key, this.getItem(key), () => sessionStorage)
  },
}

/** Under whichever of these names a window's text was kept. */
export const firstStored = (keys: string[]) => keys.map(windowStorage.getItem).find(Boolean) ?? ''

/** Null removes the text. With a blocked or full storage the choice simply isn't remembered. */
export function writeStored(key: string, text: string | null, storage: () => Storage = () => localStorage) {
  try {
    if (text === null) storage().removeItem(key)
    else storage().setItem(key, text)
  } catch {
    // The screen goes on with what it holds in memory.
  }
}
