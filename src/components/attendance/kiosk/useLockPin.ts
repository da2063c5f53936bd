import { ref, watch } from 'vue'
import { readAttendanceLock, setUserAttendanceLocked } from '@/core/center/attendanceLock'
import { verifyUserAttendancePin } from './attendancePin'

const REFUSALS = { none: '관리자 PIN을 확인할 수 없습니다.', mismatch: 'PIN이 일치하지 않습니다.' }

/** Unlocks the screens behind a running kiosk with the PIN that was set when it was started. */
export function useLockPin(center: string) {
  const pin = ref('')
  const error = ref('')
  watch(pin, () => (error.value = ''))
  const refuse = (text: string) => void (error.value = text)
  return { pin, error, refuse, unlock }

  async function unlock() {
    const entered = pin.value
    const lesson = readAttendanceLock(center)?.lessonId
    error.value = ''
    if (!entered) return refuse('관리자 PIN을 입력해 주세요.')
    if (!lesson) return refuse('출결 정보를 확인할 수 없습니다.')
    const outcome = await verifyUserAttendancePin(center, lesson, entered)
    // The input has changed meanwhile, or another kiosk has started.
    if (pin.value !== entered || readAttendanceLock(center)?.lessonId !== lesson) return
    if (outcome !== 'match') return refuse(REFUSALS[outcome])
    setUserAttendanceLocked(center, false)
  }
}
