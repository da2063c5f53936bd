import { computed, ref, watch, type Ref } from 'vue'
import { useRoute } from 'vue-router'
import { currentAccount } from '@/core/session/authSession'
import { canAccessRoute, routeStaffAccessRule, useStaffAccess } from '@/core/center/staffAccess'

/**
 * Whether the screen on the route may show. A screen that was allowed stays alive behind the wall while the permissions are
 * read again or could not be read, so that half-written input survives; only an answer that denies it ends it.
 */
export function useScreenAccess(center: Ref<string>) {
  const route = useRoute()
  const access = useStaffAccess(center)
  const isAllowed = computed(
    () =>
      !access.employee.value ||
      !!routeStaffAccessRule(route).public ||
      (access.ready.value && canAccessRoute(access.data.value, route)),
  )
  const isDenied = computed(() => (access.ready.value || access.isRefused.value) && !isAllowed.value)

  const place = computed(() => JSON.stringify([route.path, center.value, currentAccount()]))
  const allowedPlace = ref('')
  watch(
    [isAllowed, isDenied, place],
    () => {
      if (isAllowed.value) allowedPlace.value = place.value
      else if (isDenied.value) allowedPlace.value = ''
    },
    { immediate: true, flush: 'sync' },
  )
  const isAlive = computed(() => isAllowed.value || allowedPlace.value === place.value)
  return {
    isAllowed,
    isAlive,
    loading: access.loading,
    error: access.error,
    retry: () => access.refresh(true),
  }
}
