import { computed, onMounted, onUnmounted, ref, type Ref } from 'vue'

/**
 * Attributes of a table's container. They mark a table that is wider than the container, and pass the
 * container's height to the styles of the sticky header.
 */
export function useTableWidth(box: Readonly<Ref<HTMLElement | null>>) {
  const isWide = ref(false)
  const height = ref(0)
  const sizes = new ResizeObserver(() => {
    isWide.value = box.value!.firstElementChild!.scrollWidth > box.value!.clientWidth + 1
    height.value = box.value!.offsetHeight
  })
  onMounted(() => {
    sizes.observe(box.value!)
    sizes.observe(box.value!.firstElementChild!)
  })
  onUnmounted(() => sizes.disconnect())
  return computed(() => ({
    'data-wide': isWide.value,
    style: isWide.value ? { '--list-height': `${height.value}px` } : undefined,
  }))
}
