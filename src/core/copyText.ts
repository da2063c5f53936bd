import { logFailure } from './errors'

/**
 * Copies a text to the clipboard. Returns false if the browser refuses: without permission, and on pages
 * without encryption.
 */
export async function copyText(text: string) {
  try {
    await navigator.clipboard.writeText(text)
    return true
  } catch (cause) {
    logFailure('클립보드 복사 실패', cause)
    return false
  }
}
