import { request } from './request'

export async function readUnreadInboxCount(signal: AbortSignal): Promise<number> {
  const params = { unread: 1, count_only: 1 }
  const options = { params, signal, skipProgress: true }
  const { count } = await request.get<{ count?: number }>('', '/notification/inbox/', options)
  return Number(count) || 0
}
