import { computed, ref, watch } from 'vue'

/** Draws a list of heavy parts a few at a time, so that the first are there at once and the page never stands still. */
export function useGradualList<Item>(items: () => Item[], step = 1) {
  const size = ref(step)
  watch(
    [size, () => items().length],
    ([drawn, length]) => {
      if (drawn < length) requestAnimationFrame(() => (size.value = drawn + step))
    },
    { immediate: true },
  )
  return computed(() => items().slice(0, size.value))
}
