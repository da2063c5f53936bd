import { computed, toValue, type MaybeRefOrGetter } from 'vue'
import { useEventListener } from '@vueuse/core'
import {
  buildMemberToolMenu,
  MEMBER_TOOL_IDS,
  readMemberMenu,
  type MemberMenuAnswer,
} from '@/api/memberTools'
import { useLoad } from '@/composables/useLoad'
import '@/core/events'
import { failureKind } from '@/core/errors'
import { onPageReturn } from '@/core/pageReturn'
import { EXTENSION_ROLES } from '@/core/session/roles'

/**
 * Loads which extensions show the viewer a member's records; loads it again when it may have changed
 * elsewhere.
 */
export function useMemberToolMenu(center: string, role: MaybeRefOrGetter<string>) {
  const { data, loading, reload } = useLoad({
    key: () => EXTENSION_ROLES.includes(toValue(role)) && [center, toValue(role)],
    // Show no extensions if the server refuses. If it doesn't respond, keep the previous ones: the user may be working in one.
    read: ([code], signal): Promise<MemberMenuAnswer | undefined> =>
      readMemberMenu(code, signal).catch((cause) =>
        failureKind(cause) === 'uncertain' ? data.value : undefined,
      ),
    failure: '',
  })
  const menu = computed(() => buildMemberToolMenu(toValue(role), data.value))

  onPageReturn(() => loading.value || reload())
  useEventListener(window, 'tools-usage-changed', ({ detail }) => {
    const isShown = MEMBER_TOOL_IDS.some((id) => id === detail.toolId)
    if (detail.code === center && isShown) void reload()
  })

  return { menu, loading }
}
