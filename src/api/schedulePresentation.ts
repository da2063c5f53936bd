import { failureKind, isCancelled } from '@/core/errors'
import { answerFields, readRefusal, sentencesOf } from '@/core/refusal'
import { ClientError } from '@/utils/clientError'
import { seoulMinute } from '@/utils/dates'
import type { ScheduleEvent, ScheduleVisibility } from './schedule'

/** Options for the visibility of an event, in the order in which screens show them. */
export const scheduleVisibilityOptions = (
  memberTitle = '회원',
): { value: ScheduleVisibility; label: string; description: string }[] => [
  { value: 'private', label: '나만', description: '작성자만 볼 수 있습니다.' },
  {
    value: 'internal',
    label: '직원',
    description: '관리자와 일정 조회 권한이 있는 직원이 볼 수 있습니다.',
  },
  {
    value: 'public',
    label: '기관 전체',
    description: `관리자·일정 조회 권한이 있는 직원과 이 기관에 연결된 ${memberTitle} 계정이 볼 수 있습니다.`,
  },
]

/** Returns the message for a failed request: the server's first sentence, or `fallback`. */
export async function scheduleErrorMessage(error: unknown, fallback: string): Promise<string> {
  const { text } = await readRefusal(error, '')
  const { detail, ...about } = answerFields(error)
  return text ? ([detail, about].flatMap(sentencesOf)[0] ?? text) : fallback
}

/**
 * Returns a `catch` handler that throws an error with the text of `scheduleErrorMessage`, which `useLoad`
 * and `useWrite` show. A request without a clear response is thrown unchanged.
 */
export const inScheduleWords =
  (fallback: string) =>
  async (cause: unknown): Promise<never> => {
    if (isCancelled(cause) || failureKind(cause) === 'uncertain') throw cause
    throw new ClientError(await scheduleErrorMessage(cause, fallback))
  }

/** Uses the event's own flag. Without one, events from midnight to midnight count as all-day. */
function isAllDay({ all_day, allDay, start, end }: Partial<ScheduleEvent>) {
  if (typeof all_day === 'boolean') return all_day
  if (typeof allDay === 'boolean') return allDay
  return [start, end].every((time) => seoulMinute(time).endsWith('T00:00'))
}

const clock = (time: unknown) => seoulMinute(time).slice('YYYY-MM-DDT'.length)

/** Returns an event's texts for one line of a card. */
export function eventTexts(event: Partial<ScheduleEvent>) {
  const allDay = isAllDay(event)
  const [begin, end] = [clock(event.start) || '-', clock(event.end)]
  const period = allDay ? '종일' : begin !== '-' && end ? `${begin} ~ ${end}` : begin
  const location = typeof event.location === 'string' ? event.location.trim() : ''
  return {
    begin: allDay ? '종일' : begin,
    title: event.title || '-',
    period,
    location,
    // A period that is only a start time is left out: `begin` already shows it.
    meta: location || (period.includes('~') ? period : ''),
  }
}

/** Sorts a day's events by time. All-day events come first. */
export const inDayOrder = <Event extends Partial<ScheduleEvent>>(events: readonly Event[]) => {
  const place = (event: Event) => (isAllDay(event) ? '' : seoulMinute(event.start))
  return events.toSorted((a, b) => place(a).localeCompare(place(b)))
}

/** Returns the events that take place on a day, in Korean time. */
export const eventsOn = (day: string, events: readonly ScheduleEvent[]) =>
  events.filter(({ start, end, all_day, allDay }) => {
    const [from, to] = [seoulMinute(start), seoulMinute(end || start)]
    // All-day events include their last day. An event that ends at midnight doesn't belong to the day that begins then.
    const reaches = to > `${day}T00:00` || ((all_day || allDay) && to.startsWith(day))
    return !!from && from.slice(0, day.length) <= day && (from.startsWith(day) || reaches)
  })
