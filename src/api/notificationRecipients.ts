import { NOTIFICATION_RECIPIENT_LIMIT as MOST } from '@/utils/notificationRecipients'
import { request } from './request'

export interface RecipientRecord {
  id: number | string
  name: string
  tel: string | null
}

/** Returns names and phone numbers of members for sending messages. */
export async function listNotificationRecipients(center: string, memberIds: string[], signal?: AbortSignal) {
  type Answer = { results: RecipientRecord[] }
  const results: RecipientRecord[] = []
  for (let at = 0; at < memberIds.length; at += MOST) {
    const body = { member_ids: memberIds.slice(at, at + MOST) }
    results.push(
      ...(await request.post<Answer>(center, '/notification/recipients/', body, { signal })).results,
    )
  }
  return results
}
