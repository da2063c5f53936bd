import type { BookingConflict } from './records'

/** The bookings that a refusal names. */
export const conflictsIn = (refusal: Record<string, unknown>): BookingConflict[] =>
  Array.isArray(refusal.conflicts) ? refusal.conflicts : []
