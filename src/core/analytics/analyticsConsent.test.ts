/*
 * Checks consent to analytics by simulating visits in a separate happy-dom window with a stubbed
 * server. `visit` starts the module and returns handles to what it shows, sends and puts into the
 * measuring frame. Tests then make choices, change pages or accounts and answer the tag by hand,
 * because a context is requested only after the tag has given its ids. The last tests cover
 * campaign reading and the choice of calls that carry a context.
 */
import { Window as Page } from 'happy-dom'
import { expect, test, vi } from 'vitest'
import { readAnalyticsCampaign } from './analyticsCampaign'
import { createAnalyticsConsent, needsAnalyticsContext, type AnalyticsStart } from './analyticsConsent'

/**
 * Gives ids that differ only in the last digit, so a test can tell the first context from the
 * second.
 */
const token = (digit: number) => `00000000-0000-4000-8000-00000000000${digit}`
const config = { enabled: true, measurement_id: 'G-ABCDEF12', allowed_campaign_ids: ['spring-2026'] }

/** Simulates a visit to one of the service's hosts. The measuring script loads at once. */
async function visit(options: Partial<AnalyticsStart> = {}, url = 'https://app.example.com/login') {
  // Script files aren't fetched but count as loaded, so the code that waits for them goes on. The
  // frame's page is really loaded: the virtual server answers for the app's host from `./public`.
  const page = new Page({
    url,
    settings: {
      disableJavaScriptFileLoading: true,
      handleDisabledFileLoadingAsSuccess: true,
      enableIframePageLoading: true,
      fetch: { virtualServers: [{ url: 'https://app.example.com/', directory: './public' }] },
    },
  })
  const view = page as unknown as Window & { dataLayer?: any[] }
  let contexts = 0
  const sent: string[] = []
  // Reading the configuration is not recorded in `sent`. Other calls appear as consent and token,
  // for example 'granted new' if no token was passed.
  const request = vi.fn(async (_method: string, path: string, body?: any) => {
    if (path.endsWith('/config/')) return config
    sent.push(`${body.consent} ${body.context_token ?? 'new'}`)
    // A token that is passed comes back unchanged; only a call without one creates the next. The
    // number in a token therefore tells how many contexts were created.
    return { enabled: true, consent: body.consent, context_token: body.context_token ?? token(++contexts) }
  })
  const analytics = createAnalyticsConsent(view, 'example.com')
  const route = { name: 'Login', path: '/login' }
  await analytics.start({
    enabled: true,
    production: true,
    native: false,
    surface: 'app',
    route,
    request,
    ...options,
  })
  const state = { enabled: false, consent: '', open: false }
  analytics.subscribe((next) => Object.assign(state, next))
  const frame = () => view.document.querySelector('iframe')
  // Reads the queue in the frame's window, not in the client's. Without a frame it is empty.
  const heard = () => (frame()?.contentWindow as typeof view | null)?.dataLayer?.slice() ?? []
  // Plays the part of the measuring script, which isn't there to answer: it calls the callback of
  // every `get` command in the queue, including those answered earlier.
  const answerTag = () => {
    for (const [command, , field, found] of heard())
      if (command === 'get') found(field === 'client_id' ? '12.34' : '56')
  }
  const pageViews = () =>
    heard()
      .filter(([, name]) => name === 'page_view')
      .map(([, , details]) => details.page_name)
  return { view, analytics, state, sent, request, answerTag, heard, frame, pageViews }
}

// In each of these cases even the configuration isn't requested, and neither a choice nor a change
// of account may have an effect.
test.each([
  ['the switch is off', { enabled: '' }, 'https://app.example.com/'],
  ['it runs in a shell', { native: true }, 'https://app.example.com/'],
  ['the host is foreign', {}, 'https://example.org/'],
])('nothing is asked, kept or sent while %s', async (_reason, options, url) => {
  const { analytics, state, view, request } = await visit(options, url)
  analytics.choose('granted')
  analytics.accountChanged(1)
  analytics.accountChanged()
  expect([state.open, analytics.context(), view.document.cookie]).toEqual([false, '', ''])
  expect(request).not.toHaveBeenCalled()
})

test('measures named pages after the visitor agreed, and forgets everything after a refusal', async () => {
  const { analytics, state, view, sent, answerTag, heard, frame, pageViews } = await visit()
  expect(state).toEqual({ enabled: true, consent: 'unknown', open: true })
  expect(view.document.querySelector('script')).toBeNull()

  analytics.choose('granted')
  await vi.waitFor(() => expect(pageViews()).toEqual(['login']))
  answerTag()
  await vi.waitFor(() => expect(analytics.context()).toBe(token(1)))
  // The member list isn't among the measured pages. Its path contains the id of a center, which
  // must not turn up anywhere in the queue.
  analytics.navigate({ name: 'MemberList', path: '/center/A1/member' })
  analytics.navigate({ name: 'Signup', path: '/signup' })
  expect(pageViews()).toEqual(['login', 'signup'])
  expect(JSON.stringify(heard())).not.toContain('A1')

  // Stands for a cookie that the measuring script has left on the parent domain. The refusal has
  // to delete it, so that only the choice itself remains.
  view.document.cookie = '_ga_X=1; Domain=example.com; Path=/'
  analytics.choose('denied')
  // The refusal names the existing context, so the server knows which one it concerns.
  expect(sent).toEqual(['granted new', `denied ${token(1)}`])
  await vi.waitFor(() => expect(view.document.cookie).toBe('orvena_analytics_consent_v1=denied'))
  expect([analytics.context(), frame()]).toEqual(['', null])
})

test('loads the script in an empty page of its own, never in the client', async () => {
  const { view, analytics, frame, pageViews } = await visit()
  analytics.choose('granted')
  await vi.waitFor(() => expect(pageViews()).toEqual(['login']))
  expect(view.document.querySelector('script')).toBeNull()
  expect(frame()!.referrerPolicy).toBe('no-referrer')
  expect(frame()!.contentWindow!.location.href).toBe('https://app.example.com/measure.html')
})

test('keeps the script out after a refusal while it loads, and loads it after a later agreement', async () => {
  const { analytics, frame, pageViews } = await visit()
  analytics.choose('granted')
  // Kept because the refusal takes this frame out of the page, and the later agreement creates
  // another.
  const first = frame()!
  analytics.choose('denied')
  expect(frame()).toBeNull()
  analytics.choose('granted')
  // The load event of the removed frame arrives late. It must not put the script into that frame,
  // although consent is granted again by now.
  first.dispatchEvent(new Event('load'))
  await vi.waitFor(() => expect(pageViews()).toEqual(['login']))
  expect(first.contentDocument?.querySelector('script') ?? null).toBeNull()
})

test('notices a refusal in another tab before the next call', async () => {
  const { analytics, state, view, answerTag, pageViews } = await visit()
  analytics.choose('granted')
  await vi.waitFor(() => expect(pageViews()).toEqual(['login']))
  answerTag()
  await vi.waitFor(() => expect(analytics.context()).toBe(token(1)))
  // Written directly to the cookie, as another tab would do, so the module isn't told about it.
  view.document.cookie =
    'orvena_analytics_consent_v1=denied; Domain=example.com; Path=/; Secure; SameSite=Lax'
  // `context()` is evaluated first and has to read the cookie again; the state is already updated
  // when the second element is read.
  expect([analytics.context(), state.consent]).toEqual(['', 'denied'])
})

test('keeps the context if the visitor agrees again while it is being confirmed', async () => {
  const { analytics, sent, request, answerTag, pageViews } = await visit()
  analytics.choose('granted')
  await vi.waitFor(() => expect(pageViews()).toEqual(['login']))
  answerTag()
  await vi.waitFor(() => expect(analytics.context()).toBe(token(1)))
  let confirm = (_answer: any) => {}
  // Holds back the next answer. This call bypasses the stub's own code, so it doesn't appear in
  // `sent`.
  request.mockReturnValueOnce(new Promise((done) => (confirm = done)))
  analytics.accountChanged(1)
  answerTag()
  // The three calls are the configuration, the first agreement and the confirmation that is now
  // pending.
  await vi.waitFor(() => expect(request).toHaveBeenCalledTimes(3))
  analytics.choose('granted')
  confirm({ enabled: true, consent: 'granted', context_token: token(1) })
  answerTag()
  await vi.waitFor(() => expect(sent).toHaveLength(2))
  // The second recorded call carries the first token. Had the context been lost in between, it
  // would read 'granted new'.
  expect(sent).toEqual(['granted new', `granted ${token(1)}`])
})

test('creates a new context for another account', async () => {
  const { analytics, sent, answerTag, pageViews } = await visit()
  analytics.choose('granted')
  await vi.waitFor(() => expect(pageViews()).toEqual(['login']))
  answerTag()
  await vi.waitFor(() => expect(analytics.context()).toBe(token(1)))
  // Signing in as the first account keeps the context; the change from 1 to 2 ends it. The next
  // token is therefore number 2, and the old one is reported as denied.
  analytics.accountChanged(1)
  analytics.accountChanged(2)
  answerTag()
  await vi.waitFor(() => expect(analytics.context()).toBe(token(2)))
  expect(sent).toContain(`denied ${token(1)}`)
})

// Listed parameters win over the referrer, as in the first row. In the second the source is
// unknown, so the referring site decides.
test.each([
  ['utm_source=naver&utm_medium=cpc', 'https://www.google.com/', { source: 'naver', medium: 'cpc' }],
  ['utm_source=unlisted', 'https://search.naver.com/?q=x', { source: 'naver', medium: 'organic' }],
  ['utm_campaign=other', '', undefined],
  ['utm_campaign=spring-2026', '', { id: 'spring-2026' }],
])('the campaign of %s from %s', (query, referrer, campaign) => {
  // `toEqual` ignores undefined fields, so the expected campaigns name only the accepted values.
  expect(readAnalyticsCampaign(query, config.allowed_campaign_ids, referrer)).toEqual(campaign)
})

test('sends the context only with creating calls to the own server', () => {
  const base = 'https://api.example.com/api'
  // A query doesn't matter, but the path has to be that of a collection: '/member/7/' addresses a
  // single record. The last address has a matching path on a foreign host.
  const addresses = [
    '/member/',
    '/billing/orders/?a=1',
    '/member/7/',
    '/member/?x=1',
    'https://other.test/api/member/',
  ]
  expect(addresses.map((address) => needsAnalyticsContext(address, base))).toEqual([
    true,
    true,
    false,
    true,
    false,
  ])
})
