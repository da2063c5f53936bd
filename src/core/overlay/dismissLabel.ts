/**
 * Label of the button that closes a dialog without doing anything. Beside "예약 취소" (cancel the booking),
 * the usual "취소" (cancel) could be mistaken for the action.
 */
export const dismissLabel = (label: string) => (label.endsWith('취소') ? '돌아가기' : '취소')
