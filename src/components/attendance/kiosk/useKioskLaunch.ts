import { nextTick } from 'vue'
import { useRouter } from 'vue-router'
import { changeLesson } from '@/api/lessons'
import { useWrite } from '@/composables/useWrite'
import { openLockPage, startAttendanceLock } from '@/core/center/attendanceLock'
import { useNotifications } from '@/core/overlay/notifications'
import { ClientError } from '@/utils/clientError'
import { createUserAttendancePin, saveUserAttendancePin } from './attendancePin'
import { saveAttendancePreferences, type AttendancePreferences } from './attendancePreferences'
import { openKioskWindow, rememberLastKiosk } from './kioskWindow'

/** Settings for starting a kiosk. */
export interface KioskSettings extends AttendancePreferences {
  /** 4 to 8 digits. */
  pin: string
  /** Minutes after an arrival during which the lesson accepts no departure, on all devices. Missing if it wasn't changed. */
  quick_leave_min_minutes?: number
}

const FAILURE = '번호입력 출결 설정을 저장하지 못했습니다. 현재 설정을 다시 확인해 주세요.'
/** Window width in pixels from which the kiosk opens in its own window and this one shows the lock page. */
const ROOM_FOR_TWO = 768

/**
 * Starts a lesson's check-in kiosk on this device. `reading` identifies the loaded lesson list: results for an older list are
 * ignored.
 */
export function useKioskLaunch(center: string, reading: () => unknown) {
  const router = useRouter()
  const notify = useNotifications()
  const { busy, run } = useWrite(FAILURE, { owner: reading, tell: () => notify.error(FAILURE) })
  return { busy, launch }

  /** `saved` receives the lesson's new `quick_leave_min_minutes`. `stored` is called just before the kiosk opens. */
  async function launch(
    lesson: string | number,
    settings: KioskSettings,
    { saved, stored }: { saved: (minutes: number) => void; stored: () => void },
  ) {
    const started = reading()
    let address = ''
    const isReady = await run(async () => {
      const { quick_leave_min_minutes: minutes } = settings
      const pin = await createUserAttendancePin(settings.pin)
      if (minutes !== undefined) await changeLesson(center, lesson, { quick_leave_min_minutes: minutes })
      if (reading() !== started) return
      if (minutes !== undefined) saved(minutes)
      saveUserAttendancePin(center, lesson, pin)
      if (!saveAttendancePreferences(center, settings)) throw new ClientError(FAILURE)
      address = addressOf(lesson, settings)
      rememberLastKiosk(center, address)
      startAttendanceLock(center, { lessonId: lesson, url: address })
    })
    if (!isReady) return
    stored()
    // Let the settings dialog close first: the lock must not treat it as unsaved input.
    await nextTick()
    if (window.innerWidth >= ROOM_FOR_TWO && openKioskWindow(router, address))
      await openLockPage(router, center)
    else await router.push(address)
  }

  function addressOf(lesson: string | number, settings: KioskSettings) {
    const { mode, fullscreen, soundEnabled, soundPreset, skin } = settings
    const query = {
      mode,
      fullscreen: fullscreen ? '1' : '0',
      sound: soundEnabled ? '1' : '0',
      soundPreset,
      skin,
      lock: '1',
      remember: '1',
    }
    return router.resolve({ name: 'LessonUserAttendance', params: { code: center, id: lesson }, query })
      .fullPath
  }
}
