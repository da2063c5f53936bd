import { apiClient } from '@/core/apiClient'

export async function unreadInboxCount(signal: AbortSignal): Promise<number> {
  const params = { unread: 1, count_only: 1 }
  const { data } = await apiClient.get<{ count?: number }>('/notification/inbox/', {
    params,
    signal,
    skipProgress: true,
  })
  return Number(data.count) || 0
}
