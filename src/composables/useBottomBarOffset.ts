import { computed, onMounted, onScopeDispose, ref } from 'vue'
import { useEventListener } from '@vueuse/core'

/** Keeps content and floating elements clear of the bottom navigation bar while that bar lies over the page. */
export function useBottomBarOffset({ gapPx = 4 }: { gapPx?: number } = {}) {
  const fixedNavBarPx = ref(0)
  const bottomStyle = computed(() => ({ bottom: `${fixedNavBarPx.value + gapPx}px` }))
  const contentBottomStyle = computed(() => ({ paddingBottom: `${fixedNavBarPx.value}px` }))

  let settled: ReturnType<typeof setTimeout> | undefined
  onMounted(() => {
    measure()
    settled = setTimeout(measure, 50)
  })
  useEventListener(window, 'resize', measure)
  onScopeDispose(() => clearTimeout(settled))
  return { fixedNavBarPx, measure, bottomStyle, contentBottomStyle }

  function measure() {
    const bar = document.querySelector('.nm-bottombar')
    const fixed = bar && getComputedStyle(bar).position === 'fixed'
    fixedNavBarPx.value = fixed ? Math.max(0, bar.getBoundingClientRect().height) : 0
  }
}
