import { useNotifications } from '@/core/overlay/notifications'
import { briefNames } from '@/utils/briefNames'
import { todayInSeoul } from '@/utils/dates'
import { isAttending } from './rosterRows'

interface Correction {
  name: string
  was?: string
  is: string
}

/** Guardians who have read today that their child has come must not go on believing it. */
export function warnOfWrongNews(day: string, corrections: Correction[]) {
  const missing = corrections.filter(({ was = '', is }) => isAttending(was) && !isAttending(is))
  if (!missing.length || day !== todayInSeoul()) return
  const names = briefNames(missing.map(({ name }) => name))
  useNotifications().warning(`출석 알림을 이미 보냈다면 보호자에게 다시 알려 주세요: ${names}`, {
    timeout: false,
  })
}
