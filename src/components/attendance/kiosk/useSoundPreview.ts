import { onScopeDispose, ref } from 'vue'
import { useNotifications } from '@/core/overlay/notifications'
import { attendanceSoundFiles, createAudioPlayer } from './audioPlayer'

type SoundKind = 'success' | 'error'

/** Plays one sound at a time as a preview in the settings. */
export function useSoundPreview(preset: () => string) {
  const notify = useNotifications()
  const player = createAudioPlayer()
  const playing = ref<SoundKind>()
  let turn = 0
  onScopeDispose(() => {
    stop()
    player.dispose()
  })
  return { playing, toggle, stop }

  function stop() {
    turn++
    playing.value = undefined
    player.stop()
  }

  async function toggle(kind: SoundKind) {
    const wasPlaying = playing.value === kind
    stop()
    if (wasPlaying) return
    const own = turn
    const finish = () => {
      if (turn === own) playing.value = undefined
    }
    playing.value = kind
    try {
      await player.play(attendanceSoundFiles(preset())[kind], finish)
    } catch {
      if (turn !== own) return
      finish()
      notify.error('효과음을 재생하지 못했습니다. 기기의 소리 설정을 확인해 주세요.')
    }
  }
}
