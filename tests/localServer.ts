import { getAdapter, type AxiosAdapter } from 'axios'
import { createPinia, setActivePinia } from 'pinia'
import { afterAll, beforeEach } from 'vitest'
import { signIn as requestTokens } from '@/api/accounts'
import { listMyCenters } from '@/api/centers'
import { apiClient, setDefaultAuthorization, setDefaultCenter } from '@/core/apiClient'
import { accessTokenCopy, authSession } from '@/core/session/authSession'
import { centerMemberView } from '@/core/center/centerMemberView'
import { startSession } from '@/core/session/session'
import { fetchUserProfile } from '@/core/session/userProfile'
import { useUserStore } from '@/core/session/userStore'
import { createLocalServer } from '../local-server/index'
import { browserFetch } from '../local-server/testClient'
import { underWay } from './underWay'

// The original function: tests may replace it with fake timers.
const { setTimeout } = globalThis

/**
 * Waits until the server has answered all requests, except those that the test holds back, and the page
 * has handled the responses and sends no new ones.
 */
export async function settled() {
  for (let quietTurns = 0; quietTurns < 5; quietTurns++) {
    if (underWay.server?.isIdle === false) quietTurns = 0
    await underWay.done()
    await new Promise((done) => setTimeout(done))
  }
}

/**
 * Sends requests without a time limit: on a busy machine a response may take longer than the client would
 * wait.
 */
const patient: AxiosAdapter = (request) => {
  request.timeout = 0
  return getAdapter('fetch', request)(request)
}

/**
 * Starts a local server in this process, which answers the client's own requests. Every test of the file
 * gets fresh sample data. `signIn` signs in and chooses a centre; mount screens after it. `hold(route)`
 * holds back a response until the test releases it.
 */
export function useLocalServer() {
  const server = createLocalServer()
  const begin = async () => {
    underWay.server = server
    await server.restart()
    // A late response may make the page send further requests.
    await settled()
    server.world.reset()
  }
  afterAll(begin)
  beforeEach(async () => {
    await begin()
    Object.assign(apiClient.defaults, { adapter: patient, env: { fetch: browserFetch(server) } })
    setActivePinia(createPinia())
    authSession.clear()
    authSession.markLoggedIn()
    accessTokenCopy.value = ''
    centerMemberView.clear()
    setDefaultAuthorization('')
    setDefaultCenter('')
  })
  return Object.assign(server, { signIn })
}

/** Signs in and chooses a centre. With `center` '' none is chosen, as right after signing in. */
async function signIn(username = 'owner', center = 'A1') {
  startSession(await requestTokens(username, 'orvena', true), { remembered: true })
  const user = useUserStore()
  user.setUserInfo(await fetchUserProfile())
  if (!center) return user
  const membership = (await listMyCenters()).find(({ center_code }) => center_code === center)
  if (!membership) throw new Error(`${username} does not belong to ${center}`)
  user.setCenterAndRole(center, membership.role)
  return user
}
