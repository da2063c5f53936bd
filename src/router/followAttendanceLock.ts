import { watch } from 'vue'
import type { Router } from 'vue-router'
import { resolveActiveCenter } from '@/core/center/activeCenter'
import { openLockPage, isAttendanceLocked, lockChangesElsewhere } from '@/core/center/attendanceLock'
import { accessTokenCopy } from '@/core/session/authSession'
import { coveringLock } from '@/core/session/sessionPause'
import { useUserStore } from '@/core/session/userStore'
import { lockBefore } from './guard'

/** Locks the screens of this window, too, when a kiosk starts in another one. */
export function followAttendanceLock(router: Router) {
  watch(lockChangesElsewhere, () => {
    const user = useUserStore()
    const { value: route } = router.currentRoute
    const locked = user.isLoggedIn && lockBefore(route, resolveActiveCenter(user))
    if (locked) void openLockPage(router, locked, route.fullPath)
  })
  // Uncover the page when the PIN was entered in any window, and after a sign-in or sign-out.
  watch(
    () => !!accessTokenCopy.value && isAttendanceLocked(coveringLock.value),
    (isLocked) => isLocked || (coveringLock.value = ''),
  )
}
