import { onBeforeUnmount, ref } from 'vue'
import { createAlarm } from '../alarm'

/** The sound at the end of a timer, which users can switch off. */
export function useAlarmSound() {
  const alarm = createAlarm()
  const isOn = ref(true)
  const error = ref('')
  let newest = 0
  onBeforeUnmount(() => {
    newest++
    alarm.dispose()
  })
  return { isOn, error, prepare, ring, silence, toggle }

  /** Call only in the handler of a user's action: browsers block sound otherwise. */
  async function prepare({ plays = false } = {}) {
    const mine = ++newest
    const isCurrent = () => mine === newest && isOn.value
    error.value = ''
    try {
      await alarm.prepare()
      if (plays && isCurrent()) alarm.play()
    } catch {
      if (isCurrent())
        error.value =
          '소리를 사용할 수 없습니다. 기기 음량과 브라우저 설정을 확인해 주세요. 시간은 계속 측정됩니다.'
    }
  }

  function ring() {
    if (!isOn.value) return
    try {
      alarm.play()
    } catch {
      error.value = '종료 소리를 재생하지 못했습니다. 기기 음량과 소리 설정을 확인해 주세요.'
    }
  }

  function silence() {
    newest++
    error.value = ''
    alarm.stop()
  }

  function toggle() {
    isOn.value = !isOn.value
    silence()
    if (isOn.value) void prepare()
  }
}
