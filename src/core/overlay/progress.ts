import type { RouteLocationNormalized, Router } from 'vue-router'
import { watchNavigations } from '../navigation/leaving'
import './progress.css'

interface ProgressIndicator {
  /** Call this when a request or navigation starts. Returns the function to call when it ends. */
  begin: () => () => void
  /** Resolves when nothing is loading and no new request or navigation has started for a moment. */
  calm: () => Promise<void>
}

const CALM_MS = 100

/** Shows one progress bar for all running requests and navigations, if they take longer than `delay` milliseconds. */
export function createProgressIndicator<Timer = ReturnType<typeof setTimeout>>(options: {
  start: () => void
  done: () => void
  delay?: number
  schedule?: (work: () => void, delay: number) => Timer
  cancel?: (timer: Timer) => void
}): ProgressIndicator {
  const {
    start,
    done,
    delay = 150,
    schedule = (work, wait) => setTimeout(work, wait) as Timer,
    cancel = (timer) => clearTimeout(timer as number),
  } = options
  let steps = 0
  let timer: Timer | undefined
  let shown = false
  return { begin, calm }

  function begin() {
    if (++steps === 1)
      timer = schedule(() => {
        timer = undefined
        shown = true
        start()
      }, delay)
    let running = true
    return () => {
      if (!running) return
      running = false
      if (--steps > 0) return
      if (timer !== undefined) cancel(timer)
      timer = undefined
      if (shown) done()
      shown = false
    }
  }

  async function calm() {
    do await new Promise<void>((resolve) => schedule(resolve, CALM_MS))
    while (steps)
  }
}

/** Shows the bar while a navigation runs, its guard included. Returns the function that removes the hooks. */
export function attachRouteProgress(
  router: Router,
  indicator: Pick<ProgressIndicator, 'begin'>,
  skip: (to: RouteLocationNormalized, from: RouteLocationNormalized) => boolean,
) {
  let finish = () => {}
  const begin = (to: RouteLocationNormalized, from: RouteLocationNormalized) => {
    finish()
    finish = skip(to, from) ? () => {} : indicator.begin()
  }
  const remove = watchNavigations(router, begin, () => finish())
  return () => {
    finish()
    for (const off of remove) off()
  }
}

/** The thin bar across the top of the window. */
export const progressIndicator = createProgressIndicator({
  start() {
    const bar = document.querySelector('.progress-bar') ?? document.createElement('div')
    bar.className = 'progress-bar'
    bar.ariaHidden = 'true'
    document.body.append(bar)
  },
  done() {
    const bar = document.querySelector('.progress-bar')
    bar?.classList.add('progress-bar-done')
    setTimeout(() => bar?.classList.contains('progress-bar-done') && bar.remove(), 300)
  },
})
