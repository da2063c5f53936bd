import type { PayssamConnection } from '@/api/payssam'

/**
 * Returns the message points and what they are worth. The server has used several names for each figure;
 * missing ones count as 0.
 */
export function pointFigures(answer: object) {
  const fields = answer as Record<string, unknown>
  const read = (...names: string[]) => {
    const found = names.map((name) => fields[name]).find((value) => value != null && value !== '')
    return Number.isFinite(Number(found ?? 0)) ? Number(found ?? 0) : 0
  }
  return {
    popbillLinked: fields.is_popbill_linked !== false,
    balance: read('balance', 'remain_balance', 'point_balance'),
    smsCount: read('sms_count', 'smsCount', 'expected_sms_count', 'expectedSmsCount'),
    kakaoCount: read('kakao_count', 'kakaoCount', 'expected_kakao_count', 'expectedKakaoCount'),
  }
}

const REVIEWS: Record<string, string> = {
  O: '연동 완료',
  P: '심사 중',
  W: '신청 중',
  S: '보완 필요',
  R: '반려',
}
/** Returns a short text for the state of the centre's connection to the bill service. */
export function payssamLabel(connection: PayssamConnection | undefined) {
  if (!connection?.available) return '연동 서비스 준비 중'
  if (!connection.enabled) return '연동 해제'
  return REVIEWS[connection.review_status] ?? '연동 확인 필요'
}
