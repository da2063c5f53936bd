import { onMounted, ref } from 'vue'
import { afterPicture } from '@/utils/afterPicture'

/** True once the browser has shown a component for the first time: what lies below the window's edge can wait for that. */
export function useSeenOnce() {
  const isSeen = ref(false)
  onMounted(async () => {
    await afterPicture()
    isSeen.value = true
  })
  return isSeen
}
