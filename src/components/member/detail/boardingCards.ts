import type { BoardingPlan, Vehicle, VehicleReference } from '@/api/transport'
import { WEEKDAYS, weekdayOrder } from '@/utils/dates'

const DAY_CODES = ['MON', 'TUE', 'WED', 'THU', 'FRI', 'SAT', 'SUN']

/** One weekday of a boarding plan: a block for getting on, one for getting off, each as pairs of name and value. */
export interface BoardingCard {
  id: number
  day: string
  blocks: { title: string; facts: Record<string, string> }[]
}

/** The plans in the order of the week, with the vehicles by name. */
export function boardingCards(plans: BoardingPlan[], vehicles: Vehicle[]): BoardingCard[] {
  const names = new Map(
    vehicles.filter(({ id }) => id != null).map(({ id, name }) => [String(id), name || '차량명 없음']),
  )
  return plans
    .map((plan) => ({ id: plan.id, day: dayOf(plan), blocks: blocksOf(plan) }))
    .sort((one, other) => weekdayOrder(one.day) - weekdayOrder(other.day))

  function blocksOf(plan: BoardingPlan) {
    const { vehicle, vehicle_id, session_id, off_vehicle, off_vehicle_id, off_session_id } = plan
    const boarded =
      plan.vehicle_name || plan.board_vehicle_name || nameOf(vehicle) || nameOf(vehicle_id) || '-'
    const left = plan.off_vehicle_name || nameOf(off_vehicle) || nameOf(off_vehicle_id) || boarded
    const place = plan.get_on_place || '-'
    const time = plan.boarding_time?.slice(0, 5) || '-'

    const blocks: BoardingCard['blocks'] = []
    const boards =
      (vehicle ?? vehicle_id ?? session_id) != null ||
      [plan.vehicle_name, plan.board_vehicle_name, plan.boarding_time, plan.get_on_place].some(Boolean)
    if (boards) blocks.push({ title: '탑승', facts: { 차량: boarded, 위치: place, 시간: time } })
    const leaves =
      (off_vehicle ?? off_vehicle_id ?? off_session_id) != null ||
      [plan.off_vehicle_name, plan.get_off_place].some(Boolean)
    if (leaves) blocks.push({ title: '하차', facts: { 차량: left, 위치: plan.get_off_place || '-' } })
    return blocks
  }

  function nameOf(reference: VehicleReference | undefined) {
    const { id, name } = typeof reference === 'object' && reference ? reference : { id: reference }
    return name || names.get(String(id))
  }
}

function dayOf({ day }: BoardingPlan): string {
  return WEEKDAYS[DAY_CODES.indexOf(String(day).toUpperCase())] ?? (day || '-')
}
