/** Creates abort signals for loads of which only the latest of each kind counts. */
export function createLatestReads() {
  const running = new Map<string, AbortController>()
  let disposed = false
  return { start, cancelAll, dispose }

  /** Aborts the previous load of this kind and returns the signal for the new one. */
  function start(kind = ''): AbortSignal {
    running.get(kind)?.abort()
    const controller = new AbortController()
    if (disposed) controller.abort()
    else running.set(kind, controller)
    return controller.signal
  }

  function cancelAll() {
    for (const controller of running.values()) controller.abort()
    running.clear()
  }

  function dispose() {
    disposed = true
    cancelAll()
  }
}
