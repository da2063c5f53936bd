import { beforeEach, describe, expect, it, vi } from 'vitest'
import { changeFile } from '../../tests/changedFile'
import { useLocalServer } from '../../tests/localServer'
import { apiClient, onSessionLoss, refreshAccess, setDefaultCenter } from './apiClient'
import { authSession, readTokenUserId } from './session/authSession'
import { centerMemberView } from './center/centerMemberView'
import { failureKind } from './errors'
import { progressIndicator } from './overlay/progress'
import { pauseSession, sessionPause } from './session/sessionPause'
import { streamingAdapter } from './streamingAdapter'

const server = useLocalServer()
let sent: { method: string; path: string; headers: Headers; body: string }[]
beforeEach(() => {
  const { fetch } = apiClient.defaults.env as unknown as { fetch: typeof globalThis.fetch }
  sent = []
  Object.assign(apiClient.defaults.env!, {
    fetch: async (input: RequestInfo, init?: RequestInit) => {
      const request = new Request(input, init)
      const body = await request.clone().text()
      sent.push({
        method: request.method,
        path: new URL(request.url).pathname,
        headers: request.headers,
        body,
      })
      return fetch(request)
    },
  })
})
const calls = (path: string) => sent.filter((request) => request.path === `/api${path}`)
const header = (name: string) => sent.at(-1)!.headers.get(name)
const expireAccess = () => {
  // The page doesn't notice that its token has expired.
  server.world.now = new Date(Date.now() + 16 * 60_000)
}

describe('the centre of a request', () => {
  it.each([
    ['its own', { headers: { 'X-Center-Code': 'own' } }, 'own'],
    ["the route's", {}, 'route'],
    ['none at all', { skipCenter: true, headers: { 'X-Center-Code': 'own' } }, null],
  ])('is %s', async (_, options, expected) => {
    await server.signIn()
    setDefaultCenter('route')
    await apiClient.get('/center/my/', options)
    expect(header('X-Center-Code')).toBe(expected)
  })

  it('is the stored one until a route names another', async () => {
    await server.signIn()
    await apiClient.get('/center/my/')
    expect(header('X-Center-Code')).toBe('A1')
  })
})

describe('the member view', () => {
  it('is sent only for its own centre, and never without the token', async () => {
    const user = await server.signIn('staff')
    centerMemberView.select('A1', user.userInfo!.id, true)
    const told = []
    for (const options of [{}, { headers: { 'X-Center-Code': 'B2' } }, { skipMemberView: true }]) {
      await apiClient.get('/center/my/', options)
      told.push(header('X-Center-View'))
    }
    expect(told).toEqual(['member', null, null])
    expect(user.role).toBe('member')
  })

  it('loads again in the new view what is still needed, and drops all else', async () => {
    await server.signIn('staff')
    server.world.faults = ['GET /user/me/', 'POST /notification/send/'].map((route) => ({
      route,
      status: 500,
    }))
    const taken = new AbortController()
    const late = server.hold('GET /member/')
    const answers = Promise.allSettled([
      apiClient.get('/center/my/'),
      apiClient.get('/user/me/'),
      apiClient.post('/notification/send/'),
      apiClient.get('/member/', { headers: { 'X-Center-Code': 'B2' } }),
      apiClient.get('/member/', { signal: taken.signal }),
      apiClient.get('/center/my/', { skipMemberView: true }),
    ])
    await late.asked
    centerMemberView.clear()
    taken.abort()
    late.release()
    const shown = { value: { status: 200 } }
    const dropped = { reason: { code: 'ERR_CANCELED' } }
    expect(await answers).toMatchObject([shown, shown, dropped, dropped, dropped, shown])
  })
})

describe('a refused token', () => {
  it('is renewed although the centre changes meanwhile', async () => {
    await server.signIn()
    const old = authSession.getAccess()
    const renewal = server.hold('POST /user/refresh/')
    const renewed = refreshAccess()
    await renewal.asked
    centerMemberView.clear()
    renewal.release()
    expect((await renewed).data.access).toBe(authSession.getAccess())
    expect(authSession.getAccess()).not.toBe(old)
  })

  it('is renewed once for a burst of requests, and each is sent again', async () => {
    await server.signIn()
    const old = authSession.getAccess()
    expireAccess()
    const answers = await Promise.all(
      ['/center/my/', '/user/me/', '/member/'].map((url) => apiClient.get(url)),
    )
    expect(answers.map(({ status }) => status)).toEqual([200, 200, 200])
    expect(calls('/user/refresh/')).toHaveLength(1)
    expect(calls('/user/refresh/')[0]).toMatchObject({ body: '' })
    expect(authSession.getAccess()).not.toBe(old)
    expect(header('Authorization')).toBe(`Bearer ${authSession.getAccess()}`)
  })

  it('does not cause a second renewal when the refusal arrives late', async () => {
    await server.signIn()
    expireAccess()
    const refusal = server.hold('GET /member/', { status: 401 })
    const late = apiClient.get('/member/')
    await refusal.asked
    await apiClient.get('/center/my/')
    refusal.release()
    expect((await late).data.count).toBe(87)
    expect(calls('/user/refresh/')).toHaveLength(1)
  })

  it('ends the attempts when it is refused a second time', async () => {
    await server.signIn()
    server.world.faults = [{ route: 'GET /member/', status: 401, times: 2 }]
    await expect(apiClient.get('/member/')).rejects.toMatchObject({ response: { status: 401 } })
    expect([calls('/member/').length, calls('/user/refresh/').length]).toEqual([2, 1])
  })

  it('of an earlier session does not affect the current one', async () => {
    await server.signIn()
    const refusal = server.hold('GET /member/', { status: 401 })
    const options = { skipMemberView: true }
    const late = apiClient.get('/member/', options).catch((error) => error.response.status)
    await refusal.asked
    await server.signIn('staff')
    refusal.release()
    expect(await late).toBe(401)
    expect(calls('/user/refresh/')).toHaveLength(0)
    expect(readTokenUserId(authSession.getAccess())).toBe('2')
  })

  it('ends the session when the server refuses to renew it', async () => {
    await server.signIn()
    const ended = vi.fn()
    onSessionLoss({ pause: () => false, ended, replaced: () => {} })
    expireAccess()
    server.world.faults = [{ route: 'POST /user/refresh/', status: 401 }]
    const refusals = ['/center/my/', '/member/'].map((url) =>
      apiClient.get(url).catch((e) => e.response.status),
    )
    expect(await Promise.all(refusals)).toEqual([401, 401])
    expect([authSession.isLoggedOut(), authSession.getAccess()]).toEqual([true, ''])
    expect(ended).toHaveBeenCalledTimes(1)
  })
})

it.each([
  ['sent after a sign-in within the hour', 50, 'done'],
  ['refused after a weekend', 64 * 60, 'refused'],
])('a message that waits for its account is %s', async (_outcome, minutes, expected) => {
  await server.signIn()
  const tokens = { access: authSession.getAccess() }
  // These tokens stay valid.
  server.world.now = new Date()
  const pause = () => {
    pauseSession('1')
    return true
  }
  onSessionLoss({ pause, ended: () => {}, replaced: () => {} })
  const faults = ['POST /notification/send/', 'POST /user/refresh/'].map((route) => ({ route, status: 401 }))
  server.world.faults = faults
  const message = {
    phone_number: ['01012345678'],
    message: '오늘은 쉽니다.',
    send_type: 'sms',
    alert_type: 'manual',
  }
  const send = () => apiClient.post('/notification/send/', message).then(() => 'done', failureKind)
  const pressedBefore = send()
  await vi.waitFor(() => expect(sessionPause.value).toBeTruthy())
  const pressedMeanwhile = send()
  vi.useFakeTimers({ now: Date.now() + minutes * 60_000, toFake: ['Date'] })
  authSession.markLoggedIn()
  sessionPause.value!.goOn(tokens)
  expect(await Promise.all([pressedBefore, pressedMeanwhile])).toEqual([expected, expected])
  // The progress bar has ended.
  await progressIndicator.calm()
})

it('never continues under the account of another tab', async () => {
  await server.signIn('owner')
  const replaced = vi.fn(authSession.abandon)
  onSessionLoss({ pause: () => false, ended: () => {}, replaced })
  // Sign in as in another tab: the browser gets a new refresh cookie.
  const options = { skipAuth: true, skipAuthRefresh: true }
  await apiClient.post('/user/login/', { username: 'staff', password: 'orvena', remember: false }, options)
  expireAccess()
  await expect(apiClient.post('/member/', { name: '김하나' })).rejects.toMatchObject({
    code: 'SESSION_CHANGED',
  })
  expect([calls('/member/').length, authSession.getAccess()]).toEqual([1, ''])
  expect(replaced).toHaveBeenCalledTimes(1)
})

it('keeps the session through a lost connection', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  await server.signIn()
  server.world.faults = [{ route: 'PATCH /member/{id}/', lost: true }]
  await expect(apiClient.patch('/member/1/', { name: '가', expected_values: {} })).rejects.toMatchObject({
    code: 'ERR_NETWORK',
  })
  expect(calls('/user/refresh/')).toHaveLength(0)
  expect(authSession.getAccess()).toBeTruthy()
})

it.each([
  ['uncertain', 'a maintenance page', '<!DOCTYPE html>\n<title>점검 중</title>', {}],
  ['uncertain', 'a page in XML', '<?xml version="1.0"?>\n<!DOCTYPE html>', {}],
  ['uncertain', 'a page that begins with a comment', '\n<!-- 점검 중 -->\n<html></html>', {}],
  ['uncertain', 'a page without a root', '<meta http-equiv="refresh" content="5">', {}],
  ['done', 'empty', '', {}],
  ['done', 'a text', 'OK', {}],
  ['done', 'a downloaded page', '<!DOCTYPE html>', { responseType: 'blob' }],
] as const)('counts a write as %s if its response is %s', async (outcome, _response, body, options) => {
  const headers = { 'Content-Type': 'text/html; charset=utf-8' }
  Object.assign(apiClient.defaults.env!, { fetch: async () => new Response(body, { headers }) })
  const write = apiClient.post('/notification/send/', {}, options)
  expect(await write.then(() => 'done', failureKind)).toBe(outcome)
})

it('ends the progress bar when a long list gets a maintenance page', async () => {
  const finish = vi.fn()
  vi.spyOn(progressIndicator, 'begin').mockReturnValue(finish)
  Object.assign(apiClient.defaults.env!, { fetch: async () => new Response('<!DOCTYPE html>') })
  const list = apiClient.get('/member/', { adapter: streamingAdapter })
  expect(await list.catch(failureKind)).toBe('uncertain')
  expect(finish).toHaveBeenCalled()
})

it('leaves the content type of a form with files to the platform', async () => {
  await server.signIn()
  const form = new FormData()
  form.append('file', new Blob(['x']), 'x.png')
  await apiClient.post('/member/', form).catch(() => {})
  expect(header('Content-Type')).toMatch(/^multipart\/form-data; ?boundary=/)
})

it('sends nothing if a file has changed since it was chosen', async () => {
  await server.signIn()
  const form = new FormData()
  form.append('file', changeFile(new File(['x'], 'x.png')))
  const before = sent.length
  await expect(apiClient.post('/member/', form)).rejects.toThrow('파일을 다시 선택해 주세요.')
  expect(sent).toHaveLength(before)
})

it('renews the token by the cookie alone', async () => {
  await server.signIn()
  authSession.setAccess()
  const { data } = await refreshAccess()
  expect(authSession.getAccess()).toBe(data.access)
  expect(header('Content-Type')).toBe('text/plain')
})
