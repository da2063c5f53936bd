import type { AxiosRequestConfig } from 'axios'
import { request, type RequestOptions } from '@/api/request'
import { tellSavedFile } from '@/core/device/savedFile'
import { statusOf } from '@/core/errors'
import { currentAccount } from '@/core/session/authSession'
import { readRefusal } from '@/core/refusal'
import { fileNamePart, saveFile } from '@/utils/download'
import { createRequestId, presentOpening, type Opening } from '@/utils/requestIdentity'

/** By the body that was sent. */
type Keys = Map<string, { request_id: string; opening?: Opening }>

/** On a slow phone a file takes longer than an answer. */
export const FILE_TIMEOUT = 120_000
export const AS_FILE = { responseType: 'blob', timeout: FILE_TIMEOUT } satisfies AxiosRequestConfig

/**
 * The calls of one extension, below its own path. Writes carry a key by which the server knows a repetition: it stays the same
 * while centre, path and body do, until the write has succeeded or was taken back, or what sent it is closed. A body that brings its
 * own `request_id` keeps that.
 */
export function createExtensionClient(
  prefix: string,
  options: {
    /** Which refusals end the key as well: the next attempt is a new one. A 408 doesn't tell whether the write was done. */
    endsWithRefusal?: (status: number) => boolean
  } = {},
) {
  /** Keys by the address that is written to; only those of the last way (see `wayOf`) are kept. */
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
    const keys = keysOf(JSON.stringify([currentAccount(), center, path]), wayOf(method, body))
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
   * The keys for one address and one way. After a write the other way, such as removing what was added, the old keys are dropped:
   * the server would answer the next write from memory, as done, though it isn't.
   */
  function keysOf(place: string, way: string) {
    const known = attempts.get(place)
    if (known?.way === way) return known.keys
    const keys: Keys = new Map()
    attempts.set(place, { way, keys })
    return keys
  }

  /** The first of two steps: it changes nothing, and needs no key. */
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
 * Tells a write from the one that undoes it: people are added by POST and removed by PATCH, results are published and hidden by
 * one field.
 */
const wayOf = (method: string, body: { unpublish?: boolean }) => `${method} ${body.unpublish}`

/** What a screen shows of a failure. */
export const extensionErrorText = async (cause: unknown) => (await readRefusal(cause)).text

export const saveExtensionFile = async (file: Blob, name: string) =>
  tellSavedFile(await saveFile(file, nameWithEnding(fileNamePart(name), file.type)))

const ENDINGS: Partial<Record<string, RegExp>> = {
  'application/pdf': /\.pdf$/i,
  'image/jpeg': /\.jpe?g$/i,
  'image/png': /\.png$/i,
  'image/webp': /\.webp$/i,
}
/** A file that people have named themselves, such as "12.20 대진표", opens only by its ending. */
function nameWithEnding(name: string, type: string) {
  const ending = ENDINGS[type]
  return !ending || ending.test(name) ? name : `${name}.${type.split('/')[1]!.replace('jpeg', 'jpg')}`
}
