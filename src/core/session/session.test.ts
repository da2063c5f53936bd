import { mount } from '@vue/test-utils'
import { createPinia, getActivePinia, setActivePinia } from 'pinia'
import { afterAll, describe, expect, it, onTestFinished, vi, type Mock } from 'vitest'
import { defineComponent, effectScope, h, onUnmounted, watch, type Component } from 'vue'
import { createMemoryHistory, createRouter, RouterView } from 'vue-router'
import { settled, useLocalServer } from '../../../tests/localServer'
import { members } from '../../../local-server/tables/members'
import { apiClient } from '../apiClient'
import { centerMemberView } from '../center/centerMemberView'
import { openQuestions } from '../overlay/ask'
import { followLeaving } from '../navigation/leaving'
import { examAnswerDraftKey } from './examDrafts'
import { authSession, BY_OTHERS, createAuthSession, type AuthTokens } from './authSession'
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
    { path: '/kiosk', name: 'LessonUserAttendance', component: { render: () => h(Screen) } },
    { path: '/lock', name: 'AttendanceLock', component: { render: () => h(Screen) } },
    { path: '/match', name: 'CenterMatchScoreboard', component: { render: () => h(Screen) } },
    {
      path: '/form',
      name: 'PublicDocumentForm',
      meta: { public: true },
      component: { render: () => h(Screen) },
    },
    { path: '/login', component: nothing },
    { path: '/select-center', component: nothing },
  ],
})
followLeaving(router)
setActivePinia(createPinia())
const connection = effectScope()
connection.run(() => connectSession(router))
// Other test files connect sessions of their own.
afterAll(() => connection.stop())

/** Opens a centre's screen that records how it reacts to changes of the account, and when it is left. */
async function openScreen({ isUnsaved = false, address = '/center/A1/member' } = {}) {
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
  await router.push(address)
  const app = mount({ render: () => h(RouterView) }, { global: { plugins: [getActivePinia()!, router] } })
  onTestFinished(() => app.unmount())
  return { user, events }
}

const NEW_MEMBER = { name: '윤새별', status: '이용중', tags: [], lesson_schedules: [] }
async function requestTokens(username: string) {
  const options = { skipAuth: true, skipAuthRefresh: true }
  const account = { username, password: 'orvena', remember: false }
  return (await apiClient.post<AuthTokens>('/user/login/', account, options)).data
}

/** Lets the access token expire; the server refuses to renew it. */
function refuseRenewal() {
  server.world.now = new Date(Date.now() + 16 * 60_000)
  server.world.faults = [{ route: 'POST /user/refresh/', status: 401 }]
}
/** Clicks a link whose page needs a response first. */
async function click() {
  const removeHook = router.beforeEach(() => apiClient.get('/member/').then(undefined, () => {}))
  await router.push('/match')
  removeHook()
}
const comeBack = () => window.dispatchEvent(Object.assign(new Event('pageshow'), { persisted: true }))
const elsewhere = (key: string | null, newValue: string | null = null) =>
  window.dispatchEvent(new StorageEvent('storage', { key, newValue }))

it.each([
  ['a refused renewal', () => apiClient.get('/member/').catch(() => {}), '/login?next=/center/A1/member'],
  ['a renewal refused during a click', click, '/login?next=/match'],
  [
    'a sign-out in another tab',
    () => {
      localStorage.setItem('orvena:auth:last-end', '1 now')
      localStorage.setItem('orvena:auth:signed-out', '1')
      elsewhere('orvena:auth:signed-out', '1')
    },
    '/login?next=/center/A1/member',
  ],
  ['a sign-out here', signOut, '/login'],
  ['the end of the account', forgetAccount, '/login'],
])('%s closes the screens before they can react', async (_, end, address) => {
  const { user, events } = await openScreen()
  refuseRenewal()
  await end(router)
  await vi.waitFor(() => expect(user.isLoggedIn).toBe(false))
  expect(router.currentRoute.value.fullPath).toBe(address)
  expect(events.filter((event) => event !== 'released')).toEqual(['gone from A1'])
  expect([user.activeCenter, user.userInfo, authSession.getAccess()]).toEqual(['', null, ''])
})

it('sends no requests from screens without a session', async () => {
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

describe('events in other windows', () => {
  const OWNER = '1'
  const SCREENS = {
    'a list': { address: '/center/A1/member' },
    'a half-filled form': { address: '/center/A1/member', isUnsaved: true },
    'a kiosk': { address: '/kiosk' },
    'the lock page': { address: '/lock' },
    'a form for guests': { address: '/form', isUnsaved: true },
    'a running match': { address: '/match', isUnsaved: true },
  }
  /** Another tab of this browser, with a storage of its own. */
  function openTab() {
    const own = new Map<string, string>()
    const storage = {
      getItem: (key: string) => own.get(key) ?? null,
      setItem: (key: string, text: string) => void own.set(key, text),
      removeItem: (key: string) => void own.delete(key),
    }
    return createAuthSession(false, localStorage, storage as Storage)
  }
  async function signInElsewhere(username: string, remembered: boolean) {
    const { access } = await requestTokens(username)
    const tab = openTab()
    tab.clear()
    tab.setRemembered(remembered)
    tab.markLoggedIn()
    tab.setAccess(access)
    return tab
  }
  const EVENTS = {
    'somebody else signs in and is remembered': () => signInElsewhere('staff', true),
    'somebody else signs in, and the token here runs out': () => signInElsewhere('staff', false),
    'somebody else signs out': async () => openTab().markLoggedOut('2'),
    'the own person signs out': async () => openTab().markLoggedOut(OWNER),
    'the server ends the session': async () => openTab().markLoggedOut(BY_OTHERS),
  }
  const [REMEMBERED, HIDDEN, OTHER_LEFT, OWN_LEFT, REFUSED] = Object.keys(EVENTS) as (keyof typeof EVENTS)[]
  const CASES: [keyof typeof EVENTS, Record<keyof typeof SCREENS, string>][] = [
    ...[REMEMBERED, HIDDEN].map((event) => [
      event,
      {
        // The page is loaded again and the sign-in page leads back to it.
        'a list': 'begins anew at /center/A1/member',
        'a half-filled form': 'is covered',
        // A kiosk opens the sign-in page itself as soon as nobody is signed in.
        'a kiosk': 'stays',
        'the lock page': 'begins anew at /lock',
        'a form for guests': 'stays',
        'a running match': 'stays',
      },
    ]),
    ...[OTHER_LEFT, REFUSED].map((event) => [
      event,
      {
        'a list': 'leads to /login',
        'a half-filled form': 'is covered',
        'a kiosk': 'stays',
        'the lock page': 'leads to /login',
        'a form for guests': 'stays',
        'a running match': 'stays',
      },
    ]),
    [
      OWN_LEFT,
      {
        'a list': 'leads to /login',
        'a half-filled form': 'leads to /login',
        'a kiosk': 'stays',
        'the lock page': 'leads to /login',
        'a form for guests': 'stays',
        'a running match': 'leads to /login',
      },
    ],
  ] as never
  const table = CASES.flatMap(([event, outcomes]) =>
    Object.entries(outcomes).flatMap(([screen, outcome]) =>
      [false, true].map((isAside) => ({ event, screen, outcome, isAside })),
    ),
  ) as { event: keyof typeof EVENTS; screen: keyof typeof SCREENS; outcome: string; isAside: boolean }[]

  function seen(address: string, reload: Mock) {
    const place = router.currentRoute.value.path
    if (reload.mock.calls.length) return `begins anew at ${location.pathname}`
    if (sessionPause.value) return 'is covered'
    return place === address ? 'stays' : `leads to ${place}`
  }

  it.each(table)(
    'when $event, $screen $outcome (kept aside meanwhile: $isAside)',
    async ({ event, screen, outcome, isAside }) => {
      const reload = vi.spyOn(location, 'reload').mockImplementation(() => {})
      onTestFinished(() => sessionPause.value?.giveUp())
      const { address } = SCREENS[screen]
      const { user } = await openScreen(SCREENS[screen])
      authSession.setRemembered(false)

      if (isAside) window.dispatchEvent(new Event('pagehide'))
      const before = { ...localStorage }
      await EVENTS[event]()
      if (isAside) comeBack()
      else
        for (const [key, text] of Object.entries({ ...localStorage }))
          if (text !== before[key]) elsewhere(key, text)
      if (event === HIDDEN) {
        await settled()
        expect([router.currentRoute.value.path, user.isLoggedIn]).toEqual([address, true])
        server.world.now = new Date(Date.now() + 16 * 60_000)
        void apiClient.get('/member/').catch(() => {})
      }
      await settled()

      expect(seen(address, reload)).toBe(outcome)
      // No request is sent with anybody's token any more.
      expect(authSession.getAccess()).toBe('')
      expect(user.isLoggedIn).toBe(/anew|covered/.test(outcome))
    },
  )

  it.each([
    ['', () => elsewhere('access_token')],
    [' while it was kept aside', comeBack],
  ])('keeps its session when a sign-in elsewhere ends the remembered one%s', async (_, hear) => {
    const { user } = await openScreen()
    window.dispatchEvent(new Event('pagehide'))
    await signInElsewhere('staff', false)
    hear()
    expect((await apiClient.get('/user/me/')).data.username).toBe('owner')
    expect([user.isLoggedIn, localStorage.getItem('access_token')]).toEqual([true, null])
  })

  it('stores a renewed token where the other tabs of its account read it', async () => {
    await openScreen()
    authSession.setRemembered(false)
    await signInElsewhere('owner', true)
    elsewhere('access_token', localStorage.getItem('access_token'))
    server.world.now = new Date(Date.now() + 16 * 60_000)
    await apiClient.get('/user/me/')
    expect(localStorage.getItem('access_token')).toBe(authSession.getAccess())
  })

  it.each([
    ['this account', OWNER, 'begins anew at /login'],
    ['another account', '2', 'stays'],
  ])('closes the page only if its own account was deleted: %s', async (_, account, outcome) => {
    const reload = vi.spyOn(location, 'reload').mockImplementation(() => {})
    await openScreen({ isUnsaved: true })
    localStorage.clear()
    elsewhere('orvena:auth:deleted', account)
    elsewhere(null)
    expect(seen(address, reload)).toBe(outcome)
    expect(!!authSession.getAccess()).toBe(outcome === 'stays')
  })

  const address = '/center/A1/member'
  it.each([
    ['signed out, and somebody else in', OWNER, 'staff', 'begins anew at /center/A1/member'],
    ['signed out and in again', OWNER, 'owner', 'stays'],
    ['been signed out by somebody else, who is in again', '2', 'staff', 'is covered'],
  ])('a page that Back restores after its person has %s: %s, %s, %s', async (_, by, next, outcome) => {
    const reload = vi.spyOn(location, 'reload').mockImplementation(() => {})
    onTestFinished(() => sessionPause.value?.giveUp())
    await openScreen({ isUnsaved: true })
    authSession.setRemembered(false)
    window.dispatchEvent(new Event('pagehide'))
    openTab().markLoggedOut(by)
    // A token that is issued at another time differs from the first one.
    server.world.now = new Date(Date.now() + 60_000)
    await signInElsewhere(next, next === 'owner')
    comeBack()
    await settled()
    expect(seen(address, reload)).toBe(outcome)
  })
})

it('delays requests of a page with unsaved input until its account has signed in again', async () => {
  const { events } = await openScreen({ isUnsaved: true })
  refuseRenewal()
  const { version } = authSession
  const saved = apiClient.post('/member/', NEW_MEMBER)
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

it('shows an employee only their own children when delayed requests of the member view are sent', async () => {
  await openScreen({ isUnsaved: true })
  centerMemberView.select('A1', 1, true)
  onTestFinished(() => centerMemberView.clear())
  refuseRenewal()
  const lost = apiClient.get('/member/my/')
  await vi.waitFor(() => expect(sessionPause.value).toBeTruthy())
  const reservations = apiClient.get('/lesson/12/reservations/', { params: { date: server.world.today } })
  await continueSession(router, await requestTokens('owner'))
  await lost
  expect((await reservations).data).toMatchObject({ can_manage: false, members: [] })
})

it.each([
  ['another account signs in', async (router) => continueSession(router, await requestTokens('staff')), '2'],
  ['it is given up', giveUpInput, undefined],
] as [string, typeof giveUpInput, string | undefined][])(
  'drops unsaved input when %s',
  async (_, end, account) => {
    const { user, events } = await openScreen({ isUnsaved: true })
    refuseRenewal()
    const saved = apiClient.post('/member/', NEW_MEMBER).catch((error) => error.code)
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
const signOutByOthers = (from: typeof router) => signOut(from, '/login', { isByOthers: true })
async function signOutAndAgree(from: typeof router) {
  const leaving = signOut(from)
  await vi.waitFor(() => expect(openQuestions.size).toBe(1))
  openQuestions.forEach(({ answer }) => answer(true))
  await leaving
}
it.each([
  ['the server ended the session and its account comes back', lose, 'owner', 'answers'],
  ['the server ended the session and somebody else comes', lose, 'staff', null],
  ['the person signed out', signOutAndAgree, 'owner', null],
  ['others signed the person out', signOutByOthers, 'owner', 'answers'],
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
