import { readPlan, type BoardingPlan, type MemberPlanRow } from '@/api/transport'
import type { TableColumn } from '@/core/tableTypes'
import { WEEKDAYS } from '@/utils/dates'
import { joined } from '@/utils/joined'

const isGiven = (text: string) => text && text !== '-'

/**
 * Returns the texts for one day of a rider: the bus, the place and time of boarding, the place of getting
 * off.
 */
export function planLines(sent: BoardingPlan) {
  const plan = readPlan(sent)
  const time = isGiven(plan.boarding_time) ? `(${plan.boarding_time.slice(0, 5)})` : ''
  const place = isGiven(plan.get_on_place) ? plan.get_on_place : time && '탑승'
  const { vehicle_name: bus, off_vehicle_name: other } = plan
  const home = isGiven(plan.get_off_place) ? plan.get_off_place : ''
  const lines = {
    vehicle: bus,
    boarding: [place, time].filter(Boolean).join(' '),
    off: joined(other !== bus && other, home),
  }
  /** `text` is searched and exported. */
  return { ...lines, text: Object.values(lines).filter(Boolean).join(' / ') }
}
export type PlanLines = ReturnType<typeof planLines>

export interface RiderRow extends Pick<MemberPlanRow, 'id' | 'name' | 'tel'> {
  /** The plan of a weekday, under the weekday's letter. */
  [day: string]: PlanLines | string | number | undefined
}
export const riderRow = ({ id, name, tel, transport_plan_map: week = {} }: MemberPlanRow): RiderRow => ({
  ...Object.fromEntries(WEEKDAYS.flatMap((day) => (week[day] ? [[day, planLines(week[day])]] : []))),
  id,
  name,
  tel,
})

export const riderColumns: TableColumn<RiderRow>[] = [
  { accessorKey: 'name', header: '이름', sortable: true, cellType: 'name' },
  { accessorKey: 'tel', header: '전화번호', cellType: 'phone' },
  ...WEEKDAYS.map((day) => ({ accessorKey: day, header: day })),
  { accessorKey: 'actions', header: '관리', cellType: 'actions' },
]
