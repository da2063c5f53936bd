import { watch } from 'vue'
import type { Router } from 'vue-router'
import { resolveActiveCenter } from '@/core/center/activeCenter'
import { goBehindLock, isAttendanceLocked, lockChangesElsewhere } from '@/core/center/attendanceLock'
import { accessTokenCopy } from '@/core/session/authSession'
import { coveringLock } from '@/core/session/sessionPause'
import { useUserStore } from '@/core/session/userStore'
import { lockBefore } from './guard'

/** A kiosk launched in another window covers the screens that are open in this one, too. */
export function followAttendanceLock(router: Router) {
  watch(lockChangesElsewhere, () => {
    const user = useUserStore()
    const { value: route } = router.currentRoute
    const locked = user.isLoggedIn && lockBefore(route, resolveActiveCenter(user))
    if (locked) void goBehindLock(router, locked, route.fullPath)
  })
  // Opened by the PIN, in whichever window, or by a sign-in; after a sign-out nothing lies beneath it any more.
  watch(
    () => !!accessTokenCopy.value && isAttendanceLocked(coveringLock.value),
    (isLocked) => isLocked || (coveringLock.value = ''),
  )
}
