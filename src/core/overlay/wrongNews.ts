import { briefNames } from '@/utils/briefNames'
import { useNotifications } from './notifications'

/** Guardians who have read today that their child came, rides or went home must not go on believing it when that is taken back. */
export function tellWrongNews(event: string, names: readonly string[]) {
  if (!names.length) return
  const text = `${event} 알림을 이미 보냈다면 보호자에게 다시 알려 주세요: ${briefNames(names)}`
  useNotifications().warning(text, { timeout: false })
}
