import { shallowRef } from 'vue'
import {
  changeBoardingPlans,
  listVehicleBoardingPlans,
  readPlan,
  type ReadPlan,
  type TransportKey,
  type TransportSession,
  type TransportSessionBody,
} from '@/api/transport'
import { useDistinctNames } from '@/composables/useDistinctNames'
import { readIfPossible } from '@/core/readIfPossible'
import { WEEKDAYS } from '@/utils/dates'
import { keyOf, minuteOfDay, planSessionKey, takesAt } from './transportDay'

/** Finds the riders who are affected when the time of a boarding run changes. Finds nobody if they can't be loaded. */
export function useRunRiders(
  center: string,
  vehicle: () => TransportKey,
  runs: () => readonly TransportSession[],
) {
  const plans = shallowRef<ReadPlan[]>([])
  const distinctName = useDistinctNames(plans, ({ member_id: id, member_name: name }) => ({ id, name }))
  let loading: Promise<unknown> | undefined
  return { load, untimely, keepOn }

  function load() {
    plans.value = []
    loading = readIfPossible(async (signal) => {
      const listed = await listVehicleBoardingPlans(center, vehicle(), signal)
      plans.value = listed.map(readPlan).filter(({ vehicle_id }) => String(vehicle_id) === String(vehicle()))
    })
  }

  /** Names the riders whose own time doesn't fit the new time of the run. */
  function untimely(run: TransportSession, changed: TransportSessionBody) {
    const [before, now] = [run, changed].map(({ start_time }) => minuteOfDay(start_time))
    if (before === now) return []
    const riders = ridersOf(run).filter(({ boarding_time }) => {
      const own = minuteOfDay(boarding_time)
      return own !== undefined && !takesAt(changed, own)
    })
    return [...new Set(riders.map(distinctName))]
  }

  /**
   * Assigns the run to riders who belonged to it only by their time: otherwise they would disappear from the
   * driver's list.
   */
  async function keepOn(run: TransportSession, changed: TransportSessionBody) {
    await loading
    const staying = ridersOf(
      run,
      runs().map((one) => (one.id === run.id ? { ...one, ...changed } : one)),
    )
    const leaving = ridersOf(run).filter((plan) => !staying.includes(plan))
    for (const day of WEEKDAYS) {
      const ids = leaving.flatMap((plan) => (plan.day === day && plan.id) || [])
      if (ids.length)
        await changeBoardingPlans(center, {
          ids,
          action: 'session',
          day,
          scope_vehicle: String(vehicle()),
          direction: 'boarding',
          value: run.id,
        })
    }
  }

  function ridersOf({ id }: TransportSession, sessions = runs()) {
    return plans.value.filter((plan) => planSessionKey(plan, sessions, 'boarding') === keyOf(id))
  }
}
