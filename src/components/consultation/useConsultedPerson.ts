import { onScopeDispose, reactive, ref, shallowRef } from 'vue'
import { readMember, type Member } from '@/api/members'
import { useMemberTitleText } from '@/core/center/memberTitle'
import { useNotifications } from '@/core/overlay/notifications'
import { useStaffAccess } from '@/core/center/staffAccess'
import { createLatestReads } from '@/utils/latestReads'
import { consultedPerson, type ConsultationListRow } from './consultationRow'

/** Opens the person of a consultation; who may not see that person gets the consultation itself. */
export function useConsultedPerson(center: string, showContent: (row: ConsultationListRow) => void) {
  const notifications = useNotifications()
  const access = useStaffAccess(center)
  const speak = useMemberTitleText()
  const reads = createLatestReads()
  const member = shallowRef<Member>()
  const prospectId = ref<number | string>()
  onScopeDispose(reads.dispose)
  return reactive({ member, prospectId, open })

  async function open(row: ConsultationListRow) {
    const signal = reads.start()
    const person = consultedPerson(row)
    const isVisible = access.can('members', person?.type === 'prospect' ? 'prospects' : 'view')
    if (!isVisible || (!person && row.source === '홈페이지')) return showContent(row)
    if (!person) return void notifications.error(speak('회원 정보를 확인할 수 없습니다.'))
    if (person.type === 'prospect') {
      prospectId.value = person.id
      return
    }
    try {
      const answer = await readMember(center, person.id, signal)
      if (!signal.aborted) member.value = answer
    } catch {
      if (!signal.aborted)
        notifications.error(speak('회원 정보를 불러오지 못했습니다. 잠시 후 다시 불러와 주세요.'))
    }
  }
}
