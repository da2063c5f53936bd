import { apiClient } from '../apiClient'

/** A device or browser that receives the account's notifications; the server keeps at most three active. */
export interface UserDevice {
  id: number
  device_type: string
  device_name: string | null
  is_active: boolean
  last_seen_at: string | null
  created_at: string
}

export async function listUserDevices(signal?: AbortSignal): Promise<UserDevice[]> {
  const { data } = await apiClient.get<unknown>('/user/devices/', { signal })
  return Array.isArray(data) ? data : []
}
export const removeUserDevice = (id: number) => apiClient.delete(`/user/devices/${id}/`)
