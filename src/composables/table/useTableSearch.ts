import { computed, onScopeDispose, ref, watch } from 'vue'
import { TYPING_PAUSE } from '../useSearchText'

/** The text in a list's search field, and the one that the list follows once the user pauses. */
export function useTableSearch(onType: () => void) {
  const typedSearch = ref('')
  const appliedSearch = ref('')
  const searchQuery = computed({ get: () => typedSearch.value, set: type })
  const searchPending = computed(() => typedSearch.value !== appliedSearch.value)

  let timer: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => clearTimeout(timer))
  // A remembered text is nobody's typing: it applies at once.
  watch(typedSearch, () => timer === undefined && applySearch(), { flush: 'sync' })

  return { typedSearch, appliedSearch, searchQuery, searchPending, applySearch, clearSearch }

  function type(text: string) {
    if (text === typedSearch.value) return
    onType()
    clearTimeout(timer)
    timer = setTimeout(applySearch, TYPING_PAUSE)
    typedSearch.value = text
  }

  function applySearch() {
    clearTimeout(timer)
    timer = undefined
    appliedSearch.value = typedSearch.value
  }

  function clearSearch() {
    type('')
    applySearch()
  }
}
