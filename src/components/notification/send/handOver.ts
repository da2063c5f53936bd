import type { Router } from 'vue-router'
import { readNotificationSelection, type NotificationSelection } from '@/utils/notificationRecipients'

const UNREADABLE =
  '선택 정보를 확인할 수 없습니다. 이전 화면에서 문자 작성을 다시 열거나 받는 사람과 내용을 직접 입력해 주세요.'

/**
 * Returns what another screen has stored in this history entry, and removes it, so that a reload or Back doesn't apply
 * it again.
 */
export function takeHandOver(router: Router, center: string, userId?: string | number) {
  const { history } = router.options
  const { notificationSelection, documentMessage } = history.state
  // Remove the recipient from the address: links of earlier versions contain it.
  const { phone_number, name: _name, ...query } = router.currentRoute.value.query
  const selection = notificationSelection as unknown as NotificationSelection | undefined
  const handOver = readNotificationSelection(selection, center, userId)
  if (notificationSelection || documentMessage)
    history.replace(history.location, { notificationSelection: undefined, documentMessage: undefined })
  if (phone_number !== undefined) void router.replace({ query })

  if (handOver) return { ...handOver, notice: leftOut(handOver) }
  const wasExpected = notificationSelection || documentMessage || phone_number !== undefined
  return { recipients: [], message: '', notice: wasExpected ? UNREADABLE : '' }
}

export type HandOver = ReturnType<typeof takeHandOver>

type Selected = NonNullable<ReturnType<typeof readNotificationSelection>>
const leftOut = ({ invalid, unreached, duplicate, chosen, listed }: Selected) =>
  [
    listed > chosen && `목록 ${listed}명 중 ${chosen}명 선택`,
    invalid && `연락처 없음·형식 오류 ${invalid}명 제외${namesOf(unreached)}`,
    duplicate && `중복 번호 ${duplicate}건 제외`,
  ]
    .filter(Boolean)
    .join(' · ')
const namesOf = (people: string[] = []) => {
  const names = people.filter(Boolean).join(', ')
  return names && `: ${names}`
}
