import { apiClient } from '@/core/apiClient'

/** Whether the signed-in account has employment contracts of its own, from any centre. A failure counts as none. */
export async function hasOwnContracts(signal?: AbortSignal): Promise<boolean> {
  const options = { params: { page_size: 1 }, signal }
  try {
    const { data } = await apiClient.get<{ count?: number }>('/documents/contracts/mine/', options)
    return (data.count ?? 0) > 0
  } catch {
    return false
  }
}
