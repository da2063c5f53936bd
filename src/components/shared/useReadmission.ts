import { changeMember, readMember, type MemberKey } from '@/api/members'
import { readBeforeWrite } from '@/composables/recordEdits'
import { useCenter } from '@/composables/useCenter'
import { useWrite } from '@/composables/useWrite'
import { useStaffAccess } from '@/core/center/staffAccess'
import { useAsk } from '@/core/overlay/ask'
import { useNotifications } from '@/core/overlay/notifications'
import { isBlankOrMasked } from '@/utils/edits'
import { memberPayload, memberValues, type MemberFormState } from './person-form/memberFormState'
import { withholdsTags } from './person-form/usePersonForm'

const FAILED = '이용중으로 변경하지 못했습니다.'

/** Readmits a former member, whom attendance and fees leave out until then. */
export function useReadmission(done: () => unknown) {
  const center = useCenter()
  const access = useStaffAccess(center)
  const ask = useAsk()
  const notify = useNotifications()
  const { busy, run } = useWrite(FAILED, {
    uncertain: '이용중으로 바뀌었는지 확인하지 못했습니다. 회원 정보에서 확인해 주세요.',
    tell: (text) => notify.error(text),
  })
  return { busy, canReadmit: () => access.can('members', 'manage'), readmit }

  async function readmit(id: MemberKey, name: string) {
    const isWanted = await ask({
      title: '이용중으로 변경',
      message: `${name} 님을 이용중으로 변경할까요? 이용종료일과 사유는 지워집니다. 등록된 모든 수업의 출석 명단에 나오니, 다니지 않을 수업은 빼 주세요.`,
      confirmText: '이용중으로 변경',
    })
    if (!isWanted) return
    await run(
      () => send(id),
      async () => {
        notify.success(`${name} 님을 이용중으로 변경했습니다.`)
        await done()
      },
    )
  }

  /** Loads the current record and changes only the status, the last day and the reason. */
  async function send(id: MemberKey) {
    const member = await readBeforeWrite(readMember(center, id), FAILED)
    const stored = Object.entries(memberValues(member)).filter(([, value]) => !isBlankOrMasked(value))
    const form: Partial<MemberFormState> = {
      ...Object.fromEntries<any>(stored),
      status: '이용중',
      end_day: '',
      end_reason: '',
    }
    // Employees who see only some members or lessons may receive incomplete lists.
    if (access.scope('members') !== 'all' || withholdsTags(member)) delete form.tags
    const schedules = access.scope('lessons') === 'all' ? member.lesson_schedules : undefined
    await changeMember(center, id, memberPayload({ form, schedules, isUpdate: true }))
  }
}
