import type { ScheduleBody, ScheduleEvent, ScheduleRepeatRule } from '../../src/api/schedule'
import { daysBetween, daysLater, timestampOf, weekdayOf, weekdayOrder } from '../../src/utils/dates'
import type { Call, Subsystem } from '../core/server'
import { seesAsMember } from '../tables/centers'
import { events } from '../tables/schedule'

const DAY = 'YYYY-MM-DD'.length
/** Returns the time for a text from the client. Dates and times without a zone are Korean. */
const moment = (text: string, isEnd = false) =>
  timestampOf(isEnd && text.length === DAY ? `${text}T23:59:59` : text)
const touches = ({ start, end }: ScheduleEvent, from: string | null, to: string | null) =>
  (!from || moment(end || start, true) >= moment(from)) && (!to || moment(start) <= moment(to, true))

/** Tells whether the account sees an event in its calendar. */
const isSeenBy =
  (call: Call) =>
  ({ visibility, created_by }: ScheduleEvent) =>
    visibility === 'public' || created_by === call.user || (visibility === 'internal' && !seesAsMember(call))

const later = (time: string, days: number) => daysLater(time.slice(0, DAY), days) + time.slice(DAY)
/** Returns the days on which an event is repeated, as numbers of days after the first one. */
const repetitions = (start: string, { until, byweekday }: ScheduleRepeatRule) =>
  Array.from({ length: daysBetween(start, until)! + 1 }, (_, days) => days).filter((days) =>
    byweekday.includes(weekdayOrder(weekdayOf(later(start, days).slice(0, DAY)))),
  )

const routes: Subsystem = (on) => {
  on('GET /schedule/', (call) => {
    const [from, to] = [call.query.get('start_after'), call.query.get('end_before')]
    return call.rows(events).rows.filter((event) => isSeenBy(call)(event) && touches(event, from, to))
  })
  on('GET /schedule/public/', (call) => {
    const [from, to] = [call.query.get('from'), call.query.get('to')]
    return call.rows(events).rows.filter((event) => event.visibility === 'public' && touches(event, from, to))
  })
  on('POST /schedule/', (call) => {
    const { repeat, ...event } = call.body as ScheduleBody
    const values = { ...event, created_by: call.user, group: null }
    if (!repeat) return call.rows(events).add(values)
    const group = call.world.uuid()
    const items = repetitions(event.start, repeat).map((days) =>
      call.rows(events).add({
        ...values,
        group,
        start: later(event.start, days),
        end: event.end && later(event.end, days),
      }),
    )
    return { created: items.length, items }
  })
  on('GET /schedule/{id}/', (call) => call.rows(events).get(call.id))
  on('PATCH /schedule/{id}/', (call) => call.rows(events).change(call.id, call.body))
  on('POST /schedule/bulk-delete/', (call) => {
    const { rows } = call.rows(events)
    rows.splice(0, Infinity, ...rows.filter(({ id }) => !call.body.ids.includes(id)))
  })
  on('DELETE /schedule/group/{group}/', (call) => {
    const { rows } = call.rows(events)
    rows.splice(0, Infinity, ...rows.filter(({ group }) => group !== call.param('group')))
  })
}
export default routes
