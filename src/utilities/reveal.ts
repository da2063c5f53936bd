const COUNTDOWN = 3000
const PAUSE = 300

export interface RevealState {
  busy: boolean
  /** Whole seconds left; 3 whenever no countdown runs. */
  countdown: number
  /** The short pause after a reveal in which no new one starts. */
  cooldown: boolean
}

interface RevealOptions<Result> {
  onReveal: (result: Result) => void
  onChange: (state: RevealState) => void
  now?: () => number
  setTimer?: (run: () => void, delay: number) => unknown
  clearTimer?: (timer: any) => void
}
export type RevealController<Result> = ReturnType<typeof createRevealController<Result>>

/** Shows a result at once or after a countdown that may be cut short; the result is fixed before it starts. */
export function createRevealController<Result>({
  onReveal,
  onChange,
  now = () => performance.now(),
  setTimer = setTimeout,
  clearTimer = clearTimeout,
}: RevealOptions<Result>) {
  let pending: { result: Result } | undefined
  let startedAt = 0
  let countdownTimer: unknown
  let cooldownTimer: unknown
  let isLocked = false

  return {
    get locked() {
      return isLocked
    },
    start,
    reveal,
    dispose,
  }

  /** False when refused: a countdown or the pause after a reveal is still on. */
  function start(result: Result, withCountdown: boolean) {
    if (isLocked) return false
    isLocked = true
    pending = { result }
    if (withCountdown) {
      startedAt = now()
      report(true)
      countdownTimer = setTimer(tick, 1000)
    } else show()
    return true
  }

  function tick() {
    const left = startedAt + COUNTDOWN - now()
    if (left <= 0) return show()
    report(true, Math.ceil(left / 1000))
    countdownTimer = setTimer(tick, Math.min(1000, left))
  }

  /** A double click that starts the countdown must not end it too. */
  function reveal() {
    if (now() - startedAt >= PAUSE) show()
  }

  function show() {
    if (!pending) return
    clearTimer(countdownTimer)
    const { result } = pending
    pending = undefined
    onReveal(result)
    report(false)
    cooldownTimer = setTimer(() => {
      isLocked = false
      report(false)
    }, PAUSE)
  }

  function report(busy: boolean, countdown = 3) {
    onChange({ busy, countdown, cooldown: isLocked && !busy })
  }

  function dispose() {
    isLocked = true
    pending = undefined
    clearTimer(countdownTimer)
    clearTimer(cooldownTimer)
  }
}
