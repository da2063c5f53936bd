/** Choices for the delivery request. `CUSTOM` lets the buyer write one. */
export const CUSTOM = 'custom'
export const DELIVERY_REQUESTS = [
  { value: '', label: '배송 요청사항을 선택해 주세요' },
  ...['문 앞에 놓아 주세요.', '배송 전에 연락해 주세요.', '경비실에 맡겨 주세요.', '직접 받겠습니다.'].map(
    (text) => ({ value: text, label: text }),
  ),
  { value: CUSTOM, label: '직접 입력' },
]
