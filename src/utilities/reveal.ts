import { onBeforeUnmount, ref } from 'vue'
import { useFormLeaveGuard } from '@/composables/useFormLeaveGuard'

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
}

/**
 * Creates a reveal controller for a screen. Leaving the screen asks for confirmation during a countdown or while `holdsInput`
 * returns true.
 */
export function useReveal<Result>(onReveal: (result: Result) => void, holdsInput: () => boolean) {
  const reveal = ref<RevealState>({ busy: false, countdown: 3, cooldown: false })
  const controller = createRevealController({ onReveal, onChange: (state) => (reveal.value = state) })
  onBeforeUnmount(controller.dispose)
  const busy = () => reveal.value.busy
  useFormLeaveGuard({ dirty: () => holdsInput() || busy(), busy, asksWhileBusy: true })
  return { reveal, controller }
}

/** Shows a result at once or after a countdown, which can be skipped. The result is fixed before the countdown starts. */
export function createRevealController<Result>({ onReveal, onChange }: RevealOptions<Result>) {
  let pending: { result: Result } | undefined
  let startedAt = 0
  let countdownTimer: ReturnType<typeof setTimeout> | undefined
  let cooldownTimer: ReturnType<typeof setTimeout> | undefined
  let isLocked = false

  return {
    get locked() {
      return isLocked
    },
    start,
    reveal,
    dispose,
  }

  /** Returns false during a countdown and the pause after a result. */
  function start(result: Result, withCountdown: boolean) {
    if (isLocked) return false
    isLocked = true
    pending = { result }
    if (withCountdown) {
      startedAt = performance.now()
      report(true)
      countdownTimer = setTimeout(tick, 1000)
    } else show()
    return true
  }

  function tick() {
    const left = startedAt + COUNTDOWN - performance.now()
    if (left <= 0) return show()
    report(true, Math.ceil(left / 1000))
    countdownTimer = setTimeout(tick, Math.min(1000, left))
  }

  /** Skips the countdown, but not within the first moment: a double click that starts it must not end it. */
  function reveal() {
    if (performance.now() - startedAt >= PAUSE) show()
  }

  function show() {
    if (!pending) return
    clearTimeout(countdownTimer)
    const { result } = pending
    pending = undefined
    onReveal(result)
    report(false)
    cooldownTimer = setTimeout(() => {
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
    clearTimeout(countdownTimer)
    clearTimeout(cooldownTimer)
  }
}
