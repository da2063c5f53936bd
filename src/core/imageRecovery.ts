/*
 * Gives an image a new address when its signed one fails, by repeating the request that returned
 * it. Interceptors mark each request with the current session and account and remember the signed
 * addresses in its answer together with their source. A listener on the document catches image
 * errors, holds back those of known addresses and asks the store for a fresh one; if there is
 * none, it fires the error again for the screen. The store's methods call `contextKey` before they
 * use the maps, which empties them when the session or account has changed.
 */
import type { AxiosInstance, AxiosResponse, InternalAxiosRequestConfig } from 'axios'
import type { Plugin } from 'vue'
import { urlOf } from '@/utils/links'
import { apiClient } from './apiClient'
import { authSession, decodeTokenPayload } from './session/authSession'

declare module 'axios' {
  interface AxiosRequestConfig {
    /** Session and account under which the request was sent. */
    _imageRecoveryScope?: string
  }
}

/** An image address of the file store that stops working when its signature expires. */
interface PresignedUrl {
  /** Identifies the stored image: the address without its signature. */
  key: string
  url: string
  expiresAt: number
}

interface ImageRecoveryContext {
  version: number
  account: string
}

/** The list or record request that returned an address. Repeated, it returns a new one. */
interface Source {
  /**
   * Made of scope, centre, address and parameters, so that equal requests share one repeat and one
   * pause.
   */
  key: string
  url: string
  params?: Record<string, unknown>
  center: string
}
type Known = PresignedUrl & { source: Source }

/**
 * How long a source or an image is left alone after it gave no working address.
 */
const PAUSE_MS = 5_000
/**
 * An address with no more than this time left counts as expired already, as it could run out while
 * the image loads.
 */
const USABLE_MS = 5_000

/**
 * Accepts only https addresses with a date, a positive lifetime and a signature, and without user
 * name or password. `20260302T090000Z` with 600 seconds expires at 09:10:00 UTC.
 */
export function parsePresignedUrl(text: unknown): PresignedUrl | undefined {
  if (typeof text !== 'string' || !text.startsWith('https://')) return undefined
  const address = urlOf(text)
  if (!address) return undefined
  const { origin, pathname, searchParams, username, password } = address
  const [, ...parts] =
    /^(\d{4})(\d\d)(\d\d)T(\d\d)(\d\d)(\d\d)Z$/.exec(searchParams.get('X-Amz-Date') ?? '') ?? []
  // A missing parameter becomes 0 and other text `NaN`; both fail the check for `> 0`.
  const seconds = Number(searchParams.get('X-Amz-Expires'))
  if (!parts.length || !searchParams.get('X-Amz-Signature') || !(seconds > 0) || username || password)
    return undefined
  // `Date.UTC` counts months from 0, so March, written as 03, must be passed as 2.
  const [year, month, ...rest] = parts.map(Number) as [number, number, ...number[]]
  const expiresAt = Date.UTC(year, month - 1, ...rest) + seconds * 1000
  return Number.isFinite(expiresAt) ? { key: origin + pathname, url: text, expiresAt } : undefined
}

/** Returns every signed address in a response, by stored object. */
export function collectPresignedUrls(body: unknown): Map<string, PresignedUrl> {
  const found = new Map<string, PresignedUrl>()
  const seen = new Set<object>()
  // A list of waiting values instead of recursion copes with deep nesting, and `seen` ends
  // circular references. The last value is taken first, so if an object occurs twice in an array,
  // its earlier address is kept.
  const waiting = [body]
  while (waiting.length) {
    const value = waiting.pop()
    const address = parsePresignedUrl(value)
    if (address) found.set(address.key, address)
    if (typeof value !== 'object' || !value || seen.has(value)) continue
    seen.add(value)
    for (const part of Object.values(value)) waiting.push(part)
  }
  return found
}

/**
 * Remembers which request returned each signed address, and repeats it to get new ones: once for all images
 * of a list.
 */
function createImageRecovery(
  client: AxiosInstance,
  context: () => ImageRecoveryContext,
  now: () => number = Date.now,
  limit = 4096,
) {
  // Kept in order of arrival, oldest first; `remember` relies on this when it drops entries.
  const addresses = new Map<string, Known>()
  // Requests under way, by source key. Images that fail meanwhile wait for the same promise.
  const repeats = new Map<string, Promise<Map<string, PresignedUrl>>>()
  const failedSources = new Map<string, number>()
  const failedImages = new Map<string, { url: string; until: number }>()
  let scope = ''
  const isUsable = (address: PresignedUrl | undefined) => !!address && address.expiresAt > now() + USABLE_MS

  return { markRequest, remember, known, recover, failed, contextKey, clear }

  /** Identifies the current session and account. Everything learnt under another one is dropped. */
  function contextKey() {
    const { version, account } = context()
    const key = JSON.stringify([version, account])
    if (key !== scope) clear()
    scope = key
    return key
  }

  function clear() {
    for (const map of [addresses, repeats, failedSources, failedImages]) map.clear()
  }

  function markRequest(request: InternalAxiosRequestConfig) {
    // An answer that arrives after a change of account still bears the old mark, so `sourceOf`
    // refuses it.
    request._imageRecoveryScope = contextKey()
    return request
  }

  function remember(answer: AxiosResponse) {
    const source = sourceOf(answer.config)
    if (source && answer.status === 200) {
      failedSources.delete(source.key)
      for (const [key, address] of collectPresignedUrls(answer.data)) {
        // Setting an existing key would leave it at its old place. Deleting it first moves it to
        // the end, so that it counts as new.
        addresses.delete(key)
        addresses.set(key, { ...address, source })
      }
      // With 4100 addresses and a limit of 4096, the four oldest go.
      for (const key of addresses.keys()) {
        if (addresses.size <= limit) break
        addresses.delete(key)
        failedImages.delete(key)
      }
    }
    return answer
  }

  // Returns how to repeat a request, or `undefined` if it must not be repeated: only GET requests
  // to the client's own base address, with a centre, an account and an unchanged session, qualify.
  function sourceOf(request: InternalAxiosRequestConfig): Source | undefined {
    const current = contextKey()
    const { version, account } = context()
    const { url = '', params, headers, method, _imageRecoveryScope: sentUnder = current } = request
    const center = String(headers.get('X-Center-Code') ?? '')
    const base = withoutSlash(client.defaults.baseURL)
    const own = /^https?:/i.test(url) ? url.startsWith(`${base}/`) : !!url && !url.startsWith('//')
    const fits =
      center &&
      account &&
      method?.toLowerCase() === 'get' &&
      sentUnder === current &&
      (request._authVersion ?? version) === version &&
      withoutSlash(request.baseURL) === base &&
      own
    // Only plain objects survive the JSON copy below; `URLSearchParams`, for example, would lose
    // its content.
    if (!fits || (params && Object.getPrototypeOf(params) !== Object.prototype)) return undefined
    try {
      const key = JSON.stringify([current, center, url, params])
      // The copy keeps the repeat the same even if the caller changes its parameters later.
      return { key, url, params: params && JSON.parse(JSON.stringify(params)), center }
    } catch {
      return undefined
    }
  }

  // Looks up the stored object without regard to the signature, so an old address also finds its
  // newer one.
  function known(url: string) {
    contextKey()
    const address = parsePresignedUrl(url)
    return address && addresses.get(address.key)
  }

  /** Returns a new address for a failed image; `undefined` if there is none. */
  async function recover(url: string): Promise<string | undefined> {
    const started = contextKey()
    const entry = known(url)
    if (!entry) return undefined
    const mark = failedImages.get(entry.key)
    // The address on record has itself just failed, so it is not offered again during the pause.
    if (mark?.url === entry.url && mark.until > now()) return undefined
    failedImages.delete(entry.key)
    // The list has been loaded again since the image was drawn; its newer address saves a request.
    if (entry.url !== url && isUsable(entry)) return entry.url

    const { source } = entry
    if ((failedSources.get(source.key) ?? 0) > now()) return undefined
    failedSources.delete(source.key)
    // If the request fails, the error goes on to `mend`, and `ask` has already paused the source.
    const fresh = (await repeat(source, started)).get(entry.key)
    if (contextKey() !== started) return undefined
    if (isUsable(fresh)) return fresh!.url
    // This must follow the request, because `remember` lifts the pause at each successful answer.
    failedSources.set(source.key, now() + PAUSE_MS)
    return undefined
  }

  function repeat(source: Source, started: string) {
    const running = repeats.get(source.key) ?? ask(source, started)
    repeats.set(source.key, running)
    return running
  }

  async function ask(source: Source, started: string) {
    const { key, url, params, center } = source
    try {
      // The centre of the first request, not the one chosen now.
      const headers = { 'X-Center-Code': center }
      const { data } = await client.get(url, { params, headers, skipProgress: true })
      return contextKey() === started ? collectPresignedUrls(data) : new Map()
    } catch (error) {
      if (contextKey() === started) failedSources.set(key, now() + PAUSE_MS)
      throw error
    } finally {
      // After a change of scope, `contextKey` has already emptied the map.
      if (contextKey() === started) repeats.delete(key)
    }
  }

  function failed(url: string) {
    contextKey()
    const address = parsePresignedUrl(url)
    if (address) failedImages.set(address.key, { url, until: now() + PAUSE_MS })
  }
}
type ImageRecovery = ReturnType<typeof createImageRecovery>

const withoutSlash = (address = '') => address.replace(/\/$/, '')

interface Repair {
  running: boolean
  /** The address that failed, later the one that replaced it. */
  url: string
}

/** Gives images a new address when theirs has expired, before the screen notices the failure. */
function watchImageErrors(page: Document, store: ImageRecovery) {
  const repairs = new WeakMap<HTMLImageElement, Repair>()
  let disposed = false
  // Image events don't bubble, so only a capturing listener sees them here, and it runs before
  // those of the image itself.
  page.addEventListener('error', onError, true)
  page.addEventListener('load', onLoad, true)
  return () => {
    disposed = true
    page.removeEventListener('error', onError, true)
    page.removeEventListener('load', onLoad, true)
    store.clear()
  }

  function onLoad({ target }: Event) {
    // After a successful load, a later failure starts a new repair.
    if (target instanceof HTMLImageElement) repairs.delete(target)
  }

  function onError(event: Event) {
    const image = event.target
    // With `srcset` the browser chooses the address, so a new `src` might change nothing.
    if (disposed || !(image instanceof HTMLImageElement) || image.srcset) return
    const url = image.currentSrc || image.src
    const repair = repairs.get(image)
    if (!store.known(url)) return
    // The repair has ended: either its new address failed too, or `mend` fired this event because
    // it found none. Let the screen have it.
    if (repair?.url === url && !repair.running) return store.failed(url)
    event.stopImmediatePropagation()
    if (repair?.url !== url) void mend(image, url)
  }

  async function mend(image: HTMLImageElement, url: string) {
    const repair: Repair = { running: true, url }
    repairs.set(image, repair)
    const [source, scope] = [image.getAttribute('src'), store.contextKey()]
    const fresh = await store.recover(url).catch(() => undefined)
    // The image has loaded meanwhile, or a newer repair has taken over.
    if (disposed || repairs.get(image) !== repair) return
    // If the page has removed the image or given it another address, that decision stands.
    const untouched = image.isConnected && image.getAttribute('src') === source
    if (!untouched || store.contextKey() !== scope) return void repairs.delete(image)
    // This must come before the event below, which runs `onError` at once and would be held back
    // while the repair is running.
    repair.running = false
    if (fresh) image.src = repair.url = fresh
    else image.dispatchEvent(new Event('error'))
  }
}

export const installImageRecovery: Plugin = {
  install(app) {
    const store = createImageRecovery(apiClient, currentContext)
    const mark = apiClient.interceptors.request.use(store.markRequest, undefined, { synchronous: true })
    const answers = apiClient.interceptors.response.use(store.remember)
    const stopWatching = watchImageErrors(document, store)
    app.onUnmount(() => {
      apiClient.interceptors.request.eject(mark)
      apiClient.interceptors.response.eject(answers)
      stopWatching()
    })
  },
}

function currentContext(): ImageRecoveryContext {
  return { version: authSession.version, account: readTokenSubjectId(authSession.getAccess()) }
}

function readTokenSubjectId(token: string): string {
  // A token that can't be decoded gives an empty account, under which `sourceOf` remembers
  // nothing.
  const { user_id, sub } = decodeTokenPayload(token) ?? {}
  return String(user_id ?? sub ?? '')
}
