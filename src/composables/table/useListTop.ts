import { watch, type Ref } from 'vue'
import { scrollerOf } from '@/utils/scrollerOf'

/** A list whose rows come anew stands at its top: who turned a long page would otherwise find people from its end on. */
export function useListTop(list: Ref<HTMLElement | null>, rows: () => unknown[]) {
  watch(rows, () => list.value && showTop(list.value), { flush: 'post' })
}

function showTop(list: HTMLElement) {
  const top = scrollerOf(list.parentElement)?.getBoundingClientRect().top ?? 0
  if (list.getBoundingClientRect().top < top) list.scrollIntoView({ block: 'start', inline: 'nearest' })
}
