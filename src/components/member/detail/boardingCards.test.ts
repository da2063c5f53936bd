import { expect, it } from 'vitest'
import type { BoardingPlan } from '@/api/transport'
import { boardingCards } from './boardingCards'

const VEHICLES = [{ id: 7, name: '1호차' }, { id: 8 }]
const blocks = (plan: Omit<BoardingPlan, 'id'>) => boardingCards([{ id: 1, ...plan }], VEHICLES)[0]!.blocks

it('shows the days in the order of the week', () => {
  const plans = ['FRI', '공휴일', 'mon', '수', null].map((day, id) => ({ id, day }))
  expect(boardingCards(plans, []).map(({ day }) => day)).toEqual(['월', '수', '금', '공휴일', '-'])
})

it.each<[string, Omit<BoardingPlan, 'id'>, ReturnType<typeof blocks>]>([
  [
    'gets off where it boarded',
    { vehicle: 7, boarding_time: '08:05:00', get_off_place: '정문' },
    [
      { title: '탑승', facts: { 차량: '1호차', 위치: '-', 시간: '08:05' } },
      { title: '하차', facts: { 차량: '1호차', 위치: '정문' } },
    ],
  ],
  [
    'another vehicle, known by its record or without a name',
    { vehicle_id: { id: 8 }, get_on_place: '후문', off_vehicle: { id: 3, name: '3호차' } },
    [
      { title: '탑승', facts: { 차량: '차량명 없음', 위치: '후문', 시간: '-' } },
      { title: '하차', facts: { 차량: '3호차', 위치: '-' } },
    ],
  ],
  [
    'a vehicle nobody knows',
    { vehicle: 99 },
    [{ title: '탑승', facts: { 차량: '-', 위치: '-', 시간: '-' } }],
  ],
  ['only gets off', { get_off_place: '정문' }, [{ title: '하차', facts: { 차량: '-', 위치: '정문' } }]],
  ['nothing known', {}, []],
])('reads a plan: %s', (_case, plan, expected) => {
  expect(blocks(plan)).toEqual(expected)
})
