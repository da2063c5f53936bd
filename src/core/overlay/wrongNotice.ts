import { briefNames } from '@/utils/briefNames'
import { useNotifications } from './notifications'

/**
 * Asks the employee to inform the guardians after an event of today, such as an arrival, was recorded by
 * mistake: they may already have been notified of it.
 */
export function warnOfWrongNotice(event: string, names: readonly string[]) {
  if (!names.length) return
  const text = `${event} 알림을 이미 보냈다면 보호자에게 다시 알려 주세요: ${briefNames(names)}`
  useNotifications().warning(text, { timeout: false })
}
