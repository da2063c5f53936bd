/*
 * Holds sample lockers and seats with their settings and history. Units are built from the
 * members, and operations from the units, so each current assignment has a matching entry in the
 * history. Assignments copy the member's name and number instead of pointing to the member row.
 */
import type {
  SpaceAssignment,
  SpaceOperation,
  SpaceSettingsRecord,
  SpaceUnit,
} from '../../src/extensions/seat-lockers/records'
import { table } from '../core/store'
import { members } from './members'

export const spaceSettings = table<
  Pick<SpaceSettingsRecord, 'configured' | 'mode' | 'seat_label'> & { id: number; revision: number }
>(
  'space settings',
  // The second centre hasn't set anything up yet.
  ({ center }) => [{ id: 1, revision: 1, configured: center === 'A1', mode: 'both', seat_label: '자습석' }],
  () => [{ id: 1, revision: 1, configured: false, mode: 'both', seat_label: '자습석' }],
)

/**
 * The two omitted flags aren't stored with the assignment.
 */
export interface StoredUnit extends Omit<SpaceUnit, 'id' | 'assignment'> {
  id: number
  assignment: (Omit<SpaceAssignment, 'expiring' | 'overdue'> & { id: number }) | null
}

/** Seats and lockers: free, in use, ending soon, long overdue, blocked and archived. */
export const spaceUnits = table<StoredUnit>('space units', (make) => {
  const people = make.rows(members).rows
  return make.list(130, (id) => {
    // Rows up to 100 are lockers and the rest are seats, numbered again from 1: row 101 is seat 1.
    const kind = id <= 100 ? 'locker' : 'seat'
    const number = kind === 'locker' ? id : id - 100
    // Being in use wins over being blocked. Row 17 is blocked, but row 34 matches both tests, so
    // it is occupied and has no reason for being unavailable.
    const isUsed = id % 3 === 1
    const isBlocked = id % 17 === 0
    const person = people[(id * 7) % people.length]!
    // Used units come every third row, so dividing by 3 steps through the four endings in turn:
    // row 1 ends in 40 days, row 4 in 3 days, row 7 ended 5 days ago and row 10 has no end.
    const end = [make.day(40), make.day(3), make.day(-5), null][Math.floor(id / 3) % 4]!
    return {
      id,
      revision: 1,
      kind,
      label: kind === 'locker' ? `A-${String(number).padStart(2, '0')}` : String(number),
      location: kind === 'locker' ? (number <= 60 ? '탈의실 A' : '2층 복도') : '자습실',
      note: id === 4 ? '문이 뻑뻑합니다. 살짝 들어서 여세요.' : '',
      state: isUsed ? 'occupied' : isBlocked ? 'blocked' : 'available',
      archived: id > 95 && id <= 100,
      unavailable_reason: isBlocked && !isUsed ? '잠금장치 수리 중' : '',
      assignment: isUsed
        ? {
            id: 1000 + id,
            member_name: person.name,
            member_number: String(person.member_id),
            start_date: make.day(-30),
            end_date: end,
            note: '',
          }
        : null,
    }
  })
})

export const spaceOperations = table<SpaceOperation & { id: number; unit: number | null }>(
  'space operations',
  (make) => {
    // Ids start at 2 below because the creation of the lockers takes 1.
    const used = make.rows(spaceUnits).rows.filter(({ assignment }) => assignment)
    // Blank defaults, spread first so that the assignments can fill in the member's name and
    // number.
    const of = { note: '', member_name: '', member_number: '', actor_name: '김대표' }
    return [
      {
        ...of,
        id: 1,
        unit: null,
        kind: 'locker' as const,
        unit_label: 'A-01 ~ A-100',
        action: 'create' as const,
        details: { first: 'A-01', last: 'A-100', count: 100 },
        created_at: `${make.day(-60)}T01:00:00Z`,
      },
      ...used.map(({ id, kind, label, assignment }, at) => ({
        ...of,
        id: at + 2,
        unit: id,
        kind,
        unit_label: label,
        action: 'assign' as const,
        details: { start_date: assignment!.start_date, end_date: assignment!.end_date },
        member_name: assignment!.member_name,
        member_number: assignment!.member_number,
        created_at: `${make.day(-30)}T0${at % 9}:10:00Z`,
      })),
    ]
  },
)
