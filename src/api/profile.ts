import { apiClient } from '@/core/apiClient'
import type { CurrentUser } from '@/core/session/userProfile'

/** The account as the server has it now. */
export const readProfile = async (signal?: AbortSignal) =>
  (await apiClient.get<CurrentUser>('/user/me/', { signal })).data

export const changeProfile = async (fields: Partial<CurrentUser>) =>
  (await apiClient.patch<CurrentUser>('/user/me/edit/', fields)).data
