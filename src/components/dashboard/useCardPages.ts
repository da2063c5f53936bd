import { computed, ref, toValue, watch, type MaybeRefOrGetter } from 'vue'

/** The few lines of a list that a card shows at a time; a list that got shorter never leaves an empty page. */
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
