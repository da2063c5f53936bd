import { onBeforeUnmount, onMounted } from 'vue'

/** Makes the frame fill the window, so that only its page area scrolls. */
export function useFixedFrame() {
  const locked = [document.documentElement, document.body]
  onMounted(() => locked.forEach((element) => element.classList.add('nm-layout-lock')))
  onBeforeUnmount(() => locked.forEach((element) => element.classList.remove('nm-layout-lock')))
}
