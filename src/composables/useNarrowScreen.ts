import { onMounted, ref } from 'vue'
import { useEventListener } from '@vueuse/core'

/** Follows whether lists take their phone layout: the window is narrower than 48 rem. */
export function useNarrowScreen() {
  // `screen` excludes printing: paper is narrower, but lists are printed as tables.
  const narrow = window.matchMedia('screen and (max-width: 47.98rem)')
  const isNarrow = ref(narrow.matches)
  onMounted(follow)
  useEventListener(narrow, 'change', follow)
  useEventListener(window, 'resize', follow)
  return isNarrow

  function follow() {
    isNarrow.value = narrow.matches
  }
}
