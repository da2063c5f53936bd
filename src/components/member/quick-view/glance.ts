import type { BoardingDay, MemberRow } from '@/api/members'
import { weekdayOrder } from '@/utils/dates'
import { joined } from '@/utils/joined'

export const listed = (value: unknown): string =>
  (Array.isArray(value) ? value.filter(Boolean).join(', ') : String(value ?? '')) || '-'

/** Returns the times of a weekday as text. `value` is a time, a list, or an object of times. */
export const slotText = (value: unknown) =>
  listed(value && typeof value === 'object' && !Array.isArray(value) ? Object.values(value) : value)

export function boardingDays(plan: MemberRow['transport_plan_map']): (BoardingDay & { day: string })[] {
  if (!plan || typeof plan !== 'object' || Array.isArray(plan)) return []
  return Object.entries(plan)
    .map(([day, boarding]) => ({ ...boarding, day }))
    .sort((one, other) => weekdayOrder(one.day) - weekdayOrder(other.day))
}

export const boardingText = ({ get_on_place, boarding_time }: BoardingDay) =>
  [get_on_place || '-', boarding_time === '-' ? '' : boarding_time].filter(Boolean).join(' / ')
/** Returns where a member gets off, with the vehicle if another one drives home. */
export const homeText = ({ vehicle_name: bus, off_vehicle_name: other, get_off_place }: BoardingDay) =>
  joined(other !== bus && other, get_off_place) || '-'
