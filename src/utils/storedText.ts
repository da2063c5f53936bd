/** A text of the browser's storage; a storage that is blocked holds nothing. */
export function readStored(key: string, storage: () => Storage = () => localStorage) {
  try {
    return storage().getItem(key)
  } catch {
    return null
  }
}

/** Null removes the text. With a blocked or full storage the choice simply isn't remembered. */
export function writeStored(key: string, text: string | null, storage: () => Storage = () => localStorage) {
  try {
    if (text === null) storage().removeItem(key)
    else storage().setItem(key, text)
  } catch {
    // The screen goes on with what it holds in memory.
  }
}
