import { readRemainingCount } from '@/api/payments'
import { useLoad } from '@/composables/useLoad'

interface Pass {
  member: string
  lesson: string
}

/** How many visits a member has left in a lesson, and what they come to with new ones. Asks once for each pair. */
export function usePreviousRemaining(center: string, passOf: () => Pass | undefined) {
  const previous = useLoad({
    key: () => {
      const { member, lesson } = passOf() ?? {}
      return member && lesson && ([member, lesson] as const)
    },
    read: ([member, lesson], signal) => readRemainingCount(center, member, Number(lesson), signal),
    failure: '기존 잔여 횟수를 확인하지 못했습니다. 저장 시 서버에서 다시 계산합니다.',
    area: 'remaining count',
  })
  return { textWith }

  function textWith(bought: number) {
    if (previous.loading.value) return '기존 잔여 횟수 확인 중…'
    if (previous.error.value) return previous.error.value
    const left = previous.data.value ?? 0
    return `기존 잔여 ${left}회 + 이번 등록 ${bought}회 = ${left + bought}회`
  }
}
