import { onMounted, onScopeDispose, ref } from 'vue'

/** Follows whether lists take their phone layout: the window is narrower than 48 rem. */
export function useNarrowScreen() {
  // Paper is narrower, and yet a list prints as a table.
  const narrow = window.matchMedia('screen and (max-width: 47.98rem)')
  const isNarrow = ref(narrow.matches)
  const listeners = new AbortController()
  onMounted(() => {
    follow()
    narrow.addEventListener('change', follow, { signal: listeners.signal })
    window.addEventListener('resize', follow, { signal: listeners.signal })
  })
  onScopeDispose(() => listeners.abort())
  return isNarrow

  function follow() {
    isNarrow.value = narrow.matches
  }
}
