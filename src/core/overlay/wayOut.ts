/**
 * Label of the button that closes a dialog without doing anything. Beside "예약 취소", a "취소" would sound like
 * doing it.
 */
export const wayOut = (label: string) => (label.endsWith('취소') ? '돌아가기' : '취소')
