import type { LocationQuery } from 'vue-router'
import type { CenterMembership } from '@/core/center/centerEntry'
import type { CurrentUser } from '@/core/session/userProfile'
import { readStored } from '@/utils/storedText'

const defaultKey = (account: number) => `default_center_v1:${account}`

/** Returns the code of the centre that this device opens for the account, or an empty string. */
export const readDefaultCenter = (account: number | undefined): string =>
  (account && readStored(defaultKey(account))) || ''

/** Stores the default centre; an empty code removes it. */
export function writeDefaultCenter(account: number | undefined, code: string) {
  if (!account) throw new Error('No account')
  if (code) localStorage.setItem(defaultKey(account), code)
  else localStorage.removeItem(defaultKey(account))
}

const mayChoose = (query: LocationQuery, isCreateRoute: boolean) =>
  query.auto === 'true' && !isCreateRoute && !query.action && !query.invite && !query.slug

/** Returns the centre to open without a choice: the default one or the only one. */
export function pickAutoCenter(
  centers: CenterMembership[],
  defaultCode: string,
  query: LocationQuery,
  isCreateRoute: boolean,
) {
  if (!mayChoose(query, isCreateRoute)) return
  const preferred = centers.find(({ center_code }) => center_code === defaultCode)
  return preferred ?? (centers.length === 1 ? centers[0] : undefined)
}

/**
 * Loads the data for `pickAutoCenter` and calls it. It waits for the account only if there are several
 * centres.
 */
export async function resolveAutoCenter(options: {
  loadCenters: () => Promise<CenterMembership[] | undefined>
  loadUser: () => Promise<Pick<CurrentUser, 'id'> | undefined>
  query: LocationQuery
  isCreateRoute: boolean
  readDefault?: typeof readDefaultCenter
}) {
  const { query, isCreateRoute, readDefault = readDefaultCenter } = options
  const account = options.loadUser().catch(() => undefined)
  const centers = await options.loadCenters()
  if (!Array.isArray(centers)) return
  const only = pickAutoCenter(centers, '', query, isCreateRoute)
  if (only || centers.length < 2 || !mayChoose(query, isCreateRoute)) return only
  const user = await account
  return user && pickAutoCenter(centers, readDefault(user.id), query, isCreateRoute)
}
