import { onScopeDispose, shallowRef, watch } from 'vue'
import { readMember, type MemberRow } from '@/api/members'
import { useMemberTitleText } from '@/core/center/memberTitle'
import { useStaffAccess } from '@/core/center/staffAccess'
import { isCancelled, logFailure } from '@/core/errors'
import { useNotifications } from '@/core/overlay/notifications'
import { createLatestReads } from '@/utils/latestReads'

/** Whom the quick view shows: the member's record or, without the right to it, what the lesson's row says. */
export function useViewedMember(
  center: string,
  lesson: () => string,
  failure = '회원 정보를 불러오지 못했습니다.',
) {
  const notify = useNotifications()
  const speak = useMemberTitleText()
  const access = useStaffAccess(center)
  const viewed = shallowRef<MemberRow>()
  const reads = createLatestReads()
  const close = () => {
    reads.cancelAll()
    viewed.value = undefined
  }
  watch(lesson, close)
  onScopeDispose(reads.dispose)
  return { viewed, view, close }

  async function view({ member_id: id, member_name: name }: { member_id: string; member_name: string }) {
    const signal = reads.start()
    if (!access.can('members')) return void (viewed.value = { id, name })
    try {
      const member = await readMember(center, id, signal)
      if (!signal.aborted) viewed.value = member
    } catch (cause) {
      if (signal.aborted || isCancelled(cause)) return
      logFailure('회원 조회 실패', cause)
      notify.error(speak(failure))
    }
  }
}
