/**
 * Maps the state of a delivery to its Korean label.
 */
export const DELIVERY_STATE_LABELS = {
  pending: '대기',
  processing: '처리 중',
  sent: '접수·저장 완료',
  failed: '실패',
  unknown: '확인 필요',
}
