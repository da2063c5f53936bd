import { listOf } from '@/utils/listOf'
import { request } from './request'

/** Visibility of an event: only its creator, the centre's employees, or also its members. */
export type ScheduleVisibility = 'private' | 'internal' | 'public'

/** One event of the centre's calendar. */
export interface ScheduleEvent {
  id: number
  created_by?: number
  title: string
  description?: string
  /** Name of the description in some responses. */
  content?: string
  /** "YYYY-MM-DD" for whole days, else "YYYY-MM-DDTHH:mm". */
  start: string
  /** `null`: the event has no duration. */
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

/** Rule by which the server creates a group of events from a new one. */
export interface ScheduleRepeatRule {
  freq: 'weekly'
  interval: 1
  /** The last day on which an event of the rule may fall. */
  until: string
  /** Monday 0 to Sunday 6. */
  byweekday: number[]
}
export interface ScheduleBody {
  title: string
  description: string
  start: string
  end: string | null
  all_day: boolean
  visibility: ScheduleVisibility
  color: string
  /** Only for new events. */
  repeat?: ScheduleRepeatRule
}
/** A new event, or the events that a rule made. */
export type CreatedSchedule = ScheduleEvent | { created: number; items: ScheduleEvent[] }

/** A number, or its text from an address. */
type EventKey = ScheduleEvent['id'] | string
const path = (id: EventKey) => `/schedule/${encodeURIComponent(id)}/`

/** Returns the events that take place between the first and the last day, or all events, as far as the user may see them. */
export const listEvents = async (center: string, first?: string, last?: string, signal?: AbortSignal) =>
  listOf<ScheduleEvent>(
    await request.get(center, '/schedule/', { params: { start_after: first, end_before: last }, signal }),
  )
/** Returns the events in a period that members may see. */
export const listPublicEvents = async (center: string, from: string, to: string, signal?: AbortSignal) =>
  listOf<ScheduleEvent>(await request.get(center, '/schedule/public/', { params: { from, to }, signal }))
/** All events that a centre shows to its members. */
export const listCenterEvents = (center: string, signal?: AbortSignal) =>
  request.get<ScheduleEvent[]>(center, '/schedule/public/', { params: { center }, signal })
export const readEvent = (center: string, id: EventKey, signal?: AbortSignal) =>
  request.get<ScheduleEvent>(center, path(id), { signal })
export const createEvent = (center: string, body: ScheduleBody) =>
  request.post<CreatedSchedule>(center, '/schedule/', body)
/** Changes this event alone, also when it belongs to a group. */
export const changeEvent = (center: string, id: EventKey, body: Partial<ScheduleBody>) =>
  request.patch<ScheduleEvent>(center, path(id), body)
export const deleteEvents = (center: string, ids: ScheduleEvent['id'][]) =>
  request.post(center, '/schedule/bulk-delete/', { ids })
export const deleteEventGroup = (center: string, group: string) =>
  request.delete(center, `/schedule/group/${encodeURIComponent(group)}/`)
