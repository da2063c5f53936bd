import { onScopeDispose } from 'vue'
import { attendanceSoundFiles, createAudioPlayer, type AttendancePreferences } from './audioPlayer'

/** Plays the kiosk's sounds. If a device can't play them, the kiosk works without. */
export function useKioskSounds(preferences: () => AttendancePreferences) {
  const player = createAudioPlayer()
  const files = () => attendanceSoundFiles(preferences().soundPreset)
  const isOn = () => preferences().soundEnabled
  if (isOn()) void player.prepare(Object.values(files()))
  onScopeDispose(player.dispose)

  return {
    unlock: () => void (isOn() && player.unlock().catch(() => {})),
    play: (kind: 'success' | 'error') => void (isOn() && player.play(files()[kind]).catch(() => {})),
    stop: player.stop,
  }
}
export type KioskSounds = ReturnType<typeof useKioskSounds>
