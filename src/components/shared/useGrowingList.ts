import { computed, ref, watch } from 'vue'
import { useEventListener } from '@vueuse/core'

const ROWS = 100
/** Distance from the end, in pixels, at which more is drawn: about one quick turn of the wheel. */
const AHEAD = 600

/** Draws a long list in parts, so that it opens quickly: more items are added when the user scrolls near the end. */
export function useGrowingList<Item>(
  items: () => Item[],
  scroller: () => HTMLElement | null | undefined,
  /** Number of items added at a time. Use fewer if an item is larger than a row. */
  step = ROWS,
  /** Identifies the list's subject. When it changes, the list is cut to twice `step` items. */
  about: () => unknown = () => '',
) {
  const size = ref(step)
  watch(scroller, () => (size.value = step))
  watch(about, () => (size.value = Math.min(size.value, 2 * step)))
  useEventListener(scroller, 'scroll', grow, { passive: true })
  // A tall window may already show the end, and then no scroll event follows.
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
