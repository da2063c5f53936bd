import { computed, ref, watch } from 'vue'
import { currentAccount } from '@/core/session/authSession'
import { useCenter } from '../useCenter'
import { useNarrowScreen } from '../useNarrowScreen'

type CollectionView = 'list' | 'gallery'
const isView = (value: unknown): value is CollectionView => value === 'list' || value === 'gallery'

/** The user's choice between list and gallery, kept per list and centre in this browser. Phones always see the gallery. */
export function useCollectionView(options: { viewPreferenceKey?: string; defaultView?: string }) {
  const center = useCenter()
  const isNarrow = useNarrowScreen()
  const chosen = ref<CollectionView>('list')
  const viewStorageError = ref(false)

  const viewEnabled = computed(() => Boolean(options.viewPreferenceKey))
  const viewSwitchEnabled = computed(() => viewEnabled.value && !isNarrow.value)
  const defaultMode = computed(() => (options.defaultView === 'gallery' ? 'gallery' : 'list'))
  const storageKey = computed(() => {
    const account = currentAccount()
    if (!viewEnabled.value || !account) return ''
    const parts = [account, center || '@account', options.viewPreferenceKey]
    return `collection-view:v1:${parts.map((part) => encodeURIComponent(String(part))).join(':')}`
  })
  const viewMode = computed({
    get: () => (viewEnabled.value && isNarrow.value ? 'gallery' : chosen.value),
    set: choose,
  })

  watch([storageKey, defaultMode], restore, { immediate: true })

  return { viewEnabled, viewSwitchEnabled, viewMode, viewStorageError, resetView }

  function restore() {
    chosen.value = defaultMode.value
    viewStorageError.value = false
    if (!storageKey.value) return
    try {
      const stored = localStorage.getItem(storageKey.value)
      if (isView(stored)) chosen.value = stored
    } catch {
      viewStorageError.value = true
    }
  }

  function choose(mode: CollectionView) {
    if (!viewSwitchEnabled.value || !isView(mode)) return
    chosen.value = mode
    viewStorageError.value = !storageKey.value
    if (!storageKey.value) return
    try {
      localStorage.setItem(storageKey.value, mode)
    } catch {
      viewStorageError.value = true
    }
  }

  function resetView() {
    choose(defaultMode.value)
  }
}
