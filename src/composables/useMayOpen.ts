import type { MaybeRefOrGetter } from 'vue'
import { useRouter, type RouteLocationRaw } from 'vue-router'
import { useStaffAccess } from '@/core/center/staffAccess'
import { useUserStore } from '@/core/session/userStore'
import { useCenter } from './useCenter'

/** Returns a function that tells whether the account may open a screen. Don't show links to screens that would refuse it. */
export function useMayOpen(center: MaybeRefOrGetter<string> = useCenter()) {
  const router = useRouter()
  const user = useUserStore()
  const access = useStaffAccess(center)

  return (to: RouteLocationRaw) => {
    const asked = router.resolve(to)
    const redirect = asked.matched.at(-1)?.redirect
    const screen =
      typeof redirect === 'function' ? router.resolve(redirect(asked as never, asked as never)) : asked
    return (
      access.mayOpen(screen) &&
      (!screen.meta.platformAdmin || user.userInfo?.can_manage_platform_notices === true)
    )
  }
}
