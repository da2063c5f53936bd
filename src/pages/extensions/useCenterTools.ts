import { computed, watch, type MaybeRefOrGetter } from 'vue'
import { useEventListener } from '@vueuse/core'
import { fetchToolUsage } from '@/api/tools'
import { useLoad, type LoadKey } from '@/composables/useLoad'
import { onPageReturn } from '@/core/pageReturn'

/** Which extensions a centre uses and the account may open; `viewer` tells the account's roles apart. */
export function useCenterTools(center: string, viewer: MaybeRefOrGetter<LoadKey>) {
  const { data, loading, error, reload } = useLoad({
    key: viewer,
    read: () => fetchToolUsage(center),
    failure: '도구 사용 상태를 확인하지 못했습니다. 다시 불러와 주세요.',
  })
  // Nothing is opened, started or stopped by what may have changed.
  watch(error, (text) => text && (data.value = undefined), { flush: 'sync' })

  onPageReturn(() => loading.value || reload())
  useEventListener(window, 'tools-usage-changed', follow)

  return {
    usage: computed(() => data.value?.tools ?? {}),
    isAdmin: computed(() => data.value?.is_admin === true),
    /** Nothing is known yet; what is only read again stays as it is. */
    loading: computed(() => loading.value && !data.value),
    error,
    reload,
  }

  /** Who may use the tool now, the server tells. */
  function follow({ detail: { code, toolId, enabled } }: WindowEventMap['tools-usage-changed']) {
    if (code !== center) return
    const tools = { ...data.value?.tools, [toolId]: { enabled, can_access: false } }
    if (data.value) data.value = { ...data.value, tools }
    void reload()
  }
}
