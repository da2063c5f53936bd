/** Reads of which only the newest counts: each `next` aborts the signal handed out before. */
export function createLatestReads() {
  let newest: AbortController | undefined
  return {
    next() {
      newest?.abort()
      newest = new AbortController()
      return newest.signal
    },
    stop() {
      newest?.abort()
    },
  }
}
