import { computed } from 'vue'
import type { DayPlan, TransportKey } from '@/api/transport'
import { useNamesakes } from '@/composables/useNamesakes'
import { withRider } from './transportDay'

/** Returns the riders of a day. Riders with the same name get an addition that tells them apart. */
export function useRiders(plans: () => readonly DayPlan[], vehicle: () => TransportKey | undefined) {
  const riders = computed(() => plans().map((plan) => withRider(plan, vehicle())))
  const called = useNamesakes(riders, ({ member: { id, name } }) => ({ id, name }))
  return computed(() =>
    riders.value.map((plan) => ({ ...plan, member: { ...plan.member, name: called(plan) } })),
  )
}
