import axios, { AxiosError, CanceledError, type AxiosAdapter } from 'axios'
import { readLongJson } from '@/utils/longJson'

/**
 * Whether the browser may answer a GET request from its cache. It does so while a page opens after Back, or
 * in a restored or duplicated tab. The cache knows only the address, so the response may be for another
 * centre, view or person.
 */
export const takesKeptAnswers = () =>
  document.readyState !== 'complete' &&
  (performance.getEntriesByType('navigation')[0] as PerformanceNavigationTiming | undefined)?.type ===
    'back_forward'

/** Works like the default adapter, but parses the response while it arrives, and lets the page work in between. */
export const streamingAdapter: AxiosAdapter = async (request) => {
  const stop = new AbortController()
  const cancel = () => stop.abort(new CanceledError(undefined, request))
  const signal = request.signal as AbortSignal | undefined
  if (signal?.aborted) cancel()
  signal?.addEventListener('abort', cancel)
  const timer = request.timeout
    ? setTimeout(
        () => stop.abort(new AxiosError('timeout', AxiosError.ECONNABORTED, request)),
        request.timeout,
      )
    : undefined

  try {
    const ask: typeof fetch = request.env?.fetch ?? fetch
    const answer = await ask(axios.getUri(request), {
      method: request.method?.toUpperCase(),
      body: request.data,
      headers: request.headers.toJSON() as Record<string, string>,
      credentials: 'include',
      // `no-store` only when needed: with it, browsers send a preflight before every request.
      cache: takesKeptAnswers() ? 'no-store' : 'default',
      signal: stop.signal,
    })
    const { status, statusText, ok, body } = answer
    const headers = Object.fromEntries(answer.headers)
    const isFile = request.responseType === 'blob'
    const data = isFile ? await answer.blob() : ok && body ? await readLongJson(body) : await answer.text()
    const response = { data, status, statusText, headers, config: request }
    if (!ok) throw new AxiosError(`Status ${status}`, AxiosError.ERR_BAD_REQUEST, request, null, response)
    return response
  } catch (cause) {
    if (stop.signal.aborted) throw stop.signal.reason
    if (axios.isAxiosError(cause)) throw cause
    throw new AxiosError('Network Error', AxiosError.ERR_NETWORK, request)
  } finally {
    clearTimeout(timer)
    signal?.removeEventListener('abort', cancel)
  }
}
