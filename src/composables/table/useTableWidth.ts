import { computed, onMounted, onUnmounted, ref, type Ref } from 'vue'

/** Attributes of a table's container: whether the table is wider than it, and the height that its sticky header needs then. */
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
