import { onMounted, onScopeDispose, ref } from 'vue'

/** Follows whether lists take their phone layout: the window is narrower than 48 rem. */
export function useNarrowScreen() {
  // Paper is narrower, and yet a list prints as a table.
  const wide = window.matchMedia('print, (min-width: 48rem)')
  const isNarrow = ref(!wide.matches)
  const listeners = new AbortController()
  onMounted(() => {
    follow()
    wide.addEventListener('change', follow, { signal: listeners.signal })
    window.addEventListener('resize', follow, { signal: listeners.signal })
  })
  onScopeDispose(() => listeners.abort())
  return isNarrow

  function follow() {
    isNarrow.value = !wide.matches
  }
}
