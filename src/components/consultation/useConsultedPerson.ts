import { reactive, ref } from 'vue'
import { useViewedMember } from '@/composables/useViewedMember'
import { useMemberTitleText } from '@/core/center/memberTitle'
import { useStaffAccess } from '@/core/center/staffAccess'
import { useNotifications } from '@/core/overlay/notifications'
import { consultedPerson, type ConsultationListRow } from './consultationRow'

/** Opens the person of a consultation, or the consultation itself if the user can't see that person. */
export function useConsultedPerson(center: string, showContent: (row: ConsultationListRow) => void) {
  const notifications = useNotifications()
  const access = useStaffAccess(center)
  const memberText = useMemberTitleText()
  const { viewed: member, view } = useViewedMember()
  const prospectId = ref<number | string>()
  return reactive({ member, prospectId, open })

  function open(row: ConsultationListRow) {
    // Cancel the previous click: its member may still be loading.
    member.value = undefined
    const person = consultedPerson(row)
    const isVisible = access.can('members', person?.type === 'prospect' ? 'prospects' : 'view')
    if (!isVisible || (!person && row.source === '홈페이지')) return showContent(row)
    if (!person) return void notifications.error(memberText('회원 정보를 확인할 수 없습니다.'))
    if (person.type === 'prospect') prospectId.value = person.id
    else view({ member_id: person.id, member_name: person.name })
  }
}
