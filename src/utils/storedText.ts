/** Returns a text from the browser's storage, or `null` if the storage is blocked. */
export function readStored(key: string, storage: () => Storage = () => localStorage) {
  try {
    return storage().getItem(key)
  } catch {
    return null
  }
}

/**
 * Stores texts that belong to one window and survive its reload: another window may show another centre or account. A new window
 * starts with the texts that any window has stored last, and has its own after `settle`.
 */
export const windowStorage = {
  getItem: (key: string) => readStored(key, () => sessionStorage) ?? readStored(key),
  setItem(key: string, text: string) {
    // If there is no room for the new text, the old one must not remain.
    writeStored(key, null, () => sessionStorage)
    writeStored(key, text, () => sessionStorage)
    writeStored(key, text)
  },
  /** Copies all texts into the window's own storage, only once: later, the shared texts may be those of another window. */
  settle(first: string, ...others: string[]) {
    if (readStored(first, () => sessionStorage) !== null) return
    for (const key of [first, ...others]) writeStored(key, this.getItem(key), () => sessionStorage)
  },
}

/** Returns the first text that a window has stored under one of these keys. */
export const firstStored = (keys: string[]) => keys.map(windowStorage.getItem).find(Boolean) ?? ''

/** Stores a text, or removes it if `text` is `null`. Does nothing if the storage is blocked or full. */
export function writeStored(key: string, text: string | null, storage: () => Storage = () => localStorage) {
  try {
    if (text === null) storage().removeItem(key)
    else storage().setItem(key, text)
  } catch {
    // The screen continues with the value in its memory.
  }
}
