import { computed, type Ref } from 'vue'
import { listVehicleBoardingPlans, readVehicle } from '@/api/transport'
import { useCenter } from '@/composables/useCenter'
import { useLoad } from '@/composables/useLoad'
import { normalizeVehiclePlans } from './vehiclePlans'

/** Loads a vehicle and its riders on one weekday. */
export function useVehiclePlans(id: () => string, day: Ref<string>) {
  const center = useCenter()
  const vehicle = useLoad({
    key: id,
    read: (key, signal) => readVehicle(center, key, signal),
    failure: '차량 정보를 불러오지 못했습니다.',
  })
  const plans = useLoad({
    key: id,
    read: (key, signal) => listVehicleBoardingPlans(center, key, signal),
    failure: '탑승 계획을 불러오지 못했습니다.',
  })
  const ofVehicle = computed(() =>
    normalizeVehiclePlans(plans.data.value ?? [], { id: id(), name: vehicle.data.value?.name }),
  )
  const rows = computed(() => ofVehicle.value.filter((plan) => plan.day === day.value))
  const source = {
    rows,
    /** Changes with the vehicle and the day, which clears the selection. */
    queryKey: computed(() => `${id()}:${day.value}`),
    loading: computed(() => vehicle.loading.value || plans.loading.value),
    error: computed(() => vehicle.error.value || plans.error.value),
    reload,
  }
  return { vehicle: vehicle.data, source, reload, reloadPlans: plans.reload }

  function reload() {
    void vehicle.reload()
    void plans.reload()
  }
}
