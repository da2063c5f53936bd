import type { BookingChange, BookingEntry, SpaceFacility } from '../../src/extensions/space-booking/records'
import { weekdayIndex } from '../../src/extensions/space-booking/times'
import { table } from '../core/store'
import { members } from './members'

export interface StoredFacility extends Omit<SpaceFacility, 'id'> {
  id: number
  changes: BookingChange[]
}
export interface StoredBooking extends Omit<
  BookingEntry,
  'id' | 'facility_id' | 'facility_name' | 'state' | 'series' | 'occurrences'
> {
  id: number
  facility_id: number
  series: number | null
  changes: BookingChange[]
}

const everyDay = (open: [number, number] | null, saturday = open, sunday: typeof open = null) =>
  Object.fromEntries([open, open, open, open, open, saturday, sunday].map((hours, day) => [day, hours]))

/** Rooms with different time grids: one with cleaning time, one closed on two days, one out of use. */
export const facilities = table<StoredFacility>('facilities', (make) =>
  (
    [
      ['연습실 A', 30, 60, 10, everyDay([540, 1260]), '업라이트 피아노와 거울이 있습니다.'],
      ['연습실 B', 30, 60, 0, everyDay([540, 1260]), ''],
      ['대강당', 60, 120, 30, everyDay([600, 1320], [600, 1080], [600, 1080]), '의자 80개, 빔프로젝터'],
      ['상담실', 30, 30, 0, everyDay([600, 1200], null), ''],
      ['옛 연습실', 30, 60, 0, everyDay([540, 1260]), '2층 공사로 쓰지 않습니다.'],
    ] as const
  ).map(([name, step, duration, buffer, hours, description], at) => ({
    id: at + 1,
    revision: 1,
    name,
    step,
    duration,
    buffer,
    description,
    hours,
    active: at < 4,
    changes: [
      {
        action: 'facility_create',
        actor_name: '김대표',
        created_at: `${make.day(-90)}T01:00:00Z`,
        after: { name },
      },
    ],
  })),
)

/** A week of single bookings, two weekly series, blocks, and one that was cancelled. */
export const bookings = table<StoredBooking>('bookings', (make) => {
  const people = make.rows(members).rows
  const rooms = make.rows(facilities).rows
  const rows: StoredBooking[] = []
  const add = (facility: number, day: number, start: number, end: number, values: Partial<StoredBooking>) => {
    const room = rooms.find(({ id }) => id === facility)
    if (!room) return
    const kind = values.kind ?? 'booking'
    const date = make.day(day)
    const entry: StoredBooking = {
      id: rows.length + 1,
      revision: 1,
      series_revision: 1,
      facility_id: facility,
      date,
      start,
      end,
      occupied_end: kind === 'booking' ? end + room.buffer : end,
      all_day: false,
      kind,
      cancelled: false,
      name: '',
      person_kind: 'custom',
      person_id: '',
      note: '',
      series: null,
      changes: [],
      ...values,
    }
    const after = { facility_name: room.name, date, start, end, all_day: entry.all_day, name: entry.name }
    const change = { actor_name: '김대표', created_at: `${make.day(day - 20)}T02:10:00Z` }
    entry.changes.push({ ...change, action: 'create', after })
    if (entry.cancelled) entry.changes.push({ ...change, action: 'cancel', before: after })
    rows.push(entry)
  }

  for (let day = -14; day <= 35; day++) {
    const weekday = weekdayIndex(make.day(day))
    if (weekday === 6) continue
    const person = people[(day + 20) % people.length]!
    add(1, day, 600, 660, { name: person.name, person_kind: 'member', person_id: person.id })
    if (day % 2) add(2, day, 840, 930, { name: '직원 회의', note: '회의가 끝나면 창문을 닫아 주세요.' })
    if (weekday === 1) add(1, day, 1140, 1230, { name: '성인 밴드', series: 1 })
    if (weekday < 5) add(2, day, 960, 1080, { name: '정기 수업', kind: 'block', series: 2 })
  }
  add(3, 0, 0, 1440, { name: '바닥 공사', kind: 'block', all_day: true })
  add(3, 1, 780, 900, { name: '학부모 설명회' })
  add(2, 1, 1140, 1200, { name: '오디션 연습', cancelled: true })
  return rows
})
