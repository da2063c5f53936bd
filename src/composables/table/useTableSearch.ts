import { computed, ref, watch } from 'vue'
import { useTimeoutFn } from '@vueuse/core'
import { TYPING_PAUSE } from '../useSearchText'

/** The text in a list's search field, and the one that the list follows once the user pauses. */
export function useTableSearch(onType: () => void) {
  const typedSearch = ref('')
  const appliedSearch = ref('')
  const searchQuery = computed({ get: () => typedSearch.value, set: type })
  const searchPending = computed(() => typedSearch.value !== appliedSearch.value)

  const pause = useTimeoutFn(applySearch, TYPING_PAUSE, { immediate: false })
  // A text that the list puts back itself, as for the way back, applies without a pause.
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
