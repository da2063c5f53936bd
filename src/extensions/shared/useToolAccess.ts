import { computed, onScopeDispose, watch } from 'vue'
import { useEventListener } from '@vueuse/core'
import { fetchToolUsage, switchTool } from '@/api/tools'
import { useLoad } from '@/composables/useLoad'
import { useWrite } from '@/composables/useWrite'
import { onPageReturn } from '@/core/pageReturn'
import { createLatestReads } from '@/utils/latestReads'

/** Loads whether a centre uses an extension, and lets its administrator start it. */
export function useToolAccess(center: string, toolId: string) {
  const {
    data: record,
    loading,
    error,
    reload,
  } = useLoad({
    key: toolId,
    read: () => fetchToolUsage(center, toolId),
    failure: '도구 이용 정보를 확인하지 못했습니다. 다시 시도해 주세요.',
  })
  const starting = useWrite('사용을 시작하지 못했습니다. 다시 시도해 주세요.', {
    uncertain: '사용을 시작했는지 확인하지 못했습니다. 다시 시도해 주세요.',
  })
  const isStartable = computed(
    () => !loading.value && record.value?.is_admin === true && !record.value.enabled,
  )

  watch(() => record.value?.enabled, starting.reset)

  // Requests that load `record` again. An event that reports a change cancels them: they may return the state before it.
  const looks = createLatestReads()
  let isLooking = false
  onScopeDispose(looks.dispose)
  onPageReturn(() => loading.value || starting.busy.value || isLooking || look())
  useEventListener(window, 'tools-usage-changed', follow)

  return { record, loading, error, reload, starting, isStartable, start }

  function follow({ detail }: WindowEventMap['tools-usage-changed']) {
    if (detail.code !== center || detail.toolId !== toolId) return
    looks.cancelAll()
    record.value = detail
  }

  async function look() {
    isLooking = true
    const signal = looks.start()
    const found = await fetchToolUsage(center, toolId).catch(() => undefined)
    isLooking = false
    if (found && !signal.aborted) record.value = found
  }

  async function start() {
    if (!isStartable.value) return
    looks.cancelAll()
    await starting.run(() => switchTool(center, toolId, true))
  }
}
