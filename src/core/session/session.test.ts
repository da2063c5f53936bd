import { mount } from '@vue/test-utils'
import { createPinia, getActivePinia, setActivePinia } from 'pinia'
import { expect, it, onTestFinished, vi } from 'vitest'
import { defineComponent, h, onUnmounted, watch, type Component } from 'vue'
import { createMemoryHistory, createRouter, RouterView } from 'vue-router'
import { settled, useLocalServer } from '../../../tests/localServer'
import { members } from '../../../local-server/tables/members'
import { apiClient } from '../apiClient'
import { examAnswerDraftKey } from './examDrafts'
import { authSession, type AuthTokens } from './authSession'
import { connectSession, continueSession, forgetAccount, giveUpInput, signOut, startSession } from './session'
import { sessionPause } from './sessionPause'
import { guardInput } from './unsavedInput'

const server = useLocalServer()

let Screen: Component
const nothing = { render: () => null }
const router = createRouter({
  history: createMemoryHistory(),
  routes: [
    { path: '/center/A1/member', component: { render: () => h(Screen) } },
    { path: '/login', component: nothing },
    { path: '/select-center', component: nothing },
  ],
})
setActivePinia(createPinia())
connectSession(router)

/** A screen of a centre that hears of everything that happens to the account. */
async function openScreen({ isUnsaved = false } = {}) {
  const user = await server.signIn()
  const events: string[] = []
  Screen = defineComponent(() => {
    const stop = guardInput({ isUnsaved: () => isUnsaved, release: () => events.push('released') })
    watch(
      () => [user.accessToken, user.activeCenter, user.userInfo],
      () => events.push('reacted'),
      { flush: 'sync' },
    )
    onUnmounted(() => {
      stop()
      events.push(`gone from ${user.activeCenter}`)
    })
    return () => h('p')
  })
  await router.push('/center/A1/member')
  const app = mount({ render: () => h(RouterView) }, { global: { plugins: [getActivePinia()!, router] } })
  onTestFinished(() => app.unmount())
  return { user, events }
}

async function requestTokens(username: string) {
  const options = { skipAuth: true, skipAuthRefresh: true }
  return (await apiClient.post<AuthTokens>('/user/login/', { username, password: 'orvena' }, options)).data
}

/** The access token has run out, and the server renews none. */
function refuseRenewal() {
  server.world.now = new Date(Date.now() + 16 * 60_000)
  server.world.faults = [{ route: 'POST /user/refresh/', status: 401 }]
}
const elsewhere = (key: string | null, newValue: string | null = null) =>
  window.dispatchEvent(new StorageEvent('storage', { key, newValue }))

it.each([
  ['a refused renewal', () => apiClient.get('/member/').catch(() => {}), '/login?next=/center/A1/member'],
  [
    'a sign-out in another tab',
    () => {
      localStorage.setItem('orvena:auth:signed-out', '1')
      elsewhere('orvena:auth:signed-out', '1')
    },
    '/login?next=/center/A1/member',
  ],
  ['a sign-out here', signOut, '/login'],
  ['the end of the account', forgetAccount, '/login'],
])('%s takes the screens away before they could react to it', async (_, end, address) => {
  const { user, events } = await openScreen()
  refuseRenewal()
  await end(router)
  await vi.waitFor(() => expect(user.isLoggedIn).toBe(false))
  expect(router.currentRoute.value.fullPath).toBe(address)
  expect(events.filter((event) => event !== 'released')).toEqual(['gone from A1'])
  expect([user.activeCenter, user.userInfo, authSession.getAccess()]).toEqual(['', null, ''])
})

it('has screens without a session ask for nothing', async () => {
  await openScreen()
  refuseRenewal()
  const leaving = vi.fn()
  const removeHook = router.beforeEach(async () => {
    await expect(apiClient.get('/member/')).rejects.toMatchObject({ code: 'ERR_CANCELED' })
    leaving()
  })
  await apiClient.get('/member/').catch(() => {})
  await vi.waitFor(() => expect(leaving).toHaveBeenCalled())
  removeHook()
})

it.each([
  ['the server ended the session', true, '/center/A1/member'],
  ['the person signed out', false, '/login'],
])('keeps unsaved input or lets it go when in another tab %s', async (_, isRefused, address) => {
  await openScreen({ isUnsaved: true })
  if (isRefused) localStorage.setItem('orvena:auth:refused', '1')
  localStorage.setItem('orvena:auth:signed-out', '1')
  elsewhere('orvena:auth:signed-out', '1')
  await settled()
  expect([!!sessionPause.value, router.currentRoute.value.path]).toEqual([isRefused, address])
  sessionPause.value?.giveUp()
})

it('holds what a page with unsaved input asks for until its account has signed in again', async () => {
  const { events } = await openScreen({ isUnsaved: true })
  refuseRenewal()
  const { version } = authSession
  const saved = apiClient.post('/member/', { name: '윤새별' })
  await vi.waitFor(() => expect(sessionPause.value?.account).toBe('1'))
  const asked = apiClient.get('/member/')
  await settled()
  expect([authSession.isLoggedOut(), authSession.getAccess()]).toEqual([true, ''])

  await continueSession(router, await requestTokens('owner'))
  expect([(await saved).status, (await asked).status]).toEqual([200, 200])
  expect(server.world.rows(members, 'A1').rows.filter(({ name }) => name === '윤새별')).toHaveLength(1)
  expect([sessionPause.value, authSession.version, events.includes('released')]).toEqual([
    undefined,
    version,
    false,
  ])
})

it.each([
  ['another account signs in', async (router) => continueSession(router, await requestTokens('staff')), '2'],
  ['it is given up', giveUpInput, undefined],
] as [string, typeof giveUpInput, string | undefined][])(
  'drops unsaved input when %s',
  async (_, end, account) => {
    const { user, events } = await openScreen({ isUnsaved: true })
    refuseRenewal()
    const saved = apiClient.post('/member/', { name: '윤새별' }).catch((error) => error.code)
    await vi.waitFor(() => expect(sessionPause.value).toBeTruthy())
    await end(router)
    expect([await saved, events.at(-1)]).toEqual(['ERR_CANCELED', 'gone from A1'])
    expect([user.isLoggedIn, router.currentRoute.value.path]).toEqual(
      account ? [true, '/select-center'] : [false, '/login'],
    )
    expect(server.world.rows(members, 'A1').rows.some(({ name }) => name === '윤새별')).toBe(false)
  },
)

const lose = () => apiClient.get('/member/').catch(() => {})
it.each([
  ['the server ended the session and its account comes back', lose, 'owner', 'answers'],
  ['the server ended the session and somebody else comes', lose, 'staff', null],
  ['the person signed out', signOut, 'owner', null],
])('keeps the answers of a running exam or not: %s', async (_, end, next, kept) => {
  const { user } = await openScreen()
  const key = examAnswerDraftKey('A1', 1, 9)
  localStorage.setItem(key, 'answers')
  refuseRenewal()
  await end(router)
  await vi.waitFor(() => expect(user.isLoggedIn).toBe(false))
  startSession(await requestTokens(next))
  expect(localStorage.getItem(key)).toBe(kept)
})
