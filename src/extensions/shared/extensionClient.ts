import type { AxiosRequestConfig } from 'axios'
import { request, type RequestOptions } from '@/api/request'
import { isWebPage } from '@/core/apiClient'
import { tellSavedFile } from '@/core/device/savedFile'
import { statusOf } from '@/core/errors'
import { currentAccount } from '@/core/session/authSession'
import { readRefusal } from '@/core/refusal'
import { fileNamePart, saveFile } from '@/utils/download'
import { createRequestId, presentOpening, type Opening } from '@/utils/requestIdentity'

/** Idempotency keys (`request_id`) of requests, by the request's body as JSON. */
type Keys = Map<string, { request_id: string; opening?: Opening }>

/** Uploads and downloads of files may take minutes on a slow connection. */
export const FILE_TIMEOUT = 120_000
export const AS_FILE = { responseType: 'blob', timeout: FILE_TIMEOUT } satisfies AxiosRequestConfig

/**
 * Creates the calls of one extension, below `prefix`. Writes send a `request_id`, by which the server
 * recognises a repeated request. It stays the same for the same centre, path and body until the write
 * succeeds or is reversed, or the form that sent it is closed. A `request_id` in the body takes precedence.
 */
export function createExtensionClient(
  prefix: string,
  options: {
    /**
     * Returns whether the next attempt after an error with this status gets a new `request_id`. Never called for 408, after
     * which the write may have been done.
     */
    endsWithRefusal?: (status: number) => boolean
  } = {},
) {
  /** Idempotency keys by the address of the request. Only those of the last kind of write are kept; see `writeKindOf`. */
  const attempts = new Map<string, { way: string; keys: Keys }>()
  return { get, write, preview, blob, upload }

  function get<Answer>(center: string, path: string, params: object = {}, given: RequestOptions = {}) {
    return request.get<Answer>(center, prefix + path, { params, ...given })
  }

  async function write<Answer>(
    center: string,
    path: string,
    body: object = {},
    method: 'post' | 'patch' = 'post',
    given: RequestOptions = {},
  ): Promise<Answer> {
    if ('request_id' in body) return request[method]<Answer>(center, prefix + path, body, given)
    const keys = keysOf(JSON.stringify([currentAccount(), center, path]), writeKindOf(method, body))
    const attempt = JSON.stringify(body)
    const known = keys.get(attempt)
    const request_id = known && !known.opening?.isOver ? known.request_id : createRequestId()
    keys.set(attempt, { request_id, opening: presentOpening() })
    try {
      const answer = await request[method]<Answer>(center, prefix + path, { ...body, request_id }, given)
      keys.delete(attempt)
      return answer
    } catch (cause) {
      const status = statusOf(cause)
      if (status && status !== 408 && options.endsWithRefusal?.(status)) keys.delete(attempt)
      throw cause
    }
  }

  /**
   * Returns the keys for one address and kind of write. The opposite write, such as removing what was added,
   * drops the old keys: the server would treat adding again as a repetition and do nothing.
   */
  function keysOf(place: string, way: string) {
    const known = attempts.get(place)
    if (known?.way === way) return known.keys
    const keys: Keys = new Map()
    attempts.set(place, { way, keys })
    return keys
  }

  /** Requests a preview. It changes nothing on the server, so it needs no `request_id`. */
  function preview<Answer>(center: string, path: string, body: object = {}, given: RequestOptions = {}) {
    return request.post<Answer>(center, prefix + path, body, given)
  }

  function blob(center: string, path: string, body: object = {}) {
    return request.post<Blob>(center, prefix + path, body, AS_FILE)
  }

  function upload<Answer>(center: string, path: string, form: FormData, given: RequestOptions = {}) {
    return request.post<Answer>(center, prefix + path, form, { timeout: FILE_TIMEOUT, ...given })
  }
}

/**
 * Distinguishes a write from the one that reverses it: people are added by POST and removed by PATCH; results
 * are published and hidden by the field `unpublish`.
 */
const writeKindOf = (method: string, body: { unpublish?: boolean }) => `${method} ${body.unpublish}`

/** Returns the message to show for a failed request. */
export const extensionErrorText = async (cause: unknown) => (await readRefusal(cause)).text

/**
 * Saves a file. Throws if it is a maintenance page that a proxy has returned instead. Other files may begin like a page, too: many
 * older programs write their .xls files as HTML.
 */
export async function saveExtensionFile(file: Blob, name: string) {
  const mayBePage = file.type.startsWith('text/html') && !/\.html?$/i.test(name)
  if (mayBePage && isWebPage(await file.slice(0, 100).text())) throw new Error('A page instead of a file')
  tellSavedFile(await saveFile(file, nameWithEnding(fileNamePart(name), file.type)))
}

const ENDINGS: Partial<Record<string, RegExp>> = {
  'application/pdf': /\.pdf$/i,
  'image/jpeg': /\.jpe?g$/i,
  'image/png': /\.png$/i,
  'image/webp': /\.webp$/i,
}
/**
 * Adds the file extension for the type unless the name has it: a dot inside a name like "12.20 대진표" isn't
 * one.
 */
function nameWithEnding(name: string, type: string) {
  const ending = ENDINGS[type]
  return !ending || ending.test(name) ? name : `${name}.${type.split('/')[1]!.replace('jpeg', 'jpg')}`
}
