import { computed, ref, watch } from 'vue'

/** Draws a list of heavy items a few per frame, so that the first show at once and the page stays responsive. */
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
