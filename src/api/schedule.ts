/** Who sees an event: its maker alone, the centre's people, or its members, too. */
export type ScheduleVisibility = 'private' | 'internal' | 'public'

/** One event of the centre's calendar. */
export interface ScheduleEvent {
  id: number
  created_by?: number
  title: string
  description?: string
  /** What some answers call the description. */
  content?: string
  /** "YYYY-MM-DD" for whole days, else "YYYY-MM-DDTHH:mm". */
  start: string
  /** Null: it lasts only at its start. */
  end?: string | null
  all_day?: boolean
  allDay?: boolean
  visibility?: ScheduleVisibility
  /** "#RRGGBB" */
  color?: string
  /** Shared by all events of one repetition. */
  group?: string | null
  location?: string
}
