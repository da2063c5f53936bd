import type { RouteLocationNormalizedLoaded } from 'vue-router'
import { answerFields } from '@/core/refusal'
import { urlOf } from '@/utils/links'
import { isUuid } from '@/utils/requestIdentity'
import { campaignQuery, isCampaignId, readAnalyticsCampaign, type Campaign } from './analyticsCampaign'
import { isInvalid } from '../errors'
import { createGoogleTag } from './googleTag'
import { settings } from '../settings'
import { createSharedCookies } from './sharedCookies'

type Consent = 'unknown' | 'granted' | 'denied'
type Surface = 'app' | 'landing'
type Route = Pick<RouteLocationNormalizedLoaded, 'name' | 'path'>

export interface AnalyticsState {
  /** False until the server's configuration has loaded, and if it switches analytics off. */
  enabled: boolean
  consent: Consent
  /** Whether the visitor is being asked. */
  open: boolean
}

export interface AnalyticsStart {
  enabled: boolean | string
  production: boolean
  native: boolean
  surface: Surface
  route: Route
  request: (method: 'GET' | 'POST', path: string, body?: object) => Promise<any>
}

const CONSENT = 'orvena_analytics_consent_v1'
const CONTEXT = 'orvena_analytics_context_v1'
const CAMPAIGN = 'orvena_analytics_campaign_v1'
const PENDING_DENIALS = 'orvena_analytics_pending_denial_v1'
const CONSENT_PATH = '/marketing/analytics/consent/'

/**
 * Measures visits only after the visitor has agreed. The server then issues a context token; sending it
 * with a sign-up, for example, counts that towards the visit. When the agreement ends, here or on another
 * host of the service, the token is withdrawn on the server as well.
 */
export function createAnalyticsConsent(view: Window, domain: string) {
  const cookies = createSharedCookies(view.document, domain)
  const tag = createGoogleTag(view, domain)
  const hosts = domain ? [domain, `www.${domain}`, `app.${domain}`] : []
  const listeners = new Set<(state: AnalyticsState) => void>()
  const state: AnalyticsState = { enabled: false, consent: 'unknown', open: false }

  let request!: AnalyticsStart['request']
  let surface: Surface = 'app'
  let route: Route | undefined
  let measurementId = ''
  let allowedCampaigns: string[] = []
  let campaign: Campaign | undefined
  let contextToken = ''
  let account: string | number | undefined
  let lastView = ''
  /** Increased when responses to earlier requests for a context become outdated. */
  let contextVersion = 0

  return {
    start,
    subscribe,
    choose,
    open: () => show(true),
    close: () => show(false),
    navigate,
    context,
    accountChanged,
  }

  async function start(options: AnalyticsStart) {
    const { protocol, hostname } = view.location
    if (!options.production || options.native || protocol !== 'https:' || !hosts.includes(hostname)) return
    ;({ request, surface, route } = options)
    for (const token of pendingDenials()) void withdraw(token)
    if (options.enabled !== true && options.enabled !== 'true') return
    try {
      const config = await request('GET', '/marketing/analytics/config/')
      if (!config.enabled || !/^G-[A-Z\d]{6,15}$/.test(config.measurement_id)) return
      measurementId = config.measurement_id
      allowedCampaigns = [config.allowed_campaign_ids ?? []].flat().filter(isCampaignId)
    } catch {
      return
    }
    const kept = cookies.read(CONTEXT)
    if (isUuid(kept)) contextToken = kept
    const answer = cookies.read(CONSENT)
    state.consent = answer === 'granted' || answer === 'denied' ? answer : 'unknown'
    state.open = state.consent === 'unknown'
    state.enabled = true

    view.addEventListener('focus', followCookie)
    view.document.addEventListener('visibilitychange', followCookie)
    view.setInterval(followCookie, 1_000)
    if (state.consent === 'granted') choose('granted')
    else publish()
  }

  function subscribe(listener: (state: AnalyticsState) => void) {
    listeners.add(listener)
    listener({ ...state })
    return () => void listeners.delete(listener)
  }

  function publish() {
    for (const listener of listeners) listener({ ...state })
  }

  function show(open: boolean) {
    if (!state.enabled) return
    state.open = open
    publish()
  }

  function choose(answer: 'granted' | 'denied') {
    if (!state.enabled || (answer !== 'granted' && answer !== 'denied')) return
    Object.assign(state, { consent: answer, open: false })
    cookies.write(CONSENT, answer)
    if (answer === 'denied') endTracking()
    else {
      const { search } = view.location
      campaign =
        readAnalyticsCampaign(search, allowedCampaigns, view.document.referrer) ??
        readAnalyticsCampaign(keptCampaign(), allowedCampaigns)
      if (campaign) cookies.write(CAMPAIGN, JSON.stringify(campaignQuery(campaign)), 30)
      loadTag()
    }
    publish()
  }

  function keptCampaign(): URLSearchParams {
    try {
      return new URLSearchParams(JSON.parse(cookies.read(CAMPAIGN)))
    } catch {
      return new URLSearchParams()
    }
  }

  function endTracking() {
    cookies.write(CAMPAIGN, '')
    campaign = undefined
    lastView = ''
    tag.revoke(measurementId)
    cookies.removeMatching(/^_ga(_|$)/)
    dropContext(contextToken || cookies.read(CONTEXT))
  }

  /** Asks the visitor again, because the server no longer knows the agreement or the cookie is gone. */
  function reset() {
    endTracking()
    cookies.write(CONSENT, '')
    Object.assign(state, { consent: 'unknown', open: true })
    publish()
  }

  /**
   * Reads the cookie again: the visitor may have changed the answer in another tab or on another host of
   * the service.
   */
  function followCookie() {
    if (state.consent !== 'granted') return
    const answer = cookies.read(CONSENT)
    if (answer === 'denied') choose('denied')
    else if (answer !== 'granted') reset()
  }

  function isGranted() {
    return state.consent === 'granted' && cookies.read(CONSENT) === 'granted'
  }

  function loadTag() {
    if (!isGranted()) return
    tag.load(measurementId, () => {
      sendPageView()
      void syncContext()
    })
  }

  function navigate(to: Route) {
    route = to
    followCookie()
    sendPageView()
  }

  function sendPageView() {
    if (!isGranted() || !tag.isLoaded()) return
    const name = analyticsPageName(surface, route)
    const host = surface === 'app' ? `app.${domain}` : domain
    tag.setPage(name || 'app', host)
    const pageView = name && `${surface}:${name}`
    if (pageView && pageView !== lastView)
      tag.sendPageView(measurementId, name, host, {
        surface,
        ...(campaign?.source && { campaign_source: campaign.source }),
        ...(campaign?.medium && { campaign_medium: campaign.medium }),
        ...(campaign?.id && { campaign_id: campaign.id, campaign_name: campaign.id }),
      })
    lastView = pageView
  }

  function context(): string {
    followCookie()
    return state.consent === 'granted' ? contextToken : ''
  }

  function keepContext(token: string) {
    contextToken = token
    cookies.write(CONTEXT, token)
  }

  function dropContext(token: string) {
    contextVersion++
    if (token) keepContext('')
    void withdraw(token)
  }

  /** Has the server issue a context token, or confirm the one that is held. */
  async function syncContext(): Promise<void> {
    if (!isGranted() || !tag.isLoaded() || (surface === 'landing' && contextToken)) return
    const version = ++contextVersion
    const isCurrent = () => version === contextVersion && isGranted()

    const ids = await tag.readIds(measurementId)
    const areValid = /^\d{1,20}\.\d{1,20}$/.test(ids.client_id) && /^\d{1,20}$/.test(ids.session_id)
    if (!isCurrent() || !areValid) return
    try {
      const body = { consent: 'granted', context_token: contextToken || undefined, ...ids, campaign }
      const { enabled, consent, context_token: token } = await request('POST', CONSENT_PATH, body)
      if (!isCurrent()) {
        // A token that isn't in use must not stay valid on the server.
        if (!isGranted() || token !== contextToken) void withdraw(token)
      } else if (enabled && consent === 'granted' && isUuid(token)) keepContext(token)
    } catch (error) {
      if (!isCurrent()) return
      const code = isInvalid(error) && answerFields(error).code
      if (code === 'consent_revoked') reset()
      else if (code === 'context_invalid' && contextToken) {
        keepContext('')
        await syncContext()
      }
    }
  }

  /**
   * Withdraws a context token on the server. It stays stored until the server has confirmed that, and is
   * sent again at the next start.
   */
  async function withdraw(token: string) {
    if (!isUuid(token)) return
    keepPending([...pendingDenials().filter((other) => other !== token), token])
    try {
      await request('POST', CONSENT_PATH, { consent: 'denied', context_token: token })
      keepPending(pendingDenials().filter((other) => other !== token))
    } catch {
      // The token stays stored, and is sent again at the next start.
    }
  }

  function keepPending(tokens: string[]) {
    cookies.write(PENDING_DENIALS, tokens.length ? JSON.stringify(tokens.slice(-8)) : '')
  }

  function pendingDenials(): string[] {
    try {
      const tokens: unknown = JSON.parse(cookies.read(PENDING_DENIALS))
      return Array.isArray(tokens) ? tokens.filter((token) => isUuid(token)) : []
    } catch {
      return []
    }
  }

  function accountChanged(next?: string | number) {
    if (account !== undefined && next !== account) dropContext(contextToken)
    account = next
    void syncContext()
  }
}

const APP_PAGES: Record<string, string> = {
  Login: 'login',
  Signup: 'signup',
  SelectCenter: 'select-center',
  CenterCreate: 'institution-create',
}
const LANDING_PAGES = ['features', 'find-features', 'pricing', 'cases', 'support', 'download']

/** Returns the name of a page that is counted, else an empty text. No page inside a centre is counted. */
function analyticsPageName(surface: Surface, route: Route | undefined): string {
  if (!route) return ''
  if (surface === 'app') return APP_PAGES[String(route.name)] ?? ''
  const path = route.path.replace(/^\/|\/$/g, '')
  return path ? (LANDING_PAGES.find((page) => page === path) ?? '') : 'home'
}

const ATTRIBUTED = [
  '/user/signup/',
  '/center/create-with-setting/',
  '/member/',
  '/member/bulk-upload/',
  '/lesson/create/',
]

/** Whether a request creates something that is counted towards the visit, such as an account. Always false for other servers. */
export function needsAnalyticsContext(address: string, base = settings.apiBaseUrl): boolean {
  const root = new URL(`${base}/`)
  const url = urlOf(address) ?? new URL(address.replace(/^\/+/, ''), root)
  if (url.origin !== root.origin || !url.pathname.startsWith(root.pathname)) return false
  const path = `/${url.pathname.slice(root.pathname.length)}`
  return ATTRIBUTED.includes(path) || path.startsWith('/billing/')
}

export const analyticsConsent = createAnalyticsConsent(window, settings.serviceDomain)
