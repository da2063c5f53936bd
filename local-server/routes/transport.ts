import type { BoardingPlanBulkRequest, BoardingPlanWrite } from '../../src/api/transport'
import { seoulTime, weekdayOf, weekdayOrder } from '../../src/utils/dates'
import type { Call, Subsystem } from '../core/server'
import { employeeOf, employees, currentStaff } from '../tables/employees'
import { members } from '../tables/members'
import { tellGuardians } from '../tables/messages'
import {
  plans,
  ridingWeeks,
  rides,
  runs,
  vehicles,
  type PlanRow,
  type RideRow,
  type VehicleRow,
} from '../tables/transport'

const CODES = ['MON', 'TUE', 'WED', 'THU', 'FRI', 'SAT', 'SUN']
const nameOf = (call: Call, vehicle: number | null) =>
  call.rows(vehicles).rows.find(({ id }) => id === vehicle)?.name ?? ''

const shownVehicle = (call: Call) => (vehicle: VehicleRow) => ({
  ...vehicle,
  driver_name: call.rows(employees).rows.find(({ id }) => id === vehicle.driver)?.name ?? '',
})
/**
 * Returns a plan as the client reads it. Like the real server, it uses different formats: some plans have records and codes
 * instead of ids and letters.
 */
const shownPlan =
  (call: Call) =>
  ({ vehicle, off_vehicle, member_id, ...plan }: PlanRow) => {
    const {
      id,
      name = '',
      photo_url = '',
    } = call.rows(members).rows.find((one) => one.id === member_id) ?? {}
    const [vehicle_name, off_vehicle_name] = [nameOf(call, vehicle), nameOf(call, off_vehicle)]
    const member = { id, name, photo_url }
    return plan.id % 5
      ? { ...plan, member, vehicle_id: vehicle, vehicle_name, off_vehicle_id: off_vehicle, off_vehicle_name }
      : {
          ...plan,
          member_id,
          member_name: name,
          member_photo: photo_url,
          day: CODES[weekdayOrder(plan.day)],
          vehicle: { id: vehicle, name: vehicle_name },
          off_vehicle: off_vehicle && { id: off_vehicle, name: off_vehicle_name },
        }
  }

const clock = (instant: string | null) => instant && seoulTime(instant).slice('YYYY-MM-DDT'.length)
/** Returns a passenger's day, with times such as "15:05". */
const dayRecord = (ride: RideRow | undefined) =>
  ride && { ...ride, boarding_time: clock(ride.boarding_time), off_time: clock(ride.off_time) }

function day(call: Call) {
  const date = call.query.get('date') || call.world.today
  const all = call.rows(vehicles).rows
  const driver = employeeOf(call)?.id
  const vehicle =
    all.find(({ id }) => String(id) === call.query.get('vehicle_id')) ??
    all.find((one) => driver && one.driver === driver) ??
    all[0]
  // Passengers who use one vehicle to come and another to leave are in the lists of both.
  const riding = call
    .rows(plans)
    .rows.filter(
      (plan) =>
        vehicle && [plan.vehicle, plan.off_vehicle].includes(vehicle.id) && plan.day === weekdayOf(date),
    )
  return {
    vehicles: all.map(shownVehicle(call)),
    vehicle,
    sessions: call.rows(runs).rows.filter((run) => run.vehicle === vehicle?.id),
    today_plans: riding.map((plan) => ({
      ...shownPlan(call)(plan),
      record: dayRecord(call.rows(rides).rows.find((ride) => ride.plan_id === plan.id && ride.date === date)),
    })),
  }
}

/** Returns the record of today's ride, created if missing. */
function rideToday(call: Call) {
  const plan = call.rows(plans).get(call.id)
  const date = call.world.today
  return (
    call.rows(rides).rows.find((ride) => ride.plan_id === plan.id && ride.date === date) ??
    call.rows(rides).add({
      plan_id: plan.id,
      member_id: plan.member_id,
      vehicle: plan.vehicle,
      date,
      boarding_time: null,
      off_time: null,
      off_session_id: null,
      sent_boarding_alert: false,
      sent_off_alert: false,
    })
  )
}

function changePlans(call: Call) {
  const { ids, action, direction, value, session_value } = call.body as BoardingPlanBulkRequest
  for (const id of ids) {
    if (action === 'delete') {
      call.rows(plans).remove(id)
      continue
    }
    const run = action === 'session' ? value : session_value
    call.rows(plans).change(id, {
      ...(action === 'vehicle' && ridesOf(call.rows(plans).get(id), direction, Number(value))),
      ...(run && { [direction === 'off' ? 'off_session_id' : 'session_id']: Number(run) }),
    })
  }
  return { count: ids.length }
}
/** Returns the vehicles after one direction has changed. The other direction keeps its vehicle. */
function ridesOf(plan: PlanRow, direction: BoardingPlanBulkRequest['direction'], changed: number) {
  const vehicle = direction === 'off' ? plan.vehicle : changed
  const off = direction === 'off' ? changed : (plan.off_vehicle ?? plan.vehicle)
  return { vehicle, off_vehicle: off === vehicle ? null : off }
}

const routes: Subsystem = (on) => {
  on('GET /transport/vehicle/', (call) => call.rows(vehicles).rows.map(shownVehicle(call)))
  on('GET /transport/vehicle/{id}/', (call) => shownVehicle(call)(call.rows(vehicles).get(call.id)))
  const kept = ({ name, driver }: { name: string; driver?: string | null }) => ({
    name,
    ...(driver !== undefined && { driver: driver ? Number(driver) : null }),
  })
  on('POST /transport/vehicle/', (call) =>
    shownVehicle(call)(call.rows(vehicles).add({ driver: null, ...kept(call.body), description: '' })),
  )
  on('PUT /transport/vehicle/{id}/', (call) =>
    shownVehicle(call)(call.rows(vehicles).change(call.id, kept(call.body))),
  )
  on('DELETE /transport/vehicle/{id}/', (call) => call.rows(vehicles).remove(call.id))
  on('GET /transport/staff/', (call) => currentStaff(call).map(({ id, name }) => ({ id, name })))

  on('GET /transport/sessions/', (call) => {
    const vehicle = call.query.get('vehicle')
    return call
      .rows(runs)
      .rows.filter((run) => !vehicle || String(run.vehicle) === vehicle)
      .map((run) => ({ ...run, vehicle_name: nameOf(call, run.vehicle) }))
  })
  const run = (call: Call) => ({ ...call.body, vehicle: Number(call.body.vehicle) })
  on('POST /transport/sessions/', (call) => call.rows(runs).add({ ...run(call), is_active: true }))
  on('PATCH /transport/sessions/{id}/', (call) => call.rows(runs).change(call.id, run(call)))
  on('DELETE /transport/sessions/{id}/', (call) => call.rows(runs).remove(call.id))

  on('GET /transport/plan/', (call) => {
    const [member, vehicle] = [call.query.get('member'), call.query.get('related_vehicle')]
    return call
      .rows(plans)
      .rows.filter(
        (plan) =>
          (!member || String(plan.member_id) === member) &&
          (!vehicle || [plan.vehicle, plan.off_vehicle].map(String).includes(vehicle)),
      )
      .map(shownPlan(call))
  })
  on('POST /transport/plan/save_member/', (call) => {
    const member_id = Number(call.body.member_id)
    const week = call.body.plans as BoardingPlanWrite[]
    const own = call.rows(plans).rows.filter((plan) => plan.member_id === member_id)
    for (const { id, day } of own) if (!week.some((plan) => plan.day === day)) call.rows(plans).remove(id)
    // Update plans instead of replacing them: today's rides refer to them.
    for (const plan of week as Omit<PlanRow, 'id' | 'member_id'>[]) {
      const known = own.find(({ day }) => day === plan.day)
      if (known) Object.assign(known, plan)
      else call.rows(plans).add({ ...plan, member_id })
    }
  })
  on('POST /transport/plan/bulk/', changePlans)
  on('DELETE /transport/plan/{id}/', (call) => call.rows(plans).remove(call.id))
  on('GET /transport/member-plans/', (call) => {
    const weekOf = ridingWeeks(call)
    return call
      .rows(members)
      .rows.map(({ id, name, tel }) => ({ id, name, tel, transport_plan_map: weekOf(id) }))
      .filter(({ transport_plan_map }) => Object.keys(transport_plan_map).length)
  })

  on('GET /transport/dashboard/', day)
  on('POST /transport/boarding/{id}/', (call) => {
    const ride = rideToday(call)
    tellGuardians(call, ride.member_id, 'boarding')
    return Object.assign(ride, { boarding_time: call.world.now.toISOString(), sent_boarding_alert: true })
  })
  on('POST /transport/off/{id}/', (call) => {
    const ride = rideToday(call)
    tellGuardians(call, ride.member_id, 'off')
    return Object.assign(ride, {
      off_time: call.world.now.toISOString(),
      off_session_id: call.body?.session_id ?? null,
      sent_off_alert: true,
    })
  })
  on('DELETE /transport/boarding/{id}/cancel/', (call) =>
    Object.assign(rideToday(call), { boarding_time: null, sent_boarding_alert: false }),
  )
  on('DELETE /transport/off/{id}/cancel/', (call) =>
    Object.assign(rideToday(call), { off_time: null, off_session_id: null, sent_off_alert: false }),
  )
  on('GET /transport/record/', (call) =>
    call.rows(rides).rows.map(({ member_id, vehicle, ...ride }) => {
      const member = call.rows(members).rows.find(({ id }) => id === member_id)
      return {
        ...ride,
        member_name: member?.name ?? '',
        member_photo: member?.photo_url ?? '',
        vehicle_name: nameOf(call, vehicle),
      }
    }),
  )
}
export default routes
