import { computed, ref, watch, type Ref } from 'vue'
import { useRoute } from 'vue-router'
import { currentAccount } from '@/core/session/authSession'
import { canAccessRoute, routeStaffAccessRule, useStaffAccess } from '@/core/center/staffAccess'

/**
 * Returns whether the screen of the route may be shown. A screen that was allowed is only hidden while the
 * permissions load again or can't be loaded, so that unsaved input survives. It is removed once the server
 * denies access.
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
