import { onMounted, ref } from 'vue'
import { afterPicture } from '@/utils/afterPicture'

/** Becomes `true` once the browser has drawn the component. Content below the window's edge can wait for that. */
export function useSeenOnce() {
  const isSeen = ref(false)
  onMounted(async () => {
    await afterPicture()
    isSeen.value = true
  })
  return isSeen
}
