import { computed, ref, watch } from 'vue'
import { useTimeoutFn } from '@vueuse/core'
import { TYPING_PAUSE } from '../useSearchText'

/** The typed search text, and the one applied to the list after a pause in typing. */
export function useTableSearch(onType: () => void) {
  const typedSearch = ref('')
  const appliedSearch = ref('')
  const searchQuery = computed({ get: () => typedSearch.value, set: type })
  const searchPending = computed(() => typedSearch.value !== appliedSearch.value)

  const pause = useTimeoutFn(applySearch, TYPING_PAUSE, { immediate: false })
  // A text that is restored, not typed, applies immediately.
  watch(typedSearch, () => pause.isPending.value || applySearch(), { flush: 'sync' })

  return { typedSearch, appliedSearch, searchQuery, searchPending, applySearch, clearSearch }

  function type(text: string) {
    if (text === typedSearch.value) return
    onType()
    pause.start()
    typedSearch.value = text
  }

  function applySearch() {
    pause.stop()
    appliedSearch.value = typedSearch.value
  }

  function clearSearch() {
    type('')
    applySearch()
  }
}
