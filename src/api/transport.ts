import { listOf } from '@/utils/listOf'
import type { MemberKey } from './members'
import { request } from './request'

export interface Vehicle {
  id: number
  name?: string
}
/** A vehicle's key, or the vehicle itself. */
export type VehicleReference = Partial<Vehicle> | number | string | null

/** Where a member boards and gets off on one weekday. */
export interface BoardingPlan {
  id: number
  /** A weekday letter, or "MON" to "SUN". */
  day?: string | null
  vehicle?: VehicleReference
  vehicle_id?: VehicleReference
  vehicle_name?: string
  board_vehicle_name?: string
  session_id?: number | null
  /** "HH:mm:ss" */
  boarding_time?: string | null
  get_on_place?: string | null
  /** Empty when it is the vehicle that was boarded. */
  off_vehicle?: VehicleReference
  off_vehicle_id?: VehicleReference
  off_vehicle_name?: string
  off_session_id?: number | null
  get_off_place?: string | null
}

export const listMemberBoardingPlans = async (center: string, member: MemberKey, signal?: AbortSignal) =>
  listOf<BoardingPlan>(await request.get(center, '/transport/plan/', { params: { member }, signal }))
export const listVehicles = async (center: string, signal?: AbortSignal) =>
  listOf<Vehicle>(await request.get(center, '/transport/vehicle/', { signal }))
