import { watch } from 'vue'
import type { Router } from 'vue-router'
import { resolveActiveCenter } from '@/core/center/activeCenter'
import { lockChangesElsewhere } from '@/core/center/attendanceLock'
import { useUserStore } from '@/core/session/userStore'
import { lockPageInstead } from './guard'

/** A kiosk launched in another window covers the screens that are open in this one, too. */
export function followAttendanceLock(router: Router) {
  watch(lockChangesElsewhere, () => {
    const user = useUserStore()
    const lockPage = user.isLoggedIn && lockPageInstead(router.currentRoute.value, resolveActiveCenter(user))
    if (lockPage) void router.replace(lockPage)
  })
}
