import {
  readPlan,
  referenceKey,
  type BoardingPlan,
  type BoardingPlanWrite,
  type RideDirection,
  type StoredPlanWrite,
  type TransportKey,
  type TransportSession,
} from '@/api/transport'
import { WEEKDAYS } from '@/utils/dates'
import { editedFields, mergeEdits } from '@/utils/edits'
import { shownTime } from './transportDay'

export type Weekday = (typeof WEEKDAYS)[number]
/** One weekday in the form. All keys are strings; an empty one means none. */
export interface PlanDayEntry {
  /** Whether the member rides on this day. */
  use: boolean
  vehicle: string
  off_vehicle: string
  session_id: string
  off_session_id: string
  get_on_place: string
  get_off_place: string
  boarding_time: string
}
export type PlanWeek = Record<Weekday, PlanDayEntry>
/** The week as it is saved; `null` for a day without a plan. */
export type WrittenWeek = Record<Weekday, StoredPlanWrite | null>
export type VehicleRuns = Record<RideDirection, TransportSession[]>

export const blankDay = (): PlanDayEntry => ({
  use: false,
  vehicle: '',
  off_vehicle: '',
  session_id: '',
  off_session_id: '',
  get_on_place: '',
  get_off_place: '',
  boarding_time: '',
})
export const mapWeek = <Value>(valueOf: (day: Weekday) => Value) =>
  Object.fromEntries(WEEKDAYS.map((day) => [day, valueOf(day)])) as Record<Weekday, Value>

/** Returns the initial week of a new rider: the bus on every day, one day switched on. */
export const openingWeek = (vehicle?: TransportKey, firstDay?: string): PlanWeek =>
  mapWeek((day) => ({ ...blankDay(), vehicle: textOf(vehicle), use: day === firstDay }))

export function weekOf(plans: BoardingPlan[]): PlanWeek {
  const byDay = new Map(plans.map(readPlan).map((plan) => [plan.day, plan]))
  return mapWeek((day) => {
    const plan = byDay.get(day)
    if (!plan) return blankDay()
    const { get_on_place, get_off_place, boarding_time } = plan
    return {
      use: true,
      vehicle: textOf(plan.vehicle_id),
      off_vehicle: textOf(plan.off_vehicle_id),
      session_id: textOf(plan.session_id),
      off_session_id: textOf(plan.off_session_id),
      get_on_place,
      get_off_place,
      boarding_time,
    }
  })
}

/** The vehicle that takes the member home. */
export const effectiveOffVehicle = ({ vehicle, off_vehicle }: PlanDayEntry) => off_vehicle || vehicle

/** Returns the plan to save for a day, or `null` if no vehicle drives. */
export const planWrite = (day: Weekday, entry: PlanDayEntry): BoardingPlanWrite | null =>
  entry.use && effectiveOffVehicle(entry) ? dayWrite(day, entry) : null

/** Converts a day of the form to the plan to save. For a member who only rides home, that bus is stored as `vehicle`. */
function dayWrite(day: Weekday, entry: PlanDayEntry): BoardingPlanWrite {
  const { vehicle, off_vehicle, get_on_place, get_off_place, boarding_time } = entry
  return {
    day,
    vehicle: keyOf(vehicle || off_vehicle)!,
    off_vehicle: vehicle && off_vehicle !== vehicle ? keyOf(off_vehicle) : null,
    session_id: vehicle ? keyOf(entry.session_id) : null,
    off_session_id: keyOf(entry.off_session_id),
    get_on_place,
    get_off_place,
    boarding_time: (vehicle && boarding_time) || null,
  }
}

/**
 * Returns the stored week in the format of a request, for days that nobody edits. Fields that the server hides from this account
 * are left out.
 */
export function storedWeek(plans: BoardingPlan[]): WrittenWeek {
  const byDay = new Map(plans.map((plan) => [readPlan(plan).day, plan]))
  return mapWeek((day) => {
    const plan = byDay.get(day)
    return plan ? storedDay(day, plan) : null
  })
}
function storedDay(day: Weekday, plan: BoardingPlan): StoredPlanWrite {
  const { vehicle_id, off_vehicle_id, boarding_time, ...read } = readPlan(plan)
  const isTold = (...names: (keyof BoardingPlan)[]) => names.some((name) => plan[name] !== undefined)
  const told = (name: 'session_id' | 'off_session_id' | 'get_on_place' | 'get_off_place') =>
    isTold(name) && { [name]: read[name] }
  return {
    day,
    ...(vehicle_id !== null && { vehicle: vehicle_id }),
    ...(isTold('off_vehicle', 'off_vehicle_id') && { off_vehicle: off_vehicle_id }),
    ...told('session_id'),
    ...told('off_session_id'),
    ...told('get_on_place'),
    ...told('get_off_place'),
    ...(isTold('boarding_time') && { boarding_time: boarding_time || null }),
  }
}

/** Returns the stored day with the fields that the form has changed since `before`. */
export function planUpdate(
  day: Weekday,
  entry: PlanDayEntry,
  before: PlanDayEntry,
  stored: StoredPlanWrite | null,
): StoredPlanWrite | null {
  if (!stored) return planWrite(day, entry)
  if (!entry.use || (effectiveOffVehicle(before) && !effectiveOffVehicle(entry))) return null
  const now = dayWrite(day, entry)
  return mergeEdits<StoredPlanWrite>(stored, now, editedFields(now, dayWrite(day, before)))
}
export const writtenDays = (week: WrittenWeek) => WEEKDAYS.flatMap((day) => week[day] ?? [])

const SERVES = { boarding: /^(?:on|boarding|both)$|탑/i, off: /^(?:off|both)$|하/i }
/** Returns one vehicle's runs by direction, the earliest first. A run in both directions is in both lists. */
export function vehicleRuns(sessions: TransportSession[], vehicle: string): VehicleRuns {
  const own = sessions
    .filter((run) => textOf(referenceKey(run.vehicle_id ?? run.vehicle)) === vehicle)
    .sort((one, other) => ((one.start_time ?? '') < (other.start_time ?? '') ? -1 : 1))
  const serving = (direction: RideDirection) => own.filter(({ kind = '' }) => SERVES[direction].test(kind))
  return { boarding: serving('boarding'), off: serving('off') }
}
export const runChoices = (runs: TransportSession[] = []) =>
  runs.map(({ id, name, start_time }) => ({
    value: String(id),
    label: `${name ?? ''} (${shownTime(start_time)})`.trim(),
  }))

/**
 * Removes runs that don't belong to the chosen vehicles. Keeps the boarding run while no boarding vehicle is
 * chosen.
 */
export function fitRuns(
  entry: PlanDayEntry,
  runsOf: (vehicle: string) => VehicleRuns | undefined,
): PlanDayEntry {
  const kept = (run: string, vehicle: string, direction: RideDirection) =>
    runsOf(vehicle)?.[direction].some(({ id }) => String(id) === run) ? run : ''
  const { vehicle, session_id, off_session_id } = entry
  return {
    ...entry,
    session_id: vehicle ? kept(session_id, vehicle, 'boarding') : session_id,
    off_session_id: kept(off_session_id, effectiveOffVehicle(entry), 'off'),
  }
}

const textOf = (key: TransportKey | null | undefined) => String(key ?? '')
/** Converts a key back to a number if it is one. */
const keyOf = (text: string) => (/^\d+$/.test(text) ? Number(text) : text || null)
