import { useRouter } from 'vue-router'
import { deleteStaff, type Staff } from '@/api/staff'
import { useRemoval } from '@/composables/useRemoval'
import { useAsk } from '@/core/overlay/ask'

/**
 * Deletes an employee. An employee with an account must be marked as left instead: without the record, the
 * account could still enter the centre.
 */
export function useStaffRemoval(center: string, options: Parameters<typeof useRemoval>[0]) {
  const removal = useRemoval(options)
  const router = useRouter()
  const ask = useAsk()
  return { busy: removal.busy, remove }

  /** Takes `subject` and `done` like `useRemoval`. */
  async function remove(staff: Staff, subject: string, done?: () => unknown) {
    if (!staff.linked_users?.length) return removal.remove(subject, () => deleteStaff(center, staff.id), done)
    const isLeaving = await ask({
      title: '연결된 계정이 있어 삭제할 수 없습니다.',
      message: `${subject}\n그만둔 직원은 퇴사로 처리해 주세요. 계정은 더 이상 이 기관에 들어올 수 없고, 기록은 남습니다.`,
      confirmText: '퇴사 처리로 이동',
      type: 'warning',
    })
    if (isLeaving) await router.push({ name: 'StaffEdit', params: { code: center, id: staff.id } })
  }
}
