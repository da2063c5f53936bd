import type { ScheduleEvent } from '../../src/api/schedule'
import type { Subsystem } from '../core/server'
import { seesAsMember } from '../tables/centers'
import { events } from '../tables/schedule'

const DAY = 'YYYY-MM-DD'.length
/** The moment of a text as the client sends it: days and times without a zone are Korea's. */
const moment = (text: string, isEnd = false) => {
  if (text.length === DAY) return Date.parse(`${text}T${isEnd ? '23:59:59' : '00:00:00'}+09:00`)
  return Date.parse(/Z|[+-]\d\d:\d\d$/.test(text) ? text : `${text}+09:00`)
}
const touches = ({ start, end }: ScheduleEvent, from: string | null, to: string | null) =>
  (!from || moment(end || start, true) >= moment(from)) && (!to || moment(start) <= moment(to, true))

const routes: Subsystem = (on) => {
  on('GET /schedule/', (call) => {
    const isSeen = ({ visibility, created_by }: ScheduleEvent) =>
      visibility === 'public' ||
      created_by === call.user ||
      (visibility === 'internal' && !seesAsMember(call))
    const [from, to] = [call.query.get('start_after'), call.query.get('end_before')]
    return call.rows(events).rows.filter((event) => isSeen(event) && touches(event, from, to))
  })
}
export default routes
