import { createPinia, setActivePinia } from 'pinia'
import { beforeEach } from 'vitest'
import { signIn as requestTokens } from '@/api/accounts'
import { myCenters } from '@/api/centers'
import { apiClient, setDefaultAuthorization, setDefaultCenter } from '@/core/apiClient'
import { authSession } from '@/core/authSession'
import { centerMemberView } from '@/core/centerMemberView'
import { startSession } from '@/core/session'
import { fetchUserProfile } from '@/core/userProfile'
import { useUserStore } from '@/core/userStore'
import { createLocalServer } from '../local-server/index'
import { browserFetch } from '../local-server/testClient'

/**
 * A local server in this process that answers the client's own requests, fresh for every test of the file. `signIn` makes
 * the account and its centre current, as a person finds them after choosing a centre; mount screens after it.
 */
export function useLocalServer() {
  const server = createLocalServer()
  beforeEach(() => {
    server.world.reset()
    Object.assign(apiClient.defaults, { adapter: 'fetch', env: { fetch: browserFetch(server) } })
    setActivePinia(createPinia())
    authSession.clear()
    authSession.markLoggedIn()
    centerMemberView.clear()
    setDefaultAuthorization('')
    setDefaultCenter('')
  })
  return Object.assign(server, { signIn })
}

/** An empty centre: the account has chosen none yet. */
async function signIn(username = 'owner', center = 'A1') {
  startSession(await requestTokens(username, 'orvena', true), { remembered: true })
  const user = useUserStore()
  user.setUserInfo(await fetchUserProfile())
  if (!center) return user
  const membership = (await myCenters()).find(({ center_code }) => center_code === center)
  if (!membership) throw new Error(`${username} does not belong to ${center}`)
  user.setCenterAndRole(center, membership.role)
  return user
}
