/*
 * Keeps one state per mode and replaces the visible one through the writable `current`, using the
 * functions of `./timer`. The status read from it drives the interval and the screen lock through
 * watchers, so `start`, `pause` and `reset` only have to set a state. Elapsed time comes from
 * `Date.now()`, not from counted ticks. The alarm hangs on `tick`, which notices when a countdown
 * runs out.
 */
import { computed, onBeforeUnmount, reactive, ref, watch } from 'vue'
import { useEventListener } from '@vueuse/core'
import { ClientError } from '@/utils/clientError'
import {
  advanceTimer,
  createTimerState,
  parseTimerDuration,
  pauseTimer,
  startTimer,
  timerReading,
  type TimerMode,
  type TimerState,
} from './timer'
import { useAlarmSound } from './useAlarmSound'
import { useWakeLock } from './useWakeLock'

const TICK = 100
/**
 * Text, as `parseTimerDuration` takes it; `hasChanges` compares strictly, so a number 5 would
 * count as a change.
 */
const DEFAULTS = { hours: '0', minutes: '5', seconds: '0' }

/** A countdown and a stopwatch. Only the visible one can run. */
export function useTimer() {
  const mode = ref<TimerMode>('countdown')
  const settings = reactive({ ...DEFAULTS })
  const settingsError = ref('')
  const timers = reactive<Record<TimerMode, TimerState>>({
    countdown: createTimerState(),
    stopwatch: createTimerState('stopwatch'),
  })
  const sound = useAlarmSound()

  const current = computed({
    get: () => timers[mode.value],
    set: (state) => (timers[mode.value] = state),
  })
  const status = computed(() => current.value.status)
  const isRunning = computed(() => status.value === 'running')
  const setDuration = computed(() => {
    try {
      return parseTimerDuration(settings.hours, settings.minutes, settings.seconds)
    } catch {
      return undefined
    }
  })
  const isSetting = computed(() => mode.value === 'countdown' && status.value === 'idle')
  const shownTime = computed(() => (isSetting.value ? setDuration.value : timerReading(current.value)))
  const hasChanges = computed(
    () =>
      Object.entries(DEFAULTS).some(([part, text]) => settings[part as keyof typeof DEFAULTS] !== text) ||
      Object.values(timers).some((timer) => timer.status !== 'idle'),
  )

  let interval: ReturnType<typeof setInterval> | undefined
  const keepScreenOn = useWakeLock(() => isRunning.value)
  watch(
    isRunning,
    (runs) => {
      clearInterval(interval)
      if (runs) interval = setInterval(tick, TICK)
    },
    { flush: 'sync' },
  )
  // Sync, so that an edit just before `start` can't clear the message that `start` then sets.
  watch(settings, () => (settingsError.value = ''), { flush: 'sync' })
  useEventListener(window, 'pageshow', catchUp)
  useEventListener(document, 'visibilitychange', catchUp)
  onBeforeUnmount(() => clearInterval(interval))

  return {
    mode,
    settings,
    settingsError,
    current,
    status,
    isSetting,
    setDuration,
    shownTime,
    hasChanges,
    sound,
    tick,
    start,
    pause,
    show,
    reset,
  }

  function tick() {
    // Read before the update so that the alarm rings once: a 300,000 ms countdown ticked at
    // 300,040 finishes and rings, and the next tick finds it already finished.
    const wasRunning = isRunning.value
    current.value = advanceTimer(current.value, Date.now())
    if (wasRunning && status.value === 'finished') sound.ring()
  }

  /** Updates the time when the page becomes visible: browsers pause timers in hidden pages. */
  function catchUp() {
    tick()
    void keepScreenOn()
  }

  /** Returns false if the settings are invalid. */
  function start() {
    if (isRunning.value) return true
    // Only an idle countdown reads the fields; a paused one resumes and a finished one restarts
    // with its stored duration.
    if (isSetting.value) {
      try {
        const { hours, minutes, seconds } = settings
        current.value = createTimerState('countdown', parseTimerDuration(hours, minutes, seconds))
      } catch (cause) {
        if (!(cause instanceof ClientError)) throw cause
        settingsError.value = cause.message
        return false
      }
    }
    settingsError.value = ''
    // Has to come before `prepare`: `silence` outdates earlier calls, so afterwards it would
    // suppress this one's error message.
    sound.silence()
    if (mode.value === 'countdown' && sound.isOn.value) void sound.prepare()
    current.value = startTimer(current.value, Date.now())
    return true
  }

  function pause() {
    // Rings if the countdown ran out since the last tick; `pauseTimer` alone would finish it
    // silently.
    tick()
    current.value = pauseTimer(current.value, Date.now())
  }

  function show(wanted: TimerMode) {
    if (wanted === mode.value) return
    // Must precede the mode change, since `pause` acts on the visible timer.
    pause()
    sound.silence()
    mode.value = wanted
  }

  function reset() {
    sound.silence()
    current.value = createTimerState(mode.value, current.value.duration)
  }
}
