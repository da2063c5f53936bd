import { beforeEach, expect, it } from 'vitest'
import type { AttendanceCalendarRow, AttendanceRosterRow } from '../src/api/attendance'
import { createLocalServer } from './index'
import { client } from './testClient'

const server = createLocalServer()
const { http, signIn } = client(server)
const A1 = { headers: { 'X-Center-Code': 'A1' } }
const read = async (path: string, params = {}) => (await http.get(path, { ...A1, params })).data
beforeEach(async () => {
  server.world.reset()
  server.world.now = new Date('2026-03-02T00:00:00Z')
  await signIn('owner')
})

it('returns the visit to a member’s pass after an absence, and uses it again when the absence is corrected', async () => {
  const [date, lesson_id, member_id] = ['2026-03-04', 12, 12]
  const pass = { lesson_id, payment_type: 'count', amount: 50_000, initial_count: 5, alert_type: 'none' }
  const bought = {
    member: '12',
    payment_method: 'card',
    actual_payment_date: '2026-03-02',
    memo: '',
    lesson_items: [pass],
  }
  await http.post('/payment/records/create/', bought, A1)
  const left = async () =>
    (await read('/payment/latest-count-remaining/', { member_id, lesson_id })).remaining_count
  const time = { date, start_time: '10:00', end_time: '10:50', instructor_id: null, capacity: 2 }
  const { id: slot_id } = (
    await http.post('/lesson/12/reservations/slots/', { ...time, operation_id: 'time' }, A1)
  ).data
  await http.post('/lesson/12/reservations/', { member_id, slot_id, operation_id: 'booking' }, A1)
  const told = [await left()]
  for (const status of ['결석', '결석', '출석']) {
    await http.post('/lesson/12/attendance/', { date, records: [{ member_id, status }] }, A1)
    const { bookings } = await read('/lesson/12/reservations/', { date })
    told.push(bookings[0].count_state, await left())
  }
  expect(told).toEqual([4, 'released', 5, 'released', 5, 'consumed', 4])
})

it('keeps the attendance recorded before a lesson ended, and expects nobody afterwards', async () => {
  const { member_id } = (await read('/lesson/1/attendance/', { attendance_date: '2026-03-02' })).records[0]
  await http.post(
    '/lesson/1/attendance/',
    { date: '2026-03-02', records: [{ member_id, status: '지각' }] },
    A1,
  )
  await http.put('/lesson/1/update/', { end_day: '2026-03-03' }, A1)
  const { dates } = await read('/lesson/1/attendance/calendar/', { month: '2026-03' })
  expect(dates).toEqual(['2026-03-02'])
  const { records } = await read('/lesson/1/attendance/', { attendance_date: '2026-03-04' })
  expect(records.flatMap(({ attendance_days }: AttendanceRosterRow) => attendance_days)).toEqual([])
  expect(await read(`/member/${member_id}/`)).toMatchObject({
    latest_attendance_date: '2026-03-02',
    latest_attendance_status: '지각',
  })
})

it('counts the same visits in a lesson’s report and month, and those of all lessons if none is chosen', async () => {
  const month = { start: '2026-02-01', end: '2026-02-28' }
  const { results } = await read('/lesson/3/attendance/calendar/', { month: '2026-02', page_size: -1 })
  const row = results.find(
    ({ present_count: visits }: AttendanceCalendarRow & { present_count: number }) => visits,
  )
  const report = async (lesson_ids: number[]) => {
    const people = { lesson_ids, member_ids: [row.member_id], request_id: crypto.randomUUID() }
    const body = { ...month, title: '', sections: ['attendance'], ...people }
    const { id } = (await http.post('/member-reports/batches/', body, A1)).data
    const [entry] = (await read(`/member-reports/batches/${id}/entries/`)).results
    return (await read(`/member-reports/entries/${entry.id}/`)).sources.sections.attendance.summary[0]
  }
  expect(await report([3])).toBe(`출석 ${row.present_count}회`)
  expect(await report([])).not.toBe(`출석 ${row.present_count}회`)
})
