import { computed, onScopeDispose, ref, shallowRef, toValue, watch, type MaybeRefOrGetter } from 'vue'
import { useEventListener } from '@vueuse/core'
import { changeGettingStarted, readGettingStarted, type GettingStartedState } from '@/api/gettingStarted'
import { isCancelled } from '@/core/errors'
import { currentAccount } from '@/core/session/authSession'
import { useUserStore } from '@/core/session/userStore'
import { GETTING_STARTED_CHANGED_EVENT } from '@/utils/gettingStarted'
import { createLatestReads } from '@/utils/latestReads'

/** Setup progress of a new centre. Loaded only for its administrator. */
export function useGettingStarted(
  center: MaybeRefOrGetter<string>,
  enabled: MaybeRefOrGetter<boolean> = true,
) {
  const user = useUserStore()
  const data = shallowRef<GettingStartedState>()
  const loading = ref(false)
  const saving = ref(false)
  const error = ref('')
  // Loading and dismissing return the same state: only the latest request counts.
  const requests = createLatestReads()
  const role = computed(() => user.activeRole || user.role)

  watch([() => toValue(center), currentAccount, role, () => toValue(enabled)], begin, {
    immediate: true,
    flush: 'sync',
  })
  useEventListener(window, GETTING_STARTED_CHANGED_EVENT, ({ detail }) => {
    if (detail?.code === toValue(center)) void refresh()
  })
  onScopeDispose(requests.dispose)

  return { data, loading, saving, error, refresh, dismiss }

  function begin() {
    requests.cancelAll()
    data.value = undefined
    error.value = ''
    loading.value = saving.value = false
    void refresh()
  }

  /** Returns whether the state was loaded and is still current. */
  function refresh() {
    return ask(loading, readGettingStarted, '시작 안내를 불러오지 못했습니다.')
  }

  function dismiss() {
    const hide = (code: string, signal: AbortSignal) => changeGettingStarted(code, 'dismiss', signal)
    return ask(saving, hide, '안내 설정을 저장하지 못했습니다. 다시 시도해 주세요.')
  }

  async function ask(
    busy: typeof loading,
    request: (code: string, signal: AbortSignal) => Promise<GettingStartedState>,
    failure: string,
  ) {
    if (saving.value) return false
    const signal = requests.start()
    const code = toValue(center)
    loading.value = false
    if (!code || role.value !== 'admin' || !toValue(enabled)) return false
    error.value = ''
    busy.value = true
    try {
      const answer = await request(code, signal)
      if (signal.aborted) return false
      data.value = answer
      return true
    } catch (cause) {
      if (!signal.aborted && !isCancelled(cause)) error.value = failure
      return false
    } finally {
      if (!signal.aborted) busy.value = false
    }
  }
}
