import { apiClient } from '../apiClient'
import { authSession, type AuthSession } from './authSession'

export interface CurrentUser {
  id: number
  username: string
  user_name: string
  email: string
  /** Digits only. */
  phone_number: string
  marketing_agree: boolean
  push_notification_enabled: boolean
  /** True for the service's own operators, who post notices to the centres. */
  can_manage_platform_notices: boolean
}

const MAXIMUM_AGE = 5_000

/**
 * Returns a function that loads the account. Callers within a few seconds share one response; a new session
 * loads it again.
 */
export function createUserProfileFetcher(options: {
  session: Pick<AuthSession, 'version' | 'getAccess'>
  request: () => Promise<CurrentUser>
  now?: () => number
}) {
  const { session, request, now = Date.now } = options
  let kept: { version: number; user: CurrentUser; at: number } | undefined
  let running: { version: number; user: Promise<CurrentUser> } | undefined

  return async function fetchUserProfile(): Promise<CurrentUser> {
    const { version } = session
    if (!session.getAccess()) {
      kept = undefined
      throw new Error('Login required')
    }
    if (kept?.version === version && now() - kept.at < MAXIMUM_AGE) return kept.user
    if (running?.version === version) return running.user
    const user = load(version).finally(() => {
      if (running?.user === user) running = undefined
    })
    running = { version, user }
    return user
  }

  async function load(version: number) {
    const user = await request()
    if (session.version !== version || !session.getAccess()) throw new Error('Session changed')
    if (!user?.id) throw new Error('Missing user')
    kept = { version, user, at: now() }
    return user
  }
}

export const fetchUserProfile = createUserProfileFetcher({
  session: authSession,
  request: async () => (await apiClient.get<CurrentUser>('/user/me/')).data,
})
