import type { AxiosRequestConfig } from 'axios'
import { request, type RequestOptions } from '@/api/request'
import { statusOf } from '@/core/errors'
import { readRefusal } from '@/core/refusal'
import { fileNamePart, saveFile } from '@/utils/download'
import { createRequestId } from '@/utils/requestIdentity'

/** On a slow phone a file takes longer than an answer. */
export const FILE_TIMEOUT = 120_000
export const AS_FILE = { responseType: 'blob', timeout: FILE_TIMEOUT } satisfies AxiosRequestConfig

/**
 * The calls of one extension, below its own path. Writes carry a key by which the server knows a repetition: it stays the same
 * while centre, path and body do, until the write has succeeded.
 */
export function createExtensionClient(
  prefix: string,
  options: {
    /** What else the key belongs to: an account, say. */
    owner?: () => unknown
    /** A refusal ends the key as well: the next attempt is a new one. */
    endsWithRefusal?: boolean
  } = {},
) {
  const keys = new Map<string, string>()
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
    const attempt = JSON.stringify([options.owner?.(), center, path, method, body])
    const request_id = keys.get(attempt) ?? createRequestId()
    keys.set(attempt, request_id)
    try {
      const answer = await request[method]<Answer>(center, prefix + path, { ...body, request_id }, given)
      keys.delete(attempt)
      return answer
    } catch (cause) {
      const status = statusOf(cause)
      if (options.endsWithRefusal && status >= 400 && status < 500) keys.delete(attempt)
      throw cause
    }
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

/** What a screen shows of a failure. */
export const extensionErrorText = async (cause: unknown) => (await readRefusal(cause)).text

export const saveExtensionFile = (file: Blob, name: string) => saveFile(file, fileNamePart(name))
