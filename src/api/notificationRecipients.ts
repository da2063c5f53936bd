import { apiClient } from '@/core/apiClient'
import { inCenter } from './center'

export interface RecipientRecord {
  id: number | string
  name: string
  tel: string | null
}

/** Names and numbers of members, as the centre may write to them. */
export async function notificationRecipients(center: string, memberIds: string[], signal?: AbortSignal) {
  const { data } = await apiClient.post<{ results: RecipientRecord[] }>(
    '/notification/recipients/',
    { member_ids: memberIds },
    inCenter(center, signal),
  )
  return data.results
}
