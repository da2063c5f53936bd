import { request } from './request'

/** Whether the account may also look at the centre as a member, through the children it is linked to. */
export interface CenterViewContext {
  role: string
  center_code: string
  user_id: number
  can_member_view: boolean
}

export const readCenterViewContext = (center: string, signal?: AbortSignal) =>
  request.get<CenterViewContext>(center, '/center/view-context/', { signal, skipMemberView: true })
