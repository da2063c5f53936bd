import { request } from './request'

/** Someone at the kiosk checks in or goes home. */
export type KioskAction = 'att' | 'leave'

/** What the kiosk of a lesson shows about it. */
interface KioskLesson {
  title?: string
  /** How long after the check-in no departure is accepted. */
  quick_leave_min_minutes?: number
}

/** What a refused departure tells besides its sentence. */
export interface KioskRefusal {
  /** When the departure will be accepted, ready to be read. */
  available_at_label?: string
  /** Only when somebody leaves too early. */
  remaining_minutes?: number
}

export const readKioskLesson = (center: string, lesson: string, signal?: AbortSignal) =>
  request.get<KioskLesson>(center, '/lesson/attendance-options/', { params: { lesson_id: lesson }, signal })

/** The number as it was typed or scanned; the server finds whose it is. */
export const recordByNumber = (center: string, lesson: string, action: KioskAction, number: string) =>
  request.post<{ message?: string }>(
    center,
    `/lesson/${encodeURIComponent(lesson)}/attendance/${action === 'att' ? 'quick' : 'quick-leave'}/`,
    { number },
    // The kiosk itself shows that it is busy.
    { skipProgress: true },
  )
