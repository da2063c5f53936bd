import { ClientError } from '@/utils/clientError'
import { urlOf } from '@/utils/links'

export const UPLOAD_ADDRESS_REFUSED = '업로드 주소를 확인할 수 없습니다.'
const CHUNK_TIMEOUT = 120_000

export interface DriveChunk {
  url: string
  body: Blob
  /** Offset of the first byte in the file, and the file's size. */
  start: number
  total: number
  mimeType: string
  signal?: AbortSignal
  onProgress?: (sent: number, total: number) => void
}
/** Status 0: no response. */
export type DriveChunkAnswer = { status: number; range: string | null }

/** Throws unless the address is a resumable upload session of Google Drive: files must not be sent anywhere else. */
export function checkDriveAddress(address: string) {
  const url = urlOf(address)
  const isSession =
    url?.origin === 'https://www.googleapis.com' &&
    !url.username &&
    !url.password &&
    url.pathname === '/upload/drive/v3/files' &&
    url.searchParams.get('uploadType') === 'resumable' &&
    url.searchParams.get('upload_id')
  if (!isSession) throw new ClientError(UPLOAD_ADDRESS_REFUSED)
}

/** Creates the error that every step of an upload throws after the user has stopped it. */
export const uploadStopped = () =>
  Object.assign(new ClientError('업로드를 중지했습니다. 제출을 누르면 이어서 올립니다.'), {
    name: 'AbortError',
  })

/** Sends one part of a file straight to Google Drive, without the session's cookies or headers. */
export async function sendDriveChunk(chunk: DriveChunk): Promise<DriveChunkAnswer> {
  const { url, body, start, total, signal } = chunk
  checkDriveAddress(url)
  if (signal?.aborted) throw uploadStopped()
  const request = new XMLHttpRequest()
  const stop = () => request.abort()
  try {
    return await new Promise((resolve, reject) => {
      const noAnswer = () => resolve({ status: 0, range: null })
      request.onload = () => resolve({ status: request.status, range: request.getResponseHeader('Range') })
      request.onerror = noAnswer
      request.ontimeout = noAnswer
      request.onabort = () => reject(uploadStopped())
      request.upload.onprogress = (event) => chunk.onProgress?.(start + event.loaded, total)
      signal?.addEventListener('abort', stop)

      request.open('PUT', url)
      request.timeout = CHUNK_TIMEOUT
      request.setRequestHeader('Content-Type', chunk.mimeType || 'application/octet-stream')
      request.setRequestHeader('Content-Range', `bytes ${start}-${start + body.size - 1}/${total}`)
      request.send(body)
    })
  } finally {
    signal?.removeEventListener('abort', stop)
  }
}
