import type {
  BookingChange,
  BookingConflict,
  BookingEntry,
  BookingState,
} from '../../src/extensions/space-booking/records'
import { clockOf, formatMinutes, rangesOverlap, weekdayIndex } from '../../src/extensions/space-booking/times'
import { daysLater, seoulTime } from '../../src/utils/dates'
import { fail } from '../core/errors'
import type { Call, Subsystem } from '../core/server'
import { Table } from '../core/store'
import { accounts } from '../tables/accounts'
import { canAccess, isAdmin } from '../tables/centers'
import { employees } from '../tables/employees'
import { listCandidates } from '../tables/extensions'
import { bookings, facilities, type StoredBooking, type StoredFacility } from '../tables/spaceBooking'

const MOST_OCCURRENCES = 100
const nowOf = (call: Call) => seoulTime(call.world.now)

function stateOf(call: Call, { cancelled, date, start, end }: StoredBooking): BookingState {
  const { today, minute } = clockOf(nowOf(call))
  if (cancelled) return 'cancelled'
  if (date < today || (date === today && end <= minute)) return 'ended'
  return date === today && start <= minute ? 'ongoing' : 'upcoming'
}

function shown(call: Call, { changes: _changes, ...entry }: StoredBooking): BookingEntry {
  const facility_name = call.rows(facilities).get(entry.facility_id).name
  return { ...entry, facility_name, state: stateOf(call, { ...entry, changes: [] }) }
}

function inFull(call: Call, entry: StoredBooking) {
  const occurrences = call
    .rows(bookings)
    .rows.filter(({ id, series }) => id === entry.id || (entry.series && series === entry.series))
    .sort((one, other) => one.date.localeCompare(other.date))
    .map((one) => shown(call, one))
  return { ...shown(call, entry), occurrences, changes: entry.changes }
}

const changeBy = (call: Call, action: string, change: Partial<BookingChange>): BookingChange => ({
  action,
  actor_name: call.world.rows(accounts).get(call.user).user_name,
  created_at: call.world.now.toISOString(),
  ...change,
})
const snapshot = (call: Call, entry: StoredBooking) => {
  const { facility_name, date, start, end, all_day, name, note, occupied_end } = shown(call, entry)
  return { facility_name, date, start, end, all_day, name, note, occupied_end }
}

type Wanted = Pick<StoredBooking, 'date' | 'start' | 'end' | 'kind' | 'all_day' | 'occupied_end'>
/** Returns the reason why a booking isn't possible at this time, if there is one. */
function obstacle(call: Call, room: StoredFacility, wanted: Wanted, besides: number[]): string | undefined {
  const { date, start, end, occupied_end, kind } = wanted
  if (kind === 'booking') {
    const open = room.hours[weekdayIndex(date)]
    if (!open) return '운영하지 않는 날입니다.'
    if (start < open[0] || occupied_end > open[1]) return '운영시간을 벗어납니다.'
    const { today, minute } = clockOf(nowOf(call))
    if (date < today || (date === today && end <= minute)) return '이미 지난 시간입니다.'
  }
  const other = call
    .rows(bookings)
    .rows.find(
      (entry) =>
        !entry.cancelled &&
        entry.facility_id === room.id &&
        entry.date === date &&
        !besides.includes(entry.id) &&
        rangesOverlap(start, occupied_end, entry.start, entry.occupied_end),
    )
  if (!other) return
  const time = other.all_day ? '하루 전체' : [other.start, other.end].map(formatMinutes).join('–')
  return `${time} ${other.name} 일정과 겹칩니다.`
}

function refuseConflicts(conflicts: BookingConflict[], detail: string) {
  if (conflicts.length) fail(409, { detail, conflicts })
}

/** Returns a booking's values without its dates. */
function valuesOf(call: Call) {
  const { facility_id, start, end, kind, all_day, person_kind, person_id, name, note } = call.body
  const room = call.rows(facilities).get(facility_id)
  if (!room.active) fail(409, '사용을 중지한 공간입니다.')
  const occupied_end = kind === 'booking' ? end + room.buffer : end
  const values = { facility_id: room.id, start, end, occupied_end, kind, all_day, person_kind, person_id }
  return { room, values: { ...values, name: name.trim(), note } }
}

function datesOf({ body }: Call): string[] {
  const { date, repeat_days: days = [], repeat_until: until, exclude_dates: excluded = [] } = body
  if (!until) return [date]
  if (until > daysLater(date, 366)) fail(400, '반복 일정은 최대 1년까지 등록할 수 있습니다.')
  const dates = []
  for (let day = date; day <= until; day = daysLater(day, 1))
    if (days.includes(weekdayIndex(day)) && !excluded.includes(day)) dates.push(day)
  if (!dates.length) fail(400, '선택한 기간에 등록할 날짜가 없습니다.')
  if (dates.length > MOST_OCCURRENCES) fail(400, '한 번에 100회까지 등록할 수 있습니다.')
  return dates
}

function create(call: Call) {
  const { room, values } = valuesOf(call)
  const dates = datesOf(call)
  const rows = call.rows(bookings)
  refuseConflicts(
    dates.flatMap((date) => {
      const reason = obstacle(call, room, { ...values, date }, [])
      return reason ? { date, reason } : []
    }),
    '이미 사용 중이거나 예약할 수 없는 시간입니다.',
  )
  const series = dates.length > 1 ? Math.max(0, ...rows.rows.map((entry) => entry.series ?? 0)) + 1 : null
  const results = dates.map((date) => {
    const entry = rows.add({ ...values, date, series, series_revision: 1, cancelled: false, changes: [] })
    entry.changes.push(changeBy(call, 'create', { after: snapshot(call, entry) }))
    return shown(call, entry)
  })
  return { count: results.length, results }
}

/** Returns the bookings that a change applies to: one, or also the later ones of its series. */
function meant(call: Call, entry: StoredBooking) {
  const { revision, series_revision, scope } = call.body
  const isFollowing = scope === 'following' && !!entry.series
  if (revision !== entry.revision || (isFollowing && series_revision !== entry.series_revision))
    fail(409, '다른 곳에서 일정이 변경되었습니다.')
  if (['cancelled', 'ended'].includes(stateOf(call, entry))) fail(409, '이미 끝났거나 취소된 일정입니다.')
  if (!isFollowing) return [entry]
  return call
    .rows(bookings)
    .rows.filter(
      (one) => one.series === entry.series && one.date >= entry.date && stateOf(call, one) !== 'cancelled',
    )
}

/**
 * Fields that change together. If a later booking of a series was moved, it keeps its own values in groups that this change
 * doesn't touch.
 */
const GROUPS = [
  ['facility_id'],
  ['start', 'end', 'kind', 'all_day'],
  ['person_kind', 'person_id', 'name'],
  ['note'],
] as const satisfies (keyof StoredBooking)[][]
function changesOf(entry: StoredBooking, values: Partial<StoredBooking>): Partial<StoredBooking> {
  const changed = GROUPS.filter((group) => group.some((field) => values[field] !== entry[field])).flat()
  return Object.fromEntries(changed.map((field) => [field, values[field]]))
}

function change(call: Call) {
  const rows = call.rows(bookings)
  const entry = rows.get(call.id)
  const entries = meant(call, entry)
  const isCancel = call.body.action === 'cancel'
  const changes = isCancel ? undefined : changesOf(entry, valuesOf(call).values)
  const valuesFor = (one: StoredBooking): Partial<StoredBooking> => {
    if (!changes) return { cancelled: true }
    const { facility_id, kind, end } = { ...one, ...changes }
    const { buffer } = call.rows(facilities).get(facility_id)
    return {
      ...changes,
      date: entries.length > 1 ? one.date : call.body.date,
      occupied_end: kind === 'booking' ? end + buffer : end,
    }
  }
  if (!isCancel) {
    const ids = entries.map(({ id }) => id)
    refuseConflicts(
      entries.flatMap((one) => {
        const next = { ...one, ...valuesFor(one) }
        const reason = obstacle(call, call.rows(facilities).get(next.facility_id), next, ids)
        return reason ? { date: next.date, reason } : []
      }),
      '이미 사용 중이거나 예약할 수 없는 시간입니다.',
    )
  }
  const results = entries.map((one) => {
    const before = snapshot(call, one)
    const changed = rows.change(one.id, valuesFor(one))
    const after = isCancel ? undefined : snapshot(call, changed)
    changed.changes.push(changeBy(call, isCancel ? 'cancel' : 'edit', { before, after }))
    return changed
  })
  for (const one of rows.rows) if (entry.series && one.series === entry.series) one.series_revision++
  return { count: results.length, results: results.map((one) => shown(call, one)) }
}

function facilityValues({ body }: Call) {
  const { name, step, duration, buffer, description, active, hours, revision } = body
  return { name: name.trim(), step, duration, buffer, description, active, hours, revision }
}

/** Changes a room's rules. Existing bookings must fit them, and get the new cleaning time. */
function changeFacility(call: Call) {
  const rows = call.rows(facilities)
  const values = facilityValues(call)
  const before = rows.seen(call.id, values.revision, '다른 곳에서 공간 설정이 변경되었습니다.')
  const coming = call
    .rows(bookings)
    .rows.filter(
      (entry) => entry.facility_id === before.id && ['upcoming', 'ongoing'].includes(stateOf(call, entry)),
    )
  const room = { ...before, ...values }
  const cleaned = (entry: StoredBooking) =>
    entry.kind === 'booking' ? entry.end + room.buffer : entry.occupied_end
  const areRulesNew =
    JSON.stringify([before.hours, before.buffer]) !== JSON.stringify([room.hours, room.buffer])
  refuseConflicts(
    coming.flatMap((entry) => {
      const reason = !room.active
        ? `${entry.name} 일정이 남아 있습니다.`
        : areRulesNew && obstacle(call, room, { ...entry, occupied_end: cleaned(entry) }, [entry.id])
      return reason ? { date: entry.date, reason } : []
    }),
    '기존 일정과 맞지 않아 저장하지 못했습니다.',
  )
  for (const entry of coming) {
    if (cleaned(entry) === entry.occupied_end) continue
    const old = snapshot(call, entry)
    entry.occupied_end = cleaned(entry)
    entry.revision++
    entry.changes.push(changeBy(call, 'rules', { before: old, after: snapshot(call, entry) }))
  }
  const saved = rows.change(before.id, values)
  saved.changes.push(changeBy(call, 'facility_edit', { after: { name: saved.name } }))
  return saved
}

const withoutChanges = ({ changes: _changes, ...room }: StoredFacility) => room

const routes: Subsystem = (on) => {
  const can = (call: Call, action: string) => canAccess(call, 'space-booking', action)
  on('GET /space-booking/settings/', (call) => ({
    permissions: { view: can(call, 'view'), transact: can(call, 'transact') },
    is_admin: isAdmin(call),
    today: call.world.today,
    now: nowOf(call),
  }))
  on('GET /space-booking/calendar/', (call) => {
    const [date, facility] = ['date', 'facility'].map((name) => call.query.get(name))
    return {
      rooms: call.rows(facilities).rows.map(withoutChanges),
      results: call
        .rows(bookings)
        .rows.filter(
          (entry) =>
            entry.date === date && !entry.cancelled && (!facility || String(entry.facility_id) === facility),
        )
        .sort((one, other) => one.start - other.start)
        .map((entry) => shown(call, entry)),
      now: nowOf(call),
    }
  })
  on('GET /space-booking/bookings/', (call) => {
    const of = (name: string) => call.query.get(name) ?? ''
    const found = call
      .rows(bookings)
      .rows.filter(
        ({ date, facility_id, cancelled }) =>
          (!of('start') || date >= of('start')) &&
          (!of('end') || date <= of('end')) &&
          (!of('facility') || String(facility_id) === of('facility')) &&
          (of('state') === 'all' || cancelled === (of('state') === 'cancelled')),
      )
      .sort((one, other) => one.date.localeCompare(other.date) || one.start - other.start)
    return new Table(found).page(call.query, {
      search: ['name', 'facility_name'],
      view: (entry) => shown(call, entry),
    })
  })
  on('POST /space-booking/bookings/', create)
  on('GET /space-booking/bookings/{id}/', (call) => inFull(call, call.rows(bookings).get(call.id)))
  on('PATCH /space-booking/bookings/{id}/', change)
  on('POST /space-booking/facilities/', (call) => {
    const room = call.rows(facilities).add({ ...facilityValues(call), changes: [] })
    room.changes.push(changeBy(call, 'facility_create', { after: { name: room.name } }))
    return room
  })
  on('GET /space-booking/facilities/{id}/', (call) => call.rows(facilities).get(call.id))
  on('PATCH /space-booking/facilities/{id}/', changeFacility)
  on('GET /space-booking/people/', (call) =>
    call.query.get('kind') === 'staff'
      ? call.rows(employees).page(call.query, { search: ['name'], view: ({ id, name }) => ({ id, name }) })
      : listCandidates(call),
  )
}
export default routes
