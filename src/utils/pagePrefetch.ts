const DELAY = 250
const USABLE_FOR = 5_000

interface Prefetch<Answer> {
  key: string
  controller: AbortController
  /** Missing until the request has been sent. */
  running?: { since: number; answer: Promise<Answer | undefined> }
  cancelSchedule?: () => void
  expiry?: ReturnType<typeof setTimeout>
}

/** Fetches one page ahead of time. It is either taken over by the load that needs it, or cancelled. */
export function pagePrefetch<Query, Answer>({
  request,
  allowed,
  now = Date.now,
  schedule = whenIdle,
}: {
  request: (query: Query, signal: AbortSignal) => Promise<Answer | undefined>
  allowed: () => boolean
  now?: () => number
  /** Runs a callback later. Returns a function that cancels it. */
  schedule?: (run: () => void) => () => void
}) {
  let current: Prefetch<Answer> | undefined
  return { prepare, take, clear }

  function prepare(key: string, query: Query) {
    clear()
    if (!allowed()) return
    const prefetch: Prefetch<Answer> = (current = { key, controller: new AbortController() })
    prefetch.cancelSchedule = schedule(() => {
      if (current !== prefetch) return
      if (!allowed()) return clear()
      prefetch.expiry = setTimeout(clear, USABLE_FOR)
      prefetch.running = {
        since: now(),
        answer: request(query, prefetch.controller.signal).catch(() => undefined),
      }
    })
  }

  /** Returns the running prefetch of this key with its abort controller. Any other one is cancelled. */
  function take(key: string) {
    const prefetch = current
    const running = prefetch?.key === key ? prefetch.running : undefined
    if (!prefetch || !running || !allowed() || now() - running.since >= USABLE_FOR) return clear()
    clearTimeout(prefetch.expiry)
    current = undefined
    return { controller: prefetch.controller, answer: running.answer }
  }

  function clear(): undefined {
    current?.cancelSchedule?.()
    clearTimeout(current?.expiry)
    current?.controller.abort()
    current = undefined
  }
}

function whenIdle(run: () => void) {
  let idle: number | undefined
  const timer = setTimeout(() => {
    if (typeof requestIdleCallback === 'function') idle = requestIdleCallback(run)
    else run()
  }, DELAY)
  return () => {
    clearTimeout(timer)
    if (idle !== undefined) cancelIdleCallback(idle)
  }
}
