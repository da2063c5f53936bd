import { readPlan, type BoardingPlan, type Vehicle } from '@/api/transport'
import { weekdayOrder } from '@/utils/dates'

/**
 * One weekday of a boarding plan: a block for boarding and one for getting off, each with its facts by label.
 */
interface BoardingCard {
  id: number
  day: string
  blocks: { title: string; facts: Record<string, string> }[]
}

/** Returns the plans in the order of the week, with the names of the vehicles. */
export function boardingCards(plans: BoardingPlan[], vehicles: Vehicle[]): BoardingCard[] {
  const names = new Map(
    vehicles.filter(({ id }) => id != null).map(({ id, name }) => [String(id), name || '차량명 없음']),
  )
  return plans
    .map((plan, index) => ({ id: plan.id ?? -index, day: readPlan(plan).day || '-', blocks: blocksOf(plan) }))
    .sort((one, other) => weekdayOrder(one.day) - weekdayOrder(other.day))

  function blocksOf(sent: BoardingPlan) {
    const plan = readPlan(sent)
    const boarded = plan.vehicle_name || names.get(String(plan.vehicle_id)) || '-'
    const left = plan.off_vehicle_name || names.get(String(plan.off_vehicle_id)) || boarded
    const place = plan.get_on_place || '-'
    const time = plan.boarding_time || '-'

    const blocks: BoardingCard['blocks'] = []
    const boards =
      (plan.vehicle_id ?? plan.session_id) !== null ||
      [plan.vehicle_name, plan.boarding_time, plan.get_on_place].some(Boolean)
    if (boards) blocks.push({ title: '탑승', facts: { 차량: boarded, 위치: place, 시간: time } })
    const leaves =
      (plan.off_vehicle_id ?? plan.off_session_id) !== null ||
      [plan.off_vehicle_name, plan.get_off_place].some(Boolean)
    if (leaves) blocks.push({ title: '하차', facts: { 차량: left, 위치: plan.get_off_place || '-' } })
    return blocks
  }
}
