import { canBeMadeUp, isAbsent } from '../../src/api/attendanceStates'
import type {
  Makeup,
  MakeupAbsence,
  MakeupOptions,
  MakeupStatus,
  MakeupWrite,
} from '../../src/api/lessonMakeups'
import { fail } from '../core/errors'
import type { Call, Subsystem } from '../core/server'
import { accounts } from '../tables/accounts'
import { attendance } from '../tables/attendance'
import { currentStaff } from '../tables/employees'
import { lessons } from '../tables/lessons'
import { makeups, shownMakeup, type MakeupRow } from '../tables/makeups'
import { members } from '../tables/members'

const PAGE = 30
const HISTORY_PAGE = 10
const UNFINISHED = ['pending', 'scheduled', 'missed']

const pageOf = <Row>(rows: Row[], page: number, size: number) => rows.slice((page - 1) * size, page * size)
const pageNumber = (call: Call) => Number(call.query.get('page') ?? 1)

function isAskedFor({ status, due_date }: Makeup, filter: string | null, today: string) {
  if (!filter || filter === 'all') return true
  const isUnfinished = UNFINISHED.includes(status)
  if (filter === 'active') return isUnfinished
  return filter === 'overdue' ? isUnfinished && !!due_date && due_date < today : status === filter
}

/** Absences of the lesson that have no make-up class yet. */
function openAbsences(call: Call): MakeupAbsence[] {
  const taken = new Set(call.rows(makeups).rows.map(({ source_id }) => source_id))
  const names = new Map(call.rows(members).rows.map(({ id, name }) => [id, name]))
  const [member, date] = ['member_id', 'date'].map((name) => call.query.get(name))
  return call
    .rows(attendance)
    .rows.filter((row) => canBeMadeUp(row.status) && String(row.lesson_id) === call.id && !taken.has(row.id))
    .filter((row) => (!member || String(row.member_id) === member) && (!date || row.date === date))
    .map((row) => ({ id: row.id, date: row.date, member_name: names.get(row.member_id) ?? '' }))
    .filter(({ member_name }) => member_name.includes(call.query.get('q')?.trim() ?? ''))
    .toSorted((a, b) => b.date.localeCompare(a.date))
}

function stateAfter(body: MakeupWrite): Partial<MakeupRow> & { status: MakeupStatus } {
  const { action, attendance_status = '' } = body
  if (action === 'cancel') return { status: 'cancelled' }
  if (action === 'attendance')
    return { status: isAbsent(attendance_status) ? 'missed' : 'completed', attendance_status }
  const { target_lesson_id, date, start_time, end_time, instructor_id, due_date, note } = body
  const schedule = { target_lesson_id, date, start_time, end_time, instructor_id, due_date, note }
  return { ...schedule, attendance_status: '', status: date ? 'scheduled' : 'pending' } as MakeupRow
}

function write(call: Call, row: MakeupRow) {
  const body = call.body as MakeupWrite
  Object.assign(row, stateAfter(body), { revision: row.revision + 1 })
  const after = shownMakeup(call)(row)
  row.history.unshift({
    id: row.history.length + 1,
    action: body.action,
    actor: call.world.rows(accounts).get(call.user).user_name,
    created_at: call.world.now.toISOString(),
    detail: { after, reason: body.reason ?? '' },
  })
  return after
}

const routes: Subsystem = (on) => {
  on('GET /lesson/{id}/makeups/', (call) => {
    const [q, status] = [call.query.get('q')?.trim() ?? '', call.query.get('status')]
    const found = call
      .rows(makeups)
      .rows.map(shownMakeup(call))
      .filter((row) => [row.source_lesson_id, row.target_lesson_id].some((id) => String(id) === call.id))
      .filter((row) => row.member_name.includes(q) && isAskedFor(row, status, call.world.today))
      .toSorted((a, b) => b.source_date.localeCompare(a.source_date))
    const page = pageNumber(call)
    if (page > 1 && found.length <= (page - 1) * PAGE) fail(404, {})
    return { results: pageOf(found, page, PAGE), count: found.length }
  })
  on('GET /lesson/{id}/makeups/options/', (call): MakeupOptions => {
    const people = currentStaff(call)
    return {
      enabled: call.rows(lessons).get(call.id).operations.makeup.enabled,
      lessons: call
        .rows(lessons)
        .rows.filter((row) => row.operations.makeup.enabled)
        .map(({ id, title, instructor_ids }) => ({
          id,
          title,
          instructors: people
            .filter((person) => instructor_ids.includes(person.id))
            .map((person) => ({ id: person.id, name: person.name })),
        })),
    }
  })
  on('GET /lesson/{id}/makeups/absences/', (call) => {
    const found = openAbsences(call)
    return { results: pageOf(found, pageNumber(call), PAGE), count: found.length }
  })
  on('POST /lesson/{id}/makeups/', (call) => {
    const { source_id } = call.body as MakeupWrite
    const rows = call.rows(makeups)
    if (rows.rows.some((row) => row.source_id === source_id)) fail(409, '이미 보강을 등록한 결석입니다.')
    call.rows(lessons).get(call.id).operations.makeup.has_history = true
    return write(call, rows.add({ source_id, history: [] } as never))
  })
  on('GET /lesson/{id}/makeups/{makeup}/', (call): Makeup => {
    const row = call.rows(makeups).get(call.param('makeup'))
    const page = pageNumber(call)
    const results = pageOf(row.history, page, HISTORY_PAGE)
    const hasMore = row.history.length > page * HISTORY_PAGE
    return { ...shownMakeup(call)(row), history: { results, previous: page > 1, next: hasMore } }
  })
  on('PATCH /lesson/{id}/makeups/{makeup}/', (call) => {
    const { revision } = call.body
    const row = call
      .rows(makeups)
      .seen(call.param('makeup'), revision, '다른 곳에서 보강 정보가 변경되었습니다.')
    return write(call, row)
  })
}
export default routes
