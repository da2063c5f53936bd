import { useAsk } from '@/core/overlay/ask'

/** A text message has no key: only who has looked into the history can say that it may go once more. */
export function useSecondSending() {
  const ask = useAsk()
  return () =>
    ask({
      title: '발송되지 않은 것을 확인하셨나요?',
      message: '이미 발송되었다면 받는 사람에게 같은 문자가 두 번 갑니다. 발송 내역을 먼저 확인해 주세요.',
      confirmText: '다시 발송',
      type: 'warning',
    })
}
