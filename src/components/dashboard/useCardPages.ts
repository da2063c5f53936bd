import { computed, ref, toValue, watch, type MaybeRefOrGetter } from 'vue'

/** Divides a card's list into pages. The page number is corrected when the list gets shorter. */
export function useCardPages<Item>(items: MaybeRefOrGetter<readonly Item[]>, size: number) {
  const page = ref(1)
  const pages = computed(() => Math.max(1, Math.ceil(toValue(items).length / size)))
  watch(
    () => toValue(items).length,
    () => (page.value = Math.min(page.value, pages.value)),
  )
  const shown = computed(() => toValue(items).slice((page.value - 1) * size, page.value * size))
  return { page, pages, shown }
}
