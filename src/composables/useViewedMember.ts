import { computed, shallowRef, watch } from 'vue'
import { readMember, type MemberKey, type MemberRow } from '@/api/members'
import { useMemberTitleText } from '@/core/center/memberTitle'
import { useStaffAccess } from '@/core/center/staffAccess'
import { useNotifications } from '@/core/overlay/notifications'
import { useCenter } from './useCenter'
import { useLoad } from './useLoad'

/**
 * Loads the member for a quick view that is opened from a list with only the members' names. Users who may not read members see
 * just the name. The view closes when `page`, such as a lesson, changes.
 */
export function useViewedMember({
  page = (): unknown => undefined,
  failure = '회원 정보를 불러오지 못했습니다. 잠시 후 다시 불러와 주세요.',
} = {}) {
  const center = useCenter()
  const notify = useNotifications()
  const memberText = useMemberTitleText()
  const access = useStaffAccess(center)
  const asked = shallowRef<MemberRow>()
  const record = useLoad({
    key: () => access.can('members') && asked.value?.id,
    read: (id, signal) => readMember(center, id, signal),
    failure: () => memberText(failure),
  })
  const viewed = computed({
    get: () => (access.can('members') ? record.data.value : asked.value),
    set: close,
  })
  watch(page, close)
  watch(record.error, (text) => {
    if (!text) return
    notify.error(text)
    close()
  })
  return { viewed, view }

  function view({ member_id: id, member_name: name }: { member_id: MemberKey | null; member_name?: string }) {
    if (id !== null) asked.value = { id, name }
  }

  function close() {
    asked.value = undefined
  }
}
