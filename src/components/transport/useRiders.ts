import { computed } from 'vue'
import type { DayPlan, TransportKey } from '@/api/transport'
import { useDistinctNames } from '@/composables/useDistinctNames'
import { withRider } from './transportDay'

/** Returns the riders of a day. Riders with the same name get an addition that tells them apart. */
export function useRiders(plans: () => readonly DayPlan[], vehicle: () => TransportKey | undefined) {
  const riders = computed(() => plans().map((plan) => withRider(plan, vehicle())))
  const distinctName = useDistinctNames(riders, ({ member: { id, name } }) => ({ id, name }))
  return computed(() =>
    riders.value.map((plan) => ({ ...plan, member: { ...plan.member, name: distinctName(plan) } })),
  )
}
