import { computed, toValue, watch, type MaybeRefOrGetter } from 'vue'
import { useEventListener } from '@vueuse/core'
import { readDashboardTools } from '@/api/tools'
import { useLoad } from '@/composables/useLoad'
import { onPageReturn } from '@/core/pageReturn'

const FRESH_MS = 30_000

/**
 * Loads the extensions that a dashboard links to: those of the account, or with `memberId` those with results
 * published for that member.
 */
export function useDashboardTools(
  code: MaybeRefOrGetter<string>,
  options: { memberId?: MaybeRefOrGetter<string> } = {},
) {
  let startedAt = 0
  const memberId = () => toValue(options.memberId) ?? ''
  const isAsked = () => Boolean(toValue(code) && (!('memberId' in options) || memberId()))
  const {
    data: tools,
    loading,
    error,
    reload: refresh,
  } = useLoad({
    key: () => isAsked() && [toValue(code), memberId()],
    read([center, member], signal) {
      startedAt = Date.now()
      return readDashboardTools(center!, member, signal)
    },
    failure: '확장기능을 확인하지 못했습니다.',
  })
  // Remove the links after a failed load: they may lead to tools that have been switched off.
  watch(error, (text) => text && (tools.value = undefined), { flush: 'sync' })

  onPageReturn(() => !loading.value && Date.now() - startedAt > FRESH_MS && refresh())
  useEventListener(
    window,
    'tools-usage-changed',
    ({ detail }) => (!detail.code || detail.code === toValue(code)) && refresh(),
  )

  return { data: computed(() => ({ tools: tools.value ?? {} })), loading, error, refresh }
}
