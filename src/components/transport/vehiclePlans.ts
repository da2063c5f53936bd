import { readPlan, type BoardingPlan, type ReadPlan, type TransportKey } from '@/api/transport'
import type { TableColumn } from '@/core/tableTypes'

export interface VehiclePlanRow extends Omit<ReadPlan, 'id'> {
  id: TransportKey
  board_vehicle_name: string
}

/** Returns the plans whose riders board this vehicle or get off it, in the server's order. */
export function normalizeVehiclePlans(
  plans: BoardingPlan[],
  vehicle: { id: string; name?: string },
): VehiclePlanRow[] {
  const isThis = (key: TransportKey | null) => key !== null && String(key) === vehicle.id
  const nameOf = (name: string, key: TransportKey | null) => name || (isThis(key) && vehicle.name) || ''
  return plans.map(readPlan).flatMap((plan, index) => {
    const { vehicle_id, off_vehicle_id } = plan
    if (!isThis(vehicle_id) && !isThis(off_vehicle_id)) return []
    return {
      ...plan,
      // Plans without a key of their own still need one in the list.
      id: plan.id ?? `${plan.member_id ?? 'plan'}-${index}`,
      board_vehicle_name: nameOf(plan.vehicle_name, vehicle_id),
      off_vehicle_name: nameOf(plan.off_vehicle_name, off_vehicle_id),
    }
  })
}

export const vehiclePlanColumns = (memberTitle: string): TableColumn<VehiclePlanRow>[] => [
  { accessorKey: 'photo_url', header: '사진', cellType: 'photo' },
  { accessorKey: 'member_name', header: memberTitle, sortable: true, cellType: 'name' },
  { accessorKey: 'board_vehicle_name', header: '탑승차량', sortable: true },
  { accessorKey: 'get_on_place', header: '탑승 위치', sortable: true },
  {
    accessorKey: 'boarding_time',
    header: '탑승 시간',
    sortable: true,
    // Compares as text, so that riders without a time come first.
    sortFunction: (one, other) => one.boarding_time.localeCompare(other.boarding_time),
  },
  { accessorKey: 'off_vehicle_name', header: '하차차량', sortable: true },
  { accessorKey: 'get_off_place', header: '하차 위치', sortable: true },
  { accessorKey: 'actions', header: '관리', cellType: 'actions' },
]
