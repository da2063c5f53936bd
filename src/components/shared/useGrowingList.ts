import { computed, ref, watch } from 'vue'
import { useEventListener } from '@vueuse/core'

const ROWS = 100
/** In pixels: about what a quick turn of the wheel covers. */
const AHEAD = 600

/** Draws a long list piece by piece, so that a thousand people open as quickly as a hundred: more when its end comes near. */
export function useGrowingList<Item>(
  items: () => Item[],
  scroller: () => HTMLElement | null | undefined,
  /** Fewer where each item is more than a row. */
  step = ROWS,
  /** What the list is about: another one begins near its top again, with what stood there kept on the page. */
  about: () => unknown = () => '',
) {
  const size = ref(step)
  watch(scroller, () => (size.value = step))
  watch(about, () => (size.value = Math.min(size.value, 2 * step)))
  useEventListener(scroller, 'scroll', grow, { passive: true })
  // A tall window may show the end already, and then nothing would scroll.
  watch([scroller, size, () => items().length], () => requestAnimationFrame(fill), {
    flush: 'post',
    immediate: true,
  })
  return computed(() => items().slice(0, size.value))

  function fill() {
    if (scroller()?.clientHeight) grow()
  }
  function grow() {
    const { scrollTop = 0, clientHeight = 0, scrollHeight = 0 } = scroller() ?? {}
    if (scrollTop + clientHeight + AHEAD > scrollHeight && size.value < items().length) size.value += step
  }
}
