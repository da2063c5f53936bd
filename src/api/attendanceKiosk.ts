import { request } from './request'

/** Checking in or going home at the kiosk. */
export type KioskAction = 'att' | 'leave'

/** The lesson's data for its kiosk. */
interface KioskLesson {
  title?: string
  /** Minutes after the check-in during which the kiosk accepts no departure. */
  quick_leave_min_minutes?: number
}

/** Fields of a refused departure, besides the message. */
export interface KioskRefusal {
  /** Time from which the departure will be accepted, as text to display. */
  available_at_label?: string
  /** Set only if somebody leaves too early. */
  remaining_minutes?: number
}

export const readKioskLesson = (center: string, lesson: string, signal?: AbortSignal) =>
  request.get<KioskLesson>(center, '/lesson/attendance-options/', { params: { lesson_id: lesson }, signal })

/** Records a check-in or departure by card number, typed or scanned. The server finds the member. */
export const recordByNumber = (center: string, lesson: string, action: KioskAction, number: string) =>
  request.post<{ message?: string }>(
    center,
    `/lesson/${encodeURIComponent(lesson)}/attendance/${action === 'att' ? 'quick' : 'quick-leave'}/`,
    { number },
    // The kiosk itself shows that it is busy.
    { skipProgress: true },
  )
