import type { PayssamConnection } from '@/api/payssam'

const REVIEW_TEXTS: Record<string, string> = {
  '': '미연동',
  O: '연동 완료',
  P: '심사 중',
  W: '사업장 정보 작성 중',
  S: '보완 필요',
  R: '반려',
}
const UNDER_WAY = ['W', 'P', 'S', 'R']

/** Returns the state of a centre's connection to the bill service, and the possible actions. */
export function reviewOf(connection: PayssamConnection | undefined) {
  const { available, can_manage, requested, enabled, review_status = '' } = connection ?? {}
  const isOn = !!requested && !!enabled
  const isLinked = isOn && review_status === 'O'
  return {
    isLinked,
    canStart: !!available && !!can_manage && !isLinked,
    canDisconnect: !!can_manage && isLinked,
    canRefresh: !!available && !!can_manage && isOn,
    isUnderWay: isOn && UNDER_WAY.includes(review_status),
  }
}

export function reviewText(connection: PayssamConnection | undefined, loading: boolean) {
  if (!connection) return loading ? '확인 중' : '확인 필요'
  if (!connection.available) return '사용 불가'
  if (!connection.requested || !connection.enabled) return '미연동'
  return REVIEW_TEXTS[connection.review_status ?? ''] ?? '확인 필요'
}
