interface PollerOptions<Value> {
  task: (signal: AbortSignal) => Promise<Value>
  onValue: (value: Value) => void
  /** Milliseconds from the end of one run to the start of the next. */
  interval?: number
  page?: Document
  setTimer?: (run: () => void, delay: number) => unknown
  clearTimer?: (timer: any) => void
}

/** Repeats a task while the page is visible, one run at a time. Outdated results are dropped. */
export function visibilityPoller<Value>({
  task,
  onValue,
  interval = 60_000,
  page = document,
  setTimer = (run, delay) => setTimeout(run, delay),
  clearTimer = (timer) => clearTimeout(timer),
}: PollerOptions<Value>) {
  let isRunning = false
  let timer: unknown
  let current: AbortController | undefined
  return { start, refresh, stop }

  function start() {
    if (isRunning) return
    isRunning = true
    page.addEventListener('visibilitychange', followVisibility)
    void run()
  }
  function refresh() {
    halt()
    void run()
  }
  function stop() {
    isRunning = false
    page.removeEventListener('visibilitychange', followVisibility)
    halt()
  }

  function followVisibility() {
    if (isVisible()) void run()
    else halt()
  }
  function isVisible() {
    return page.visibilityState === 'visible'
  }
  function halt() {
    clearTimer(timer)
    current?.abort()
    current = undefined
  }
  async function run() {
    if (!isRunning || !isVisible() || current) return
    clearTimer(timer)
    const own = (current = new AbortController())
    try {
      const value = await task(own.signal)
      if (current === own) onValue(value)
    } catch {
      // The task reports its own failures; the next run follows anyway.
    }
    if (current !== own) return
    current = undefined
    if (isRunning && isVisible()) timer = setTimer(() => void run(), interval)
  }
}
