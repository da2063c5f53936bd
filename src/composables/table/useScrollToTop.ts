import { watch, type Ref } from 'vue'
import { scrollerOf } from '@/utils/scrollerOf'

/**
 * Scrolls to the top of a list when it shows another page or order. Otherwise people would see the end of the
 * new rows first.
 */
export function useScrollToTop(list: Ref<HTMLElement | null>, rows: () => unknown[]) {
  watch(rows, () => list.value && showTop(list.value), { flush: 'post' })
}

function showTop(list: HTMLElement) {
  const top = scrollerOf(list.parentElement)?.getBoundingClientRect().top ?? 0
  if (list.getBoundingClientRect().top < top) list.scrollIntoView({ block: 'start', inline: 'nearest' })
}
