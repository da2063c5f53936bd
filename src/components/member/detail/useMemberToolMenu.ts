import { computed, onScopeDispose, toValue, type MaybeRefOrGetter } from 'vue'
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

/** Which extensions offer a member's records to the viewer; asked again whenever that may have changed elsewhere. */
export function useMemberToolMenu(center: MaybeRefOrGetter<string>, role: MaybeRefOrGetter<string>) {
  const isAsked = () => Boolean(toValue(center)) && EXTENSION_ROLES.includes(toValue(role))
  const { data, loading, reload } = useLoad({
    key: () => (isAsked() ? `${toValue(center)}:${toValue(role)}` : null),
    // What could not be read is not offered; but one lost answer takes nothing away from somebody at work there.
    read: (_key, signal): Promise<MemberMenuAnswer | undefined> =>
      readMemberMenu(toValue(center), signal).catch((cause) =>
        failureKind(cause) === 'uncertain' ? data.value : undefined,
      ),
    failure: '',
  })
  const menu = computed(() => buildMemberToolMenu(toValue(center) && toValue(role), data.value))

  onPageReturn(() => loading.value || reload())
  const listeners = new AbortController()
  window.addEventListener(
    'tools-usage-changed',
    ({ detail }) => {
      const isShown = MEMBER_TOOL_IDS.some((id) => id === detail.toolId)
      if (detail.code === toValue(center) && isShown) void reload()
    },
    { signal: listeners.signal },
  )
  onScopeDispose(() => listeners.abort())

  return { menu, loading }
}
