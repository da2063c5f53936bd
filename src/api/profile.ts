import type { CurrentUser } from '@/core/session/userProfile'
import { request } from './request'

/** Returns the current data of the account. */
export const readProfile = (signal?: AbortSignal) => request.get<CurrentUser>('', '/user/me/', { signal })

export const changeProfile = (fields: Partial<CurrentUser>) =>
  request.patch<CurrentUser>('', '/user/me/edit/', fields)
