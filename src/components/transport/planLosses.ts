import { readTransportDay, type TransportKey } from '@/api/transport'
import { readIfPossible } from '@/core/readIfPossible'
import { briefNames } from '@/utils/briefNames'
import { todayInSeoul, weekdayOf } from '@/utils/dates'
import { isDone } from './transportDay'
import type { VehiclePlanRow } from './vehiclePlans'

/** Names the vehicles of both directions: one plan holds both, even if two vehicles drive them. */
function busesOf({ board_vehicle_name: on, off_vehicle_name: off }: VehiclePlanRow) {
  return { on: on || '차량 미정', off: off || on || '차량 미정' }
}
const ridesOf = (row: VehiclePlanRow) => `탑승 ${busesOf(row).on} · 하차 ${busesOf(row).off}`

/**
 * Returns the plans whose riders are on the bus now: empty for other days than today, `undefined` if the
 * rides can't be loaded.
 */
export async function readAboard(
  center: string,
  day: string,
  rows: readonly Pick<VehiclePlanRow, 'vehicle_id'>[],
) {
  if (day !== weekdayOf(todayInSeoul())) return new Set<string>()
  const vehicles = [...new Set(rows.flatMap(({ vehicle_id }) => vehicle_id ?? []))]
  const days = await readIfPossible(() =>
    Promise.all(vehicles.map((vehicle: TransportKey) => readTransportDay(center, { vehicle }))),
  )
  const plans = days?.flatMap(
    ({ today_plans, today_boarding_plans }) => today_plans ?? today_boarding_plans ?? [],
  )
  return plans && new Set(plans.filter(isAboard).map(({ id }) => String(id)))
}
const isAboard = (plan: Parameters<typeof isDone>[0]) => isDone(plan, 'boarding') && !isDone(plan, 'off')
export const aboardText = (names: string) =>
  `오늘 탑승했고 아직 하차 전이라 지금 차량의 기사 명단에서 사라집니다: ${names}`

/** Lists what is deleted with the plans of a weekday, for the question before the deletion. */
export function planLosses(
  day: string,
  rows: readonly VehiclePlanRow[],
  aboard: ReadonlySet<string> | undefined,
  distinctName: (row: VehiclePlanRow) => string,
) {
  const isSplit = ({ vehicle_id, off_vehicle_id }: VehiclePlanRow) =>
    off_vehicle_id !== null && String(off_vehicle_id) !== String(vehicle_id)
  const riding = rows.filter(({ id }) => aboard?.has(String(id)))
  const split = rows.filter(isSplit)
  const [only] = rows.length === 1 ? rows : []
  return [
    only
      ? `${day}요일의 탑승(${busesOf(only).on})과 하차(${busesOf(only).off})가 함께 삭제됩니다.`
      : `${day}요일의 탑승과 하차가 함께 삭제됩니다.`,
    !only &&
      split.length > 0 &&
      `다른 차량도 이용: ${briefNames(split.map((row) => `${distinctName(row)}(${ridesOf(row)})`))}`,
    riding.length > 0 && aboardText(briefNames(riding.map(distinctName))),
    !aboard && '오늘 이미 탑승했는지는 확인하지 못했습니다.',
  ].filter((line) => line !== false)
}
