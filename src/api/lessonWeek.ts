import { WEEKDAYS } from '@/utils/dates'
import type { Lesson } from './lessons'

/** The weekday letters of a lesson, Monday first. */
export function daysOfLesson({ lesson_days: days }: Pick<Lesson, 'lesson_days'>): string[] {
  const letters = typeof days === 'string' ? days.split(',').map((day) => day.trim()) : (days ?? [])
  return WEEKDAYS.filter((day) => letters.includes(day))
}

/** Returns a lesson's start times, "HH:mm". */
export function timesOfLesson({
  lesson_times: times,
  time_slots: slots,
}: Pick<Lesson, 'lesson_times' | 'time_slots'>) {
  const timeOf = (slot: string | { time: string }) =>
    typeof slot === 'string' ? slot : slot.time?.slice(0, 5)
  return ((Array.isArray(times) ? times : slots?.map(timeOf)) ?? []).filter(Boolean)
}

interface Week {
  attendance_days?: string[] | null
  time_slot_map?: Record<string, string> | null
}
/**
 * Returns a member's days and times without those that the lesson no longer has. They stay stored, because the lesson may have
 * moved for the holidays only.
 */
export function withoutRemovedTimes(
  { attendance_days, time_slot_map: hours }: Week,
  lesson: Pick<Lesson, 'lesson_days' | 'lesson_times' | 'time_slots'>,
) {
  const [days, times] = [daysOfLesson(lesson), timesOfLesson(lesson)]
  const own = (attendance_days ?? []).filter((day) => !days.length || days.includes(day))
  const hourOn = (day: string) => {
    const hour = hours?.[day] ?? ''
    return !times.length || times.includes(hour) ? hour : ''
  }
  return { attendance_days: own, time_slot_map: Object.fromEntries(own.map((day) => [day, hourOn(day)])) }
}

/** Whether a lesson that is held on single dates isn't held on this day. */
export const isOffDate = ({ schedule_mode, dates }: Pick<Lesson, 'schedule_mode' | 'dates'>, day: string) =>
  schedule_mode === 'dates' && !!dates?.length && !dates.includes(day)
