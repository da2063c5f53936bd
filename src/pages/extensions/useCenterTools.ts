import { computed, watch, type MaybeRefOrGetter } from 'vue'
import { useEventListener } from '@vueuse/core'
import { fetchToolUsage } from '@/api/tools'
import { useLoad, type LoadKey } from '@/composables/useLoad'
import { onPageReturn } from '@/core/pageReturn'

/** Returns which extensions a centre uses and the account may open. `viewer` identifies the account's roles. */
export function useCenterTools(center: string, viewer: MaybeRefOrGetter<LoadKey>) {
  const { data, loading, error, reload } = useLoad({
    key: viewer,
    read: () => fetchToolUsage(center),
    failure: '도구 사용 상태를 확인하지 못했습니다. 다시 불러와 주세요.',
  })
  // Discard the data if loading fails: outdated data must not decide what can be opened or switched.
  watch(error, (text) => text && (data.value = undefined), { flush: 'sync' })

  onPageReturn(() => loading.value || reload())
  useEventListener(window, 'tools-usage-changed', follow)

  return {
    usage: computed(() => data.value?.tools ?? {}),
    isAdmin: computed(() => data.value?.is_admin === true),
    /** True only until the first response; the data stays on screen while it loads again. */
    loading: computed(() => loading.value && !data.value),
    error,
    reload,
  }

  /** Updates a tool that was switched, then loads all again: only the server knows who may use it now. */
  function follow({ detail: { code, toolId, enabled } }: WindowEventMap['tools-usage-changed']) {
    if (code !== center) return
    const tools = { ...data.value?.tools, [toolId]: { enabled, can_access: false } }
    if (data.value) data.value = { ...data.value, tools }
    void reload()
  }
}
