import { onScopeDispose, ref, watch } from 'vue'
import { useRouter } from 'vue-router'
import { useEventListener, useTimeoutFn } from '@vueuse/core'
import { readAttendanceLock, setUserAttendanceLocked } from '@/core/center/attendanceLock'
import { announceKiosk } from '@/core/center/runningKiosk'
import { useNotifications } from '@/core/overlay/notifications'
import { useUserStore } from '@/core/session/userStore'
import { hasUserAttendancePin, verifyUserAttendancePin } from './attendancePin'
import { createCardScanReader } from './cardScanReader'

const CLOSING_MS = 250
const LEAVING_MS = 1_000
/** Time after which an unused PIN prompt closes, so that the next child can check in. */
const ASKING_MS = 20_000

/** Ends a kiosk with the PIN that was set at its start. */
export function useKioskExit(center: string, lesson: string, refused: () => void) {
  const router = useRouter()
  const notify = useNotifications()
  const isAsking = ref(false)
  const pin = ref('')
  const error = ref('')
  const isLeaving = ref(false)
  let isChecking = false
  let isGone = false
  onScopeDispose(() => (isGone = true))
  onScopeDispose(announceKiosk())
  // Leave the kiosk after a sign-out, as it could record nothing. Signing in removes its lock, so it must be started again.
  const user = useUserStore()
  const lessons = router.resolve({ name: 'LessonList', params: { code: center } }).path
  watch(
    () => user.isLoggedIn,
    (isSignedIn) =>
      isSignedIn || void router.replace({ path: '/login', query: { next: lessons, kiosk: 'ended' } }),
  )

  const patience = useTimeoutFn(() => (isAsking.value = false), ASKING_MS, { immediate: false })
  watch([isAsking, pin], () => (isAsking.value ? patience.start() : patience.stop()))
  const reader = createCardScanReader()
  let isCard = false
  useEventListener(window, 'keydown', ({ key, timeStamp }) => (isCard = !!reader.read(key, timeStamp)), true)

  return { isAsking, pin, error, isLeaving, ask, confirm, leaveOnceClosed }

  async function ask() {
    if (isLeaving.value || isAsking.value || isChecking) return
    isChecking = true
    const hasPin = await hasUserAttendancePin(center, await guardedLesson())
    isChecking = false
    if (isGone) return
    if (!hasPin) return open()
    pin.value = error.value = ''
    isCard = false
    isAsking.value = true
  }

  async function confirm() {
    if (isChecking || !isAsking.value) return
    error.value = ''
    const wasCard = isCard
    isChecking = true
    const outcome = await verifyUserAttendancePin(center, await guardedLesson(), pin.value)
    isChecking = false
    if (isGone || !isAsking.value) return
    if (outcome === 'mismatch') {
      // The card belongs to a child who wants to check in: close the PIN prompt, so that the next scan is recorded.
      if (wasCard) isAsking.value = false
      else error.value = 'PIN이 일치하지 않습니다.'
      return refused()
    }
    isLeaving.value = true
    setUserAttendanceLocked(center, false)
    isAsking.value = false
  }

  /**
   * Returns the lesson whose PIN ends the kiosk. The lock may belong to another lesson's kiosk, and opening the URL of a
   * lesson without a PIN must not remove it.
   */
  async function guardedLesson() {
    const lock = readAttendanceLock(center)
    const locked = (lock?.locked && lock.lessonId) || lesson
    return (await hasUserAttendancePin(center, locked)) ? locked : lesson
  }

  function leaveOnceClosed() {
    if (isLeaving.value && !isAsking.value) leave()
  }

  function open() {
    setUserAttendanceLocked(center, false)
    leave()
  }

  /** Leaves the kiosk once, even if pressed repeatedly. If the page is still open after a moment, the user can try again. */
  function leave() {
    isLeaving.value = true
    setTimeout(() => (isLeaving.value = false), LEAVING_MS)
    if (window.opener) {
      window.close()
      setTimeout(tellOpen, CLOSING_MS)
    } else if (router.options.history.state.back) router.back()
    else toDashboard()
  }

  function tellOpen() {
    if (document.hidden) return
    notify.info('이 창은 자동으로 닫을 수 없습니다. 탭을 직접 닫아 주세요.', { timeout: 3_000 })
    toDashboard()
  }

  function toDashboard() {
    void router.replace({ name: 'Dashboard', params: { code: center } })
  }
}
