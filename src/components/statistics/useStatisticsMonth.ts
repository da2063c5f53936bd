import { computed, ref, watch } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { useThisMonth } from '@/composables/useToday'
import { isReportMonth } from './monthlyFigures'

/** The month on screen, kept in the address as `?month=2026-03`. It may be invalid, as users can type it. */
export function useStatisticsMonth() {
  const route = useRoute()
  const router = useRouter()
  const ownPath = route.path
  const latest = useThisMonth()
  const shown = ref(monthInAddress())
  const month = computed({ get: () => shown.value, set: pick })
  const isValid = computed(() => isReportMonth(shown.value, latest.value))

  // Ignores the address of the next page while this one is being left.
  watch(
    () => (route.path === ownPath ? monthInAddress() : undefined),
    (found) => found !== undefined && (shown.value = found),
  )
  return { month, latest, isValid }

  function monthInAddress() {
    const { month: text } = route.query
    return typeof text === 'string' ? text : latest.value
  }

  function pick(value: string) {
    shown.value = value
    if (isValid.value && value !== route.query.month)
      void router.replace({ query: { ...route.query, month: value }, hash: route.hash })
  }
}
