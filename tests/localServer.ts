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

// Taken before a test puts fake timers in its place.
const { setTimeout } = globalThis

/**
 * Waits until nothing is under way any more: the server has answered everything (except for what a test holds back), and the page
 * has taken it in and asks for nothing else.
 */
export async function settled() {
  for (let quietTurns = 0; quietTurns < 5; quietTurns++) {
    if (underWay.server?.isIdle === false) quietTurns = 0
    await underWay.done()
    await new Promise((done) => setTimeout(done))
  }
}

/** On a busy machine an answer may take longer than the client would wait for it. */
const patient: AxiosAdapter = (request) => {
  request.timeout = 0
  return getAdapter('fetch', request)(request)
}

/**
 * A local server in this process that answers the client's own requests, fresh for every test of the file. `signIn` makes
 * the account and its centre current, as a person finds them after choosing a centre; mount screens after it.
 * `hold(route)` keeps an answer back until the test releases it.
 */
export function useLocalServer() {
  const server = createLocalServer()
  const begin = async () => {
    underWay.server = server
    await server.restart()
    // A late answer may still ask for more.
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

/** Without a centre (an empty text) the account has chosen none yet. */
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
