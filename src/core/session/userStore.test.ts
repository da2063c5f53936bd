import { createPinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { createApp, nextTick } from 'vue'
import { useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { apiClient } from '../apiClient'
import { authSession } from './authSession'
import { centerMemberView } from '../center/centerMemberView'
import { createUserProfileFetcher } from './userProfile'
import { keepUser, useUserStore } from './userStore'

const server = useLocalServer()

it('signs out on this device at once, whatever the server responds', async () => {
  const user = await server.signIn('staff')
  await mountApp({ render: () => null })
  localStorage.setItem('exam-answer-v1:A1:2:9', 'answers')
  server.world.faults = [{ route: 'POST /user/logout/', status: 503 }]
  const seen: unknown[] = []
  window.addEventListener('orvena:session-ended', () => seen.push(user.activeCenter), { once: true })

  const [first, second] = [user.logout(), user.logout()]
  expect([user.isLoggedIn, user.loggingOut, user.activeCenter, user.userInfo]).toEqual([
    false,
    true,
    '',
    null,
  ])
  expect([authSession.getAccess(), localStorage.getItem('exam-answer-v1:A1:2:9')]).toEqual(['', null])
  expect(apiClient.defaults.headers.common.Authorization).toBeUndefined()
  expect(seen).toEqual(['A1'])
  expect([await first, await second]).toEqual([{ serverRevoked: false }, { serverRevoked: false }])
  await vi.waitFor(() => expect(document.body.textContent).toContain('이 기기에서는 로그아웃했습니다.'))
  expect(user.loggingOut).toBe(false)
})

it('asks the server to end the session', async () => {
  const user = await server.signIn()
  expect(await user.logout()).toEqual({ serverRevoked: true })
  authSession.markLoggedIn()
  await expect(apiClient.post('/user/refresh/', undefined, { skipAuthRefresh: true })).rejects.toMatchObject({
    response: { status: 401 },
  })
})

it('follows every renewal of the token', async () => {
  const user = await server.signIn()
  authSession.setAccess('renewed')
  expect(user.accessToken).toBe('renewed')
})

it('ends the member view with the centre, and when the same centre is chosen again', async () => {
  const user = await server.signIn('staff')
  centerMemberView.select('A1', 2, true)
  expect(user.role).toBe('member')
  user.setCenterAndRole('A1', 'staff')
  expect(user.role).toBe('staff')
  expect(() => centerMemberView.select('A1', 3, true)).toThrow('로그인 계정을 다시 확인해 주세요.')
})

it.each([
  ['loaded anew stays in its own centre', true, 1, ['A1', 'instructor', '박강사']],
  ['opened anew begins in the last centre, and stays there', false, 3, ['B2', 'member', '김대표']],
  ['opened anew begins without what somebody else has left', false, 1, ['', '', undefined]],
])('a window %s', async (_, isOwn, id, [center, role, name]) => {
  const load = () => {
    const store = createPinia().use(keepUser)
    createApp({}).use(store)
    return useUserStore(store)
  }
  const { userInfo } = await server.signIn('teacher')
  const user = load()
  user.setUserInfo(userInfo)
  user.setCenterAndRole('A1', 'instructor')
  await nextTick()
  const elsewhere = { activeCenter: 'B2', activeRole: 'member', userInfo: { id, user_name: '김대표' } }
  localStorage.setItem('user', JSON.stringify(elsewhere))
  if (!isOwn) sessionStorage.clear()
  for (const _time of ['opened', 'loaded anew']) {
    const loaded = load()
    expect([loaded.activeCenter, loaded.role, loaded.userInfo?.user_name]).toEqual([center, role, name])
    localStorage.setItem('user', JSON.stringify({ ...elsewhere, activeCenter: 'C3' }))
  }
})

it('removes the exam answers of other accounts', () => {
  const user = useUserStore()
  localStorage.setItem('exam-answer-v1:A1:5:1', 'mine')
  localStorage.setItem('exam-answer-v1:A1:6:1', 'theirs')
  user.setUserInfo({ id: 5 } as never)
  expect(Object.keys(localStorage).filter((key) => key.startsWith('exam'))).toEqual(['exam-answer-v1:A1:5:1'])
})

it('loads the account once in a while, and again in a new session', async () => {
  const session = { version: 0, getAccess: () => 'token' }
  const clock = { now: 0 }
  const request = vi.fn(async () => ({ id: 5 }) as never)
  const fetch = createUserProfileFetcher({ session, request, now: () => clock.now })
  await Promise.all([fetch(), fetch()])
  clock.now = 4_999
  await fetch()
  expect(request).toHaveBeenCalledTimes(1)
  session.version++
  const late = fetch()
  session.version++
  await expect(late).rejects.toThrow('Session changed')
  await fetch()
  expect(request).toHaveBeenCalledTimes(3)
})
