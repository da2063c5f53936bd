import type { RideDirection, TransportKey, TransportSession, TransportSessionBody } from '@/api/transport'
import { DIRECTION_LABELS } from '@/utils/rideDirections'
import { runName, runWindow, shownTime } from './transportDay'

/**
 * Returns the vehicle's runs in one direction, sorted by time. `pair` tells whether there is a run in the other direction at the
 * same time.
 */
export function sessionRows(sessions: readonly TransportSession[], kind: RideDirection) {
  const timeOf = ({ start_time }: TransportSession) => (start_time ?? '').trim()
  const other = kind === 'boarding' ? 'off' : 'boarding'
  const rows = new Map<string, TransportSession>()
  for (const run of sessions) if (run.kind === kind && !rows.has(timeOf(run))) rows.set(timeOf(run), run)
  return [...rows]
    .sort(([a], [b]) => (a < b ? -1 : 1))
    .map(([time, session]) => ({
      session,
      time: shownTime(time),
      before: `${session.window_before_min ?? 0}분`,
      after: `${session.window_after_min ?? 0}분`,
      window: runWindow(session).join(' ~ '),
      pair: sessions.some((run) => run.kind === other && timeOf(run) === time)
        ? `${DIRECTION_LABELS[other]} 있음`
        : '-',
    }))
}

export interface SessionInput {
  /** "HH:mm", or empty. */
  start_time: string
  /** As typed; an emptied field counts as 0. */
  window_before_min: string
  window_after_min: string
}
export const sessionInput = (session?: TransportSession): SessionInput => ({
  start_time: session?.start_time?.slice(0, 5) ?? '',
  window_before_min: String(session?.window_before_min ?? 0),
  window_after_min: String(session?.window_after_min ?? 0),
})
const isWholeNumber = (text: string) => Number.isInteger(Number(text)) && Number(text) >= 0
export const isSessionValid = ({ start_time, window_before_min, window_after_min }: SessionInput) =>
  !!start_time.trim() && isWholeNumber(window_before_min) && isWholeNumber(window_after_min)

export function sessionBody(
  input: SessionInput,
  kind: RideDirection,
  vehicle: TransportKey,
): TransportSessionBody {
  const time = input.start_time.trim()
  const start_time = time.length === 'HH:mm'.length ? `${time}:00` : time
  return {
    vehicle,
    name: runName(kind, start_time),
    kind,
    start_time,
    window_before_min: Number(input.window_before_min),
    window_after_min: Number(input.window_after_min),
  }
}
