import type { SpaceCounts, SpaceUnit } from '../../src/extensions/seat-lockers/records'
import { daysLater } from '../../src/utils/dates'
import { fail } from '../core/errors'
import type { Call, Subsystem } from '../core/server'
import { Table } from '../core/store'
import { accounts } from '../tables/accounts'
import { canAccess, isAdmin } from '../tables/centers'
import { listCandidates } from '../tables/extensions'
import { members } from '../tables/members'
import { spaceOperations, spaceSettings, spaceUnits, type StoredUnit } from '../tables/seatLockers'

const settings = (call: Call) => {
  const { id: _id, ...kept } = call.rows(spaceSettings).rows[0]!
  const can = (action: string) => canAccess(call, 'seat-lockers', action)
  return {
    ...kept,
    locations: [...new Set(call.rows(spaceUnits).rows.map(({ location }) => location))],
    today: call.world.today,
    permissions: { view: can('view'), manage: can('manage'), transact: can('transact') },
    is_admin: isAdmin(call),
  }
}

function shown(call: Call, unit: StoredUnit): SpaceUnit {
  const { today } = call.world
  const end = unit.assignment?.end_date
  const overdue = !!end && end < today
  return {
    ...unit,
    assignment: unit.assignment && {
      ...unit.assignment,
      overdue,
      expiring: !!end && !overdue && end <= daysLater(today, 7),
    },
  }
}
const isIn = (state: string) => (unit: SpaceUnit) =>
  state === 'expiring' || state === 'overdue' ? !!unit.assignment?.[state] : unit.state === state

function list(call: Call) {
  const { query } = call
  const of = (name: string) => query.get(name) ?? ''
  const meant = call
    .rows(spaceUnits)
    .rows.filter(
      ({ kind, location, archived }) =>
        kind === of('kind') &&
        (!of('location') || location === of('location')) &&
        archived === (of('archived') === 'true'),
    )
    .map((unit) => shown(call, unit))
  const counts: SpaceCounts = { all: meant.length }
  for (const state of ['available', 'occupied', 'expiring', 'overdue', 'blocked'] as const)
    counts[state] = meant.filter(isIn(state)).length
  const found = meant
    .filter((unit) => !of('state') || isIn(of('state'))(unit))
    .map((unit) => ({
      ...unit,
      id: Number(unit.id),
      member: unit.assignment?.member_name ?? '',
      period: unit.assignment?.end_date ?? '',
    }))
  return {
    ...new Table(found).page(query, {
      search: ['label', 'location', 'member', 'note'],
      view: ({ member: _member, period: _period, ...unit }) => unit,
    }),
    counts,
    today: call.world.today,
  }
}

function record(call: Call, unit: Pick<StoredUnit, 'id' | 'kind' | 'label'> | undefined, entry: object) {
  call.rows(spaceOperations).add({
    unit: unit?.id ?? null,
    kind: unit?.kind,
    unit_label: unit?.label,
    details: {},
    note: call.body.note ?? '',
    member_name: '',
    member_number: '',
    created_at: call.world.now.toISOString(),
    actor_name: call.world.rows(accounts).get(call.user).user_name,
    ...entry,
  } as never)
}

/** Returns how an action changes a seat or locker, and its details for the history. */
function act(call: Call, unit: StoredUnit): [Partial<StoredUnit>, object] {
  const { action, member_id, start_date, end_date, location, label, reason, note } = call.body
  const { assignment } = unit
  const free = { state: 'available' as const, assignment: null }
  switch (action) {
    case 'assign': {
      const { name, member_id: number } = call.rows(members).get(member_id)
      const id = Math.max(1000, ...call.rows(spaceUnits).rows.map((one) => one.assignment?.id ?? 0)) + 1
      const use = { id, member_name: name, member_number: String(number), start_date, end_date, note }
      return [
        { state: 'occupied', assignment: use },
        { start_date, end_date },
      ]
    }
    case 'extend':
      return [{ assignment: { ...assignment!, end_date } }, { before_end: assignment!.end_date, end_date }]
    case 'move': {
      const target = call.rows(spaceUnits).get(call.body.target_id)
      if (target.state !== 'available' || target.revision !== call.body.target_revision)
        fail(409, '이동할 번호의 상태가 변경되었습니다.')
      call.rows(spaceUnits).change(target.id, { state: 'occupied', assignment })
      return [free, { from: unit.label, to: target.label }]
    }
    case 'return':
      return [free, {}]
    case 'edit':
      return [
        { location, label, note },
        { before: { location: unit.location, label: unit.label }, after: { location, label } },
      ]
    case 'block':
      return [{ state: 'blocked', unavailable_reason: reason }, { reason }]
    case 'unblock':
      return [{ state: 'available', unavailable_reason: '' }, {}]
    default:
      return [{ archived: action === 'archive' }, {}]
  }
}

const routes: Subsystem = (on) => {
  on('GET /seat-lockers/settings/', settings)
  on('PATCH /seat-lockers/settings/', (call) => {
    call.rows(spaceSettings).change(1, { ...call.body, configured: true })
    return settings(call)
  })
  on('GET /seat-lockers/units/', list)
  on('POST /seat-lockers/units/', (call) => {
    const { kind, location, start, count, padding, prefix, note } = call.body
    const rows = call.rows(spaceUnits)
    const labels = Array.from(
      { length: count },
      (_, at) => prefix.trim() + String(start + at).padStart(padding, '0'),
    )
    const taken = rows.rows.find((unit) => unit.location === location && labels.includes(unit.label))
    if (taken) fail(400, `${location}에 이미 등록한 번호가 있습니다: ${taken.label}`)
    const empty = { archived: false, unavailable_reason: '', state: 'available' as const, assignment: null }
    for (const label of labels) rows.add({ ...empty, kind, location: location.trim(), label, note })
    record(call, undefined, {
      kind,
      unit_label: labels[0],
      action: 'create',
      details: { first: labels[0], last: labels.at(-1), count },
    })
    return { count }
  })
  on('GET /seat-lockers/units/{id}/', (call) => shown(call, call.rows(spaceUnits).get(call.id)))
  on('POST /seat-lockers/units/{id}/actions/', (call) => {
    const unit = call.rows(spaceUnits).get(call.id)
    const { action, revision, assignment_id } = call.body
    if (revision !== unit.revision || (assignment_id && assignment_id !== unit.assignment?.id))
      fail(409, '다른 곳에서 번호 정보가 변경되었습니다.')
    const before = { ...unit }
    const [values, details] = act(call, unit)
    const changed = call.rows(spaceUnits).change(unit.id, values)
    const { member_name, member_number } = changed.assignment ?? before.assignment ?? {}
    record(call, before, { action, details, member_name, member_number })
    return shown(call, changed)
  })
  on('GET /seat-lockers/operations/', (call) => {
    const of = (name: string) => call.query.get(name) ?? ''
    const found = call
      .rows(spaceOperations)
      .rows.filter(
        ({ kind, action, unit, created_at }) =>
          (!of('kind') || kind === of('kind')) &&
          (!of('action') || action === of('action')) &&
          (!of('unit') || String(unit) === of('unit')) &&
          (!of('start') || created_at.slice(0, 10) >= of('start')) &&
          (!of('end') || created_at.slice(0, 10) <= of('end')),
      )
    return new Table(found.map((row) => ({ ...row, date: row.created_at, member: row.member_name }))).page(
      call.query,
      { search: ['unit_label', 'member_name', 'note'] },
    )
  })
  on('GET /seat-lockers/members/', (call) => listCandidates(call))
}
export default routes
