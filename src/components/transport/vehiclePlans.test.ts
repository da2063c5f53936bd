import { expect, it } from 'vitest'
import { planLines } from './riderColumns'
import { normalizeVehiclePlans } from './vehiclePlans'

it('lists the members who board a vehicle or get off it, and ignores the others', () => {
  const rows = normalizeVehiclePlans(
    [
      { id: 1, member: { id: 7, name: '김하나' }, vehicle_id: 2, off_vehicle_id: null },
      { member_id: 8, vehicle: { id: 3, name: '3호차' }, off_vehicle: 2 },
      { id: 4, member_id: 9, vehicle_id: 3 },
      { vehicle_id: '2', boarding_time: '8:05' },
    ],
    { id: '2', name: '2호차' },
  )
  expect(rows.map((row) => [row.id, row.member_id, row.board_vehicle_name, row.off_vehicle_name])).toEqual([
    [1, 7, '2호차', ''],
    ['8-1', 8, '3호차', '2호차'],
    ['plan-3', null, '2호차', ''],
  ])
  expect(rows[2]!.boarding_time).toBe('08:05')
})

it.each([
  [{ get_on_place: '정문', boarding_time: '08:30:00' }, '정문 (08:30)', ''],
  [{ boarding_time: '08:30:00', get_off_place: '후문' }, '탑승 (08:30)', '후문'],
  [{ get_on_place: '정문' }, '정문', ''],
  [{ vehicle_name: '1호차', off_vehicle_name: '2호차', get_off_place: '후문' }, '', '2호차 ·\u00a0후문'],
  [{ vehicle_name: '1호차', off_vehicle_name: '1호차', get_off_place: '후문' }, '', '후문'],
  [{ get_on_place: '-', get_off_place: '-', boarding_time: '-' }, '', ''],
])('describes a day of a rider: %o', (plan, boarding, off) => {
  expect(planLines(plan)).toMatchObject({ boarding, off })
})
