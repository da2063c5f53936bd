import type { CurrentUser } from '@/core/session/userProfile'
import { request } from './request'

/** The account as the server has it now. */
export const readProfile = (signal?: AbortSignal) => request.get<CurrentUser>('', '/user/me/', { signal })

export const changeProfile = (fields: Partial<CurrentUser>) =>
  request.patch<CurrentUser>('', '/user/me/edit/', fields)
