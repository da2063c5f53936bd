import { readmitMember, type MemberKey } from '@/api/members'
import { useCenter } from '@/composables/useCenter'
import { useWrite } from '@/composables/useWrite'
import { useStaffAccess } from '@/core/center/staffAccess'
import { useAsk } from '@/core/overlay/ask'
import { useNotifications } from '@/core/overlay/notifications'

/** Somebody who had left the centre comes back: until the record says so, attendance and fees leave them out. */
export function useReadmission(done: () => unknown) {
  const center = useCenter()
  const access = useStaffAccess(center)
  const ask = useAsk()
  const notify = useNotifications()
  const { busy, run } = useWrite('이용중으로 변경하지 못했습니다.', {
    uncertain: '이용중으로 바뀌었는지 확인하지 못했습니다. 회원 정보에서 확인해 주세요.',
    tell: (text) => notify.error(text),
  })
  return { busy, canReadmit: () => access.can('members', 'manage'), readmit }

  async function readmit(id: MemberKey, name: string) {
    const isWanted = await ask({
      title: '이용중으로 변경',
      message: `${name} 님을 이용중으로 변경할까요? 이용종료일과 사유는 지워집니다.`,
      confirmText: '이용중으로 변경',
    })
    if (!isWanted) return
    await run(
      () => readmitMember(center, id, access.scope('members') === 'all'),
      async () => {
        notify.success(`${name} 님을 이용중으로 변경했습니다.`)
        await done()
      },
    )
  }
}
