import type { ScheduleBody, ScheduleEvent, ScheduleVisibility } from '@/api/schedule'
import { NO_COLOR } from '@/utils/namedColors'
import { dayOf, timestampOf, seoulMinute, weekdayOrder } from '@/utils/dates'
import { clockOf, existingDay } from './calendarDays'

const HOUR = 3_600_000
const STEP = 10 * 60_000
const LAST_MARK = '23:50'

/** Times are "YYYY-MM-DDTHH:mm", or "YYYY-MM-DD" for all-day events. An empty end means no duration. */
interface EventSpan {
  all_day: boolean
  start: string
  end: string
}
export interface ScheduleInput extends EventSpan {
  title: string
  description: string
  visibility: ScheduleVisibility
  color: string
  repeat: boolean
  /** Weekday letters. */
  repeat_days: string[]
  repeat_until: string
}
export type Repetition = Pick<ScheduleInput, 'repeat_days' | 'repeat_until'>

/** Returns the current time, rounded up to ten minutes. */
const nextMark = () => seoulMinute(new Date(Math.ceil(Math.floor(Date.now() / 60_000) / 10) * STEP))
const hourAfter = (minute: string) => seoulMinute(new Date(timestampOf(minute) + HOUR))

export function newEvent(date?: unknown): ScheduleInput {
  const mark = nextMark()
  const day = existingDay(date)
  // Shortly before midnight, rounding up would give 00:00: use 23:50 of the chosen day.
  const clock = clockOf(mark) === '00:00' ? LAST_MARK : clockOf(mark)
  const start = day ? `${day}T${clock}` : mark
  return {
    title: '',
    description: '',
    all_day: false,
    start,
    end: hourAfter(start),
    visibility: 'internal',
    color: NO_COLOR,
    repeat: false,
    repeat_days: [],
    repeat_until: '',
  }
}

export function inputOf(event: ScheduleEvent): ScheduleInput {
  const all_day = Boolean(event.all_day ?? event.allDay)
  const asTyped = (time?: string | null) => {
    const minute = seoulMinute(time) || time || ''
    return all_day ? dayOf(minute) : minute
  }
  return {
    ...newEvent(),
    title: event.title ?? '',
    description: event.description ?? event.content ?? '',
    all_day,
    start: asTyped(event.start) || asTyped(nextMark()),
    end: asTyped(event.end),
    visibility: event.visibility || 'internal',
    color: event.color || NO_COLOR,
  }
}

/** Moves the start and keeps the duration. */
export function withStart({ all_day, start: before, end }: EventSpan, start: string): EventSpan {
  if (!start) return { all_day, start, end }
  const length = before && end >= before ? timestampOf(end) - timestampOf(before) : all_day ? 0 : HOUR
  const moved = seoulMinute(new Date(timestampOf(start) + length))
  return { all_day, start, end: all_day ? dayOf(moved) : moved }
}

/** Switches between times and whole days. All-day events become events from midnight to midnight. */
export function withAllDay({ start, end }: EventSpan, all_day: boolean): EventSpan {
  const change = all_day ? dayOf : seoulMinute
  const begun = change(start || nextMark())
  return withStart({ all_day, start: begun, end: change(end) }, begun)
}

const sorted = (days: readonly string[]) => [...days].sort((a, b) => weekdayOrder(a) - weekdayOrder(b))

/** Returns "월, 수요일마다 10:00~11:00, 2026-03-31까지". */
export function repetitionText(
  { repeat_days, repeat_until }: Repetition,
  { all_day, start, end }: EventSpan,
) {
  const time = all_day ? '종일' : [start, end].filter(Boolean).map(clockOf).join('~')
  return `${sorted(repeat_days).join(', ')}요일마다 ${time}, ${repeat_until}까지`
}
export function repetitionSummary({ repeat, repeat_days, repeat_until }: ScheduleInput) {
  if (!repeat) return '반복 안 함'
  if (!repeat_days.length || !repeat_until) return '반복 사용'
  return `매주 ${sorted(repeat_days).join(', ')} / ${repeat_until}까지`
}

const UNTIL_BEFORE_START = '반복 종료일은 시작일보다 같거나 이후여야 합니다.'
/** Returns the errors of a repetition by field. */
export function repetitionErrors({ repeat_days, repeat_until }: Repetition, start: string) {
  const errors: Partial<Record<keyof Repetition, string>> = {}
  if (!repeat_days.length) errors.repeat_days = '반복 요일을 선택해 주세요.'
  if (!repeat_until) errors.repeat_until = '반복 종료일을 선택해 주세요.'
  else if (repeat_until < dayOf(start)) errors.repeat_until = UNTIL_BEFORE_START
  return errors
}

export type ScheduleErrors = Partial<Record<'title' | 'start' | 'end' | keyof Repetition, string>>
export function eventErrors(input: ScheduleInput): ScheduleErrors {
  const errors: ScheduleErrors = {}
  if (!input.title.trim()) errors.title = '제목을 입력해 주세요.'
  if (!input.start) errors.start = '시작일을 선택해 주세요.'
  if (input.start && input.end && input.end < input.start)
    errors.end = '종료일은 시작일보다 같거나 이후여야 합니다.'
  if (!input.repeat) return errors
  if (!input.repeat_days.length) errors.repeat_days = '반복 설정을 확인해 주세요.'
  if (!input.repeat_until) errors.repeat_until = '반복 설정을 확인해 주세요.'
  else if (input.repeat_until < dayOf(input.start)) errors.repeat_until = UNTIL_BEFORE_START
  return errors
}

export function bodyOf(input: ScheduleInput): ScheduleBody {
  const { title, description, start, end, all_day, visibility, color } = input
  const body = { title: title.trim(), description, start, end: end || null, all_day, visibility, color }
  if (!input.repeat) return body
  const byweekday = input.repeat_days.map(weekdayOrder)
  return { ...body, repeat: { freq: 'weekly', interval: 1, until: input.repeat_until, byweekday } }
}
