import { toValue, type MaybeRefOrGetter } from 'vue'
import { useRouter } from 'vue-router'
import { formsExtensionRoute, loadMemberEntryAccess } from '@/api/memberEntry'
import { deleteProspect, PROSPECT_DELETION_WARNING, type Prospect } from '@/api/prospects'
import { useCenter } from '@/composables/useCenter'
import { useLoad } from '@/composables/useLoad'
import { useRemoval } from '@/composables/useRemoval'
import { useMemberTitleText } from '@/core/center/memberTitle'
import { useStaffAccess } from '@/core/center/staffAccess'
import type { RowAction } from '@/core/tableTypes'
import { useUserStore } from '@/core/session/userStore'

/** The actions for one prospect of the list. */
export function useProspectActions(options: {
  canManage: MaybeRefOrGetter<boolean>
  distinctName: (prospect: Prospect) => string
  edit: (prospect: Prospect) => unknown
  reload: () => unknown
}) {
  const router = useRouter()
  const user = useUserStore()
  const center = useCenter()
  const memberText = useMemberTitleText()
  const access = useStaffAccess(center)
  const { data: forms } = useLoad({
    key: () => access.can('document-forms') && center,
    read: (code) => loadMemberEntryAccess(code, user.activeRole),
    failure: '',
  })
  const removal = useRemoval({
    reload: options.reload,
    along: PROSPECT_DELETION_WARNING,
    success: () => memberText('예비 회원 삭제 완료'),
    failure: () => memberText('예비 회원 정보를 삭제하지 못했습니다. 목록에서 현재 상태를 확인해 주세요.'),
  })

  return (prospect: Prospect): RowAction[] => [
    ...(forms.value?.request
      ? [{ label: '가입 신청서 보내기', icon: 'i-lucide-file-pen-line', run: () => sendSignUpForm(prospect) }]
      : []),
    ...(toValue(options.canManage)
      ? [
          { label: memberText('회원 전환'), icon: 'i-lucide-user-round-check', run: () => convert(prospect) },
          { label: '수정', icon: 'i-lucide-pencil', run: () => options.edit(prospect) },
          {
            label: '삭제',
            icon: 'i-lucide-trash-2',
            color: 'error' as const,
            run: () =>
              removal.remove(options.distinctName(prospect), () => deleteProspect(center, prospect.id)),
          },
        ]
      : []),
  ]

  function sendSignUpForm({ id }: Prospect) {
    void router.push(formsExtensionRoute(center, { compose: 'signup', prospect: id }))
  }

  /** Opens the member form. The prospect is converted only when that form is saved. */
  function convert({ id }: Prospect) {
    void router.push({ name: 'MemberCreate', params: { code: center }, query: { prospect: id } })
  }
}
