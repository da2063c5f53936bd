import { onMounted, ref } from 'vue'
import { afterPaint } from '@/utils/afterPaint'

/** Becomes `true` once the browser has drawn the component. Content below the window's edge can wait for that. */
export function useFirstPaint() {
  const isSeen = ref(false)
  onMounted(async () => {
    await afterPaint()
    isSeen.value = true
  })
  return isSeen
}
