import { WEEKDAYS } from '@/utils/dates'
import { listOf } from '@/utils/listOf'
import type { MemberKey } from './members'
import { request } from './request'

export type TransportKey = number | string
/** A record's key, or the record itself. */
type TransportReference = { id?: TransportKey; name?: string } | TransportKey | null

/** One bus of the centre. */
export interface Vehicle {
  id: number
  name?: string
  driver?: TransportReference
  driver_name?: string
  description?: string
}
/** Warnings shown before a vehicle or one of its runs is deleted. */
export const VEHICLE_DELETION_WARNING =
  '탑승자가 있으면 탈 차량이 없게 됩니다. 다른 차량으로 먼저 옮겨 주세요.'
export const SESSION_DELETION_WARNING = '탑승자가 있으면 탈 회차가 없게 됩니다. 다른 회차로 먼저 옮겨 주세요.'

interface VehicleBody {
  name: string
  /** The key of an employee as text; null: nobody yet. */
  driver: string | null
}
interface DriverCandidate {
  id?: TransportKey | null
  name?: string | null
}

export type RideDirection = 'boarding' | 'off'
/** A time of day at which a vehicle picks members up or takes them home. */
export interface TransportSession {
  id: number
  vehicle?: TransportReference
  vehicle_id?: TransportKey
  vehicle_name?: string
  name?: string
  kind?: RideDirection | 'both'
  /** "HH:mm:ss" */
  start_time?: string | null
  /** Rides planned within these minutes before and after the start belong to this run. */
  window_before_min?: number | null
  window_after_min?: number | null
  /** False: it is no longer driven. */
  is_active?: boolean
}
export interface TransportSessionBody {
  vehicle: TransportKey
  name: string
  kind: RideDirection
  start_time: string
  window_before_min: number
  window_after_min: number
}

/**
 * Where a member boards and gets off on one weekday. Responses use several names for these fields: use `readPlan` to read them.
 */
export interface BoardingPlan {
  id?: number
  member?: { id?: MemberKey; name?: string; photo_url?: string; photo?: string; image?: string }
  member_id?: MemberKey
  member_name?: string
  member_photo?: string
  photo_url?: string
  /** A weekday letter, or "MON" to "SUN". */
  day?: string | null
  vehicle?: TransportReference
  vehicle_id?: TransportReference
  vehicle_name?: string
  board_vehicle_name?: string
  session_id?: TransportKey | null
  /** "HH:mm" or "HH:mm:ss" */
  boarding_time?: string | null
  get_on_place?: string | null
  /** Vehicle that takes the member home; empty if it is the same one. */
  off_vehicle?: TransportReference
  off_vehicle_id?: TransportReference
  off_vehicle_name?: string
  off_session_id?: TransportKey | null
  get_off_place?: string | null
}

/** Request values of one weekday. */
export interface BoardingPlanWrite {
  day: string
  vehicle: TransportKey
  off_vehicle: TransportKey | null
  session_id: TransportKey | null
  off_session_id: TransportKey | null
  get_on_place: string
  get_off_place: string
  /** "HH:mm" */
  boarding_time: string | null
}
/** A weekday's plan in a request. A stored day is sent back with only the fields that the server returned. */
export type StoredPlanWrite = Pick<BoardingPlanWrite, 'day'> & Partial<BoardingPlanWrite>
/** A rider's week by weekday letters. */
export interface MemberPlanRow {
  id: number
  name: string
  tel?: string
  transport_plan_map?: Record<string, BoardingPlan>
}
export interface BoardingPlanBulkRequest {
  ids: TransportKey[]
  action: 'vehicle' | 'session' | 'delete'
  day: string
  /** The vehicle in whose list the plans were selected. */
  scope_vehicle: string
  direction?: RideDirection
  value?: TransportKey
  session_value?: TransportKey
}

/** Rides that were recorded on one day. The values are times of day. */
interface DayRecord {
  boarding_time?: string | null
  off_time?: string | null
  off_session_id?: TransportKey | null
  sent_boarding_alert?: boolean
  sent_off_alert?: boolean
}
export interface DayPlan extends BoardingPlan {
  id: number
  /** Missing while nothing is recorded. */
  record?: DayRecord | null
}
/** Rides of one vehicle on one day, and the vehicles to choose from. */
export interface TransportDashboardData {
  vehicles?: Vehicle[]
  vehicle?: Vehicle | null
  sessions?: TransportSession[]
  today_plans?: DayPlan[]
  today_boarding_plans?: DayPlan[]
  today_off_plans?: DayPlan[]
}

/** Entry in the log of rides: one member on one day. Its times have a time zone. */
export interface BoardingLogEntry {
  id?: number
  date?: string
  member_name?: string
  member_photo?: string
  photo_url?: string
  member?: { photo_url?: string }
  vehicle_name?: string
  boarding_time?: string | null
  off_time?: string | null
  sent_boarding_alert?: boolean
  sent_off_alert?: boolean
}

const record = (kind: 'vehicle' | 'sessions' | 'plan' | RideDirection, id: TransportKey) =>
  `/transport/${kind}/${encodeURIComponent(id)}/`

export const listVehicles = async (center: string, signal?: AbortSignal) =>
  listOf<Vehicle>(await request.get(center, '/transport/vehicle/', { signal }))
export const readVehicle = (center: string, id: TransportKey, signal?: AbortSignal) =>
  request.get<Vehicle>(center, record('vehicle', id), { signal })
export const createVehicle = (center: string, body: VehicleBody) =>
  request.post<Partial<Vehicle> | undefined>(center, '/transport/vehicle/', body)
export const changeVehicle = (center: string, id: TransportKey, body: Partial<VehicleBody>) =>
  request.put(center, record('vehicle', id), body)
export const deleteVehicle = (center: string, id: TransportKey) =>
  request.delete(center, record('vehicle', id))
export const listDriverCandidates = async (center: string, signal?: AbortSignal) =>
  listOf<DriverCandidate>(await request.get(center, '/transport/staff/', { signal }))

/** The runs of one vehicle, or of all. */
export const listSessions = async (center: string, vehicle?: TransportKey, signal?: AbortSignal) =>
  listOf<TransportSession>(await request.get(center, '/transport/sessions/', { params: { vehicle }, signal }))
export const createSession = (center: string, body: TransportSessionBody) =>
  request.post(center, '/transport/sessions/', body)
export const changeSession = (center: string, id: TransportKey, body: TransportSessionBody) =>
  request.patch(center, record('sessions', id), body)
export const deleteSession = (center: string, id: TransportKey) =>
  request.delete(center, record('sessions', id))

export const listMemberBoardingPlans = async (center: string, member: MemberKey, signal?: AbortSignal) =>
  listOf<BoardingPlan>(await request.get(center, '/transport/plan/', { params: { member }, signal }))
/**
 * Returns the plans of members who board a vehicle or get off it. If the server can't filter them, returns all plans of the
 * centre.
 */
export async function listVehicleBoardingPlans(center: string, vehicle: TransportKey, signal?: AbortSignal) {
  const read = (params: object) => request.get(center, '/transport/plan/', { params, signal })
  const plans = await read({ related_vehicle: vehicle }).catch((cause) => {
    if (signal?.aborted) throw cause
    return read({})
  })
  return Array.isArray(plans) ? (plans as BoardingPlan[]) : []
}
/** Replaces the whole week: a weekday that isn't among the plans has none afterwards. */
export const saveMemberBoardingPlans = (center: string, member_id: MemberKey, plans: StoredPlanWrite[]) =>
  request.post(center, '/transport/plan/save_member/', { member_id, plans })
export const deleteBoardingPlan = (center: string, id: TransportKey) =>
  request.delete(center, record('plan', id))
export const changeBoardingPlans = (center: string, body: BoardingPlanBulkRequest) =>
  request.post<{ count: number }>(center, '/transport/plan/bulk/', body)
export const listRiders = async (center: string, signal?: AbortSignal) =>
  listOf<MemberPlanRow>(await request.get(center, '/transport/member-plans/', { signal }))

/** Without a vehicle the server chooses one. */
export const readTransportDay = (
  center: string,
  { vehicle, date }: { vehicle?: TransportKey | null; date?: string | null },
  signal?: AbortSignal,
) =>
  request.get<TransportDashboardData>(center, '/transport/dashboard/', {
    params: { vehicle_id: vehicle || undefined, date: date || undefined },
    signal,
  })
/** Records that somebody boards or gets off now, and has the guardian told. */
export const recordRide = (
  center: string,
  direction: RideDirection,
  plan: TransportKey,
  session: TransportKey | null = null,
) => request.post(center, record(direction, plan), session === null ? null : { session_id: session })
export const cancelRide = (center: string, direction: RideDirection, plan: TransportKey) =>
  request.delete(center, `${record(direction, plan)}cancel/`)
export const listBoardingLog = async (center: string, signal?: AbortSignal) =>
  listOf<BoardingLogEntry>(await request.get(center, '/transport/record/', { signal }))

const DAY_CODES = ['MON', 'TUE', 'WED', 'THU', 'FRI', 'SAT', 'SUN']
export const referenceKey = (reference: TransportReference | undefined) =>
  (typeof reference === 'object' ? reference?.id : reference) ?? null
const nameOf = (reference: TransportReference | undefined) =>
  (typeof reference === 'object' && reference?.name) || ''

export type ReadPlan = ReturnType<typeof readPlan>
/** Returns a plan with uniform field names. Missing keys are `null`, missing texts ''. */
export function readPlan(plan: BoardingPlan) {
  const { member, vehicle, vehicle_id, off_vehicle, off_vehicle_id } = plan
  const [, hour, minute] = /^(\d\d?):(\d\d)/.exec(plan.boarding_time ?? '') ?? []
  return {
    id: plan.id ?? null,
    member_id: member?.id ?? plan.member_id ?? null,
    member_name: member?.name ?? plan.member_name ?? '',
    photo_url: plan.member_photo || plan.photo_url || member?.photo_url || '',
    /** A weekday letter, or the original value if it is unknown. */
    day: WEEKDAYS[DAY_CODES.indexOf(String(plan.day).toUpperCase())] ?? plan.day ?? '',
    vehicle_id: referenceKey(vehicle_id ?? vehicle),
    vehicle_name: plan.vehicle_name || nameOf(vehicle_id) || nameOf(vehicle) || plan.board_vehicle_name || '',
    session_id: plan.session_id ?? null,
    /** "HH:mm", as time fields read it. */
    boarding_time: hour ? `${hour.padStart(2, '0')}:${minute}` : (plan.boarding_time ?? ''),
    get_on_place: plan.get_on_place ?? '',
    off_vehicle_id: referenceKey(off_vehicle_id ?? off_vehicle),
    off_vehicle_name: plan.off_vehicle_name || nameOf(off_vehicle_id) || nameOf(off_vehicle),
    off_session_id: plan.off_session_id ?? null,
    get_off_place: plan.get_off_place ?? '',
  }
}
