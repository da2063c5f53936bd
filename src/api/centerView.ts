import { apiClient } from '@/core/apiClient'
import { inCenter } from './center'

/** Whether the account may also look at the centre as a member, through the children it is linked to. */
export interface CenterViewContext {
  role: string
  center_code: string
  user_id: number
  can_member_view: boolean
}

export async function centerViewContext(center: string, signal?: AbortSignal) {
  const options = { ...inCenter(center, signal), skipMemberView: true }
  return (await apiClient.get<CenterViewContext>('/center/view-context/', options)).data
}
