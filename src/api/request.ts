import type { AxiosRequestConfig } from 'axios'
import { apiClient } from '@/core/apiClient'
import { streamingAdapter } from '@/core/streamingAdapter'
import { forgetReadings, readAhead, takeReading } from './readAhead'

/** Code of the centre whose data is requested, even if another one is on screen. Empty for requests outside of centres. */
type Center = string | undefined
export type RequestOptions = Omit<AxiosRequestConfig, 'method' | 'url'>

/** Timeout in milliseconds for writes that wait for another service. After a shorter one, people repeat writes that still succeed. */
export const SERVICE_TIMEOUT = 60_000

/** Sends requests to the server. The first argument is the centre; the result is the response's data. */
export const request = {
  get<Answer>(center: Center, path: string, options: RequestOptions = {}) {
    const read = () => send<Answer>('get', center, path, options)
    const { params, signal: _signal, ...others } = options
    const ahead = Object.keys(others).length ? undefined : takeReading({ center, path, params })
    return ahead ? ahead.then((answer) => (answer as Answer | undefined) ?? read()) : read()
  },
  /** For lists that may return all their rows at once: parsing megabytes doesn't block the page. */
  getLong: <Answer>(center: Center, path: string, options?: RequestOptions) =>
    send<Answer>('get', center, path, { ...options, adapter: streamingAdapter }),
  post: <Answer>(center: Center, path: string, body?: unknown, options?: RequestOptions) =>
    send<Answer>('post', center, path, { data: body, ...options }),
  put: <Answer>(center: Center, path: string, body?: unknown, options?: RequestOptions) =>
    send<Answer>('put', center, path, { data: body, ...options }),
  patch: <Answer>(center: Center, path: string, body?: unknown, options?: RequestOptions) =>
    send<Answer>('patch', center, path, { data: body, ...options }),
  delete: <Answer>(center: Center, path: string, options?: RequestOptions) =>
    send<Answer>('delete', center, path, options),
}

export const readDataAhead = () =>
  readAhead(({ center, path, params }, signal) => send('get', center, path, { params, signal }))

async function send<Answer>(method: string, center: Center, url: string, options: RequestOptions = {}) {
  if (method !== 'get') forgetReadings()
  const headers = { ...options.headers, ...(center && { 'X-Center-Code': center }) }
  return (await apiClient.request<Answer>({ ...options, method, url, headers })).data
}
