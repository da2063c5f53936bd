import { computed } from 'vue'
import type { DayPlan, TransportKey } from '@/api/transport'
import { useNamesakes } from '@/composables/useNamesakes'
import { withRider } from './transportDay'

/** The riders of a day, whichever way the answer names them. Of two with one name each is told by more than that. */
export function useRiders(plans: () => readonly DayPlan[], vehicle: () => TransportKey | undefined) {
  const riders = computed(() => plans().map((plan) => withRider(plan, vehicle())))
  const called = useNamesakes(riders, ({ member: { id, name } }) => ({ id, name }))
  return computed(() =>
    riders.value.map((plan) => ({ ...plan, member: { ...plan.member, name: called(plan) } })),
  )
}
