import { ClientError } from '@/utils/clientError'

export type TimerMode = 'countdown' | 'stopwatch'

/** A timer's state, in milliseconds. It is calculated from the clock, so late or skipped ticks lose no time. */
export interface TimerState {
  mode: TimerMode
  duration: number
  status: 'idle' | 'running' | 'paused' | 'finished'
  /** Elapsed time at the last `advanceTimer`. */
  elapsed: number
  /** Elapsed time before the current run. */
  baseElapsed: number
  startedAt: number | null
}

const DEFAULT_DURATION = 300_000
const LONGEST = 86_399_000

export function createTimerState(mode: TimerMode = 'countdown', duration = DEFAULT_DURATION): TimerState {
  if (mode !== 'countdown' && mode !== 'stopwatch') throw new ClientError('지원하지 않는 측정 방식입니다.')
  if (mode === 'countdown' && !(Number.isInteger(duration) && duration >= 1000 && duration <= LONGEST))
    throw new ClientError('설정 시간을 확인해 주세요.')
  return { mode, duration, status: 'idle', elapsed: 0, baseElapsed: 0, startedAt: null }
}

export function parseTimerDuration(hours: string, minutes: string, seconds: string) {
  const texts = [hours, minutes, seconds].map((text) => String(text).trim())
  if (!texts.every((text) => /^\d+$/.test(text)))
    throw new ClientError('시간·분·초를 0 이상의 정수로 입력해 주세요.')
  const [h, m, s] = texts.map(Number) as [number, number, number]
  if (h > 23 || m > 59 || s > 59) throw new ClientError('시간은 0~23, 분과 초는 0~59로 입력해 주세요.')
  const duration = (h * 3600 + m * 60 + s) * 1000
  if (duration < 1000) throw new ClientError('1초 이상으로 설정해 주세요.')
  return duration
}

/** Updates the elapsed time. It never decreases, even if the system clock is set back. */
export function advanceTimer(state: TimerState, now: number): TimerState {
  if (state.status !== 'running') return state
  const elapsed = Math.max(state.elapsed, state.baseElapsed + Math.max(0, now - state.startedAt!))
  if (state.mode === 'countdown' && elapsed >= state.duration)
    return { ...state, status: 'finished', elapsed: state.duration, startedAt: null }
  return { ...state, elapsed }
}

export function startTimer(state: TimerState, now: number): TimerState {
  if (state.status === 'running') return state
  const ready = state.status === 'finished' ? createTimerState(state.mode, state.duration) : state
  return { ...ready, status: 'running', baseElapsed: ready.elapsed, startedAt: now }
}

export function pauseTimer(state: TimerState, now: number): TimerState {
  const advanced = advanceTimer(state, now)
  return advanced.status === 'running' ? { ...advanced, status: 'paused', startedAt: null } : advanced
}

export const timerReading = ({ mode, duration, elapsed }: TimerState) =>
  mode === 'countdown' ? Math.max(0, duration - elapsed) : elapsed

/** Countdowns round up, so that the last second shows 00:01 until the end; stopwatches round down. */
export function formatTimerClock(milliseconds: number, roundUp = true) {
  const total = Math.max(0, roundUp ? Math.ceil(milliseconds / 1000) : Math.floor(milliseconds / 1000))
  const hours = Math.floor(total / 3600)
  const parts = [Math.floor(total / 60) % 60, total % 60]
  if (hours) parts.unshift(hours)
  return parts.map((part) => String(part).padStart(2, '0')).join(':')
}
