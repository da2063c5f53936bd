import { request } from './request'

/** Whether the signed-in account has employment contracts of its own, from any centre. A failure counts as none. */
export async function hasOwnContracts(signal?: AbortSignal): Promise<boolean> {
  const options = { params: { page_size: 1 }, signal }
  try {
    const { count = 0 } = await request.get<{ count?: number }>('', '/documents/contracts/mine/', options)
    return count > 0
  } catch {
    return false
  }
}
