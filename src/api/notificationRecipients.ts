import { request } from './request'

export interface RecipientRecord {
  id: number | string
  name: string
  tel: string | null
}

/** Names and numbers of members, as the centre may write to them. */
export async function listNotificationRecipients(center: string, memberIds: string[], signal?: AbortSignal) {
  const body = { member_ids: memberIds }
  const options = { signal }
  type Answer = { results: RecipientRecord[] }
  return (await request.post<Answer>(center, '/notification/recipients/', body, options)).results
}
