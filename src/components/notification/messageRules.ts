import { useAsk } from '@/core/overlay/ask'
import { isMobileNumber } from '@/utils/notificationRecipients'
import { messageSize, placeholdersIn } from './automaticMessages'

/** Maximum length of a message that people write themselves, sent now or later. */
const LONGEST_MESSAGE = 2000

export const numberProblem = (digits: string) =>
  isMobileNumber(digits) ? '' : '휴대폰 번호 형식이 올바르지 않습니다. (010XXXXXXXX)'

export const isTooLong = (text: string) => messageSize(text).bytes > LONGEST_MESSAGE

export function textProblem(text: string) {
  if (!text.trim()) return '메시지 내용을 입력해 주세요.'
  return isTooLong(text) ? `메시지는 최대 ${LONGEST_MESSAGE}Byte까지 보낼 수 있습니다.` : ''
}

/**
 * Asks once about the placeholders in a text: only automatic messages have them filled in. Returns `false` if the text
 * must be corrected first.
 */
export function usePlaceholderQuestion() {
  const ask = useAsk()
  const agreed = new Set<string>()
  return async function isMeantAsWritten(text: string) {
    const left = placeholdersIn(text).join(', ')
    if (!left || agreed.has(left)) return true
    const isMeant = await ask({
      title: '변수가 그대로 발송됩니다',
      message: `직접 보내는 문자에서는 실제 정보로 바뀌지 않습니다.\n${left}`,
      confirmText: '그대로 보내기',
      type: 'warning',
    })
    if (isMeant) agreed.add(left)
    return isMeant
  }
}
