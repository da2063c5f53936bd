import type { AxiosInstance, AxiosProgressEvent } from 'axios'
import {
  checkDriveAddress,
  sendDriveChunk,
  UPLOAD_ADDRESS_REFUSED,
  uploadStopped,
  type DriveChunkAnswer,
} from '@/api/driveUpload'
import { isExpired } from '@/core/errors'
import { checkChosenFile } from '@/utils/chosenFile'
import { ClientError } from '@/utils/clientError'
import { createRequestId } from '@/utils/requestIdentity'

const CHUNK_SIZE = 8 * 1024 * 1024
const SERVER_TIMEOUT = 60_000
const MOST_FAILURES = 2

/**
 * Response of the server when an upload is prepared. `transport` "app" sends the file to the server, any other value to Google
 * Drive.
 */
interface DirectUploadSession {
  upload_id: string
  transport: string
  session_url: string
  mime_type: string
  completed: boolean
}
interface UploadStatus {
  offset: number
  complete: boolean
}
interface DirectUploadOptions {
  file: File
  centerCode: string
  signal?: AbortSignal
  /** Percentages from 0 to 99; the caller shows the completion of its own save. */
  onProgress?: (percent: number) => void
  onPhase?: (phase: 'preparing' | 'upload') => void
}
interface UploadKind<Target> {
  path: string
  fields: (target: Target) => Record<string, unknown>
  /** Name of the button that starts the upload, for error messages. Default: "제출". */
  button?: string
  /** Always uploads to Google Drive, even if the server offers to take the file. */
  onlyDrive?: boolean
}
/** The current upload. It is kept after a failure, so that the next attempt resumes it. */
interface PendingUpload {
  file: File
  center: string
  identity: string
  requestId: string
  session?: DirectUploadSession
  started?: boolean
  uploaded?: boolean
}
interface DirectUpload<Target> {
  /** Returns the upload id, which is saved with the record. */
  upload: (options: DirectUploadOptions & Target) => Promise<string>
  /** Forgets the current file: the next upload starts from the beginning. */
  clear: () => void
}

type PersonKind = 'member' | 'staff'
type Id = string | number

export const createPhotoDirectUpload = (client: AxiosInstance, sendChunk?: typeof sendDriveChunk) =>
  createDirectUpload<{ kind: PersonKind; targetId: Id }>(client, sendChunk, {
    path: '/common/photo/direct-upload/',
    button: '저장',
    fields: ({ kind, targetId }) => ({ kind, target_id: String(targetId) }),
  })

export const createMemoDirectUpload = (client: AxiosInstance, sendChunk?: typeof sendDriveChunk) =>
  createDirectUpload<{ kind: PersonKind; targetId: Id; memoId: Id | null; revision?: Id }>(
    client,
    sendChunk,
    {
      path: '/common/memo/direct-upload/',
      button: '저장',
      fields: ({ kind, targetId, memoId, revision }) => ({
        kind,
        target_id: String(targetId),
        memo_id: memoId === null ? null : String(memoId),
        expected_revision: revision,
      }),
    },
  )

export const createAssignmentDirectUpload = (client: AxiosInstance, sendChunk?: typeof sendDriveChunk) =>
  createDirectUpload<{ submissionId: Id }>(client, sendChunk, {
    path: '/lesson/assignment/submission/direct-upload/',
    fields: ({ submissionId }) => ({ submission_id: String(submissionId) }),
    onlyDrive: true,
  })

export const createPortfolioDirectUpload = (client: AxiosInstance, sendChunk?: typeof sendDriveChunk) =>
  createDirectUpload<{ memberId: Id; workId: Id }>(client, sendChunk, {
    path: '/portfolios/direct-upload/',
    button: '저장',
    fields: ({ memberId, workId }) => ({ member_id: String(memberId), work_id: String(workId) }),
  })

/** Uploads one file at a time to the address that the server returns. Interrupted uploads can be resumed. */
function createDirectUpload<Target extends object>(
  client: AxiosInstance,
  sendChunk: typeof sendDriveChunk = sendDriveChunk,
  { path, fields, button = '제출', onlyDrive }: UploadKind<Target>,
): DirectUpload<Target> {
  let pending: PendingUpload | undefined
  return { upload: (options) => upload(options).catch(nameButton), clear }

  function nameButton(cause: unknown): never {
    if (cause instanceof ClientError) cause.message = cause.message.replaceAll('제출', button)
    throw cause
  }

  function clear() {
    pending = undefined
  }

  async function upload(options: DirectUploadOptions & Target) {
    const target = fields(options)
    if (options.signal?.aborted) throw uploadStopped()
    const current = (pending = keepOrReplace(options, JSON.stringify(target)))
    if (!current.session) {
      options.onPhase?.('preparing')
      const { name, size } = options.file
      const body = { ...target, request_id: current.requestId, name, size }
      current.session = await post<DirectUploadSession>(current, options, path, body)
    }
    const { session } = current
    if (!session.completed && !current.uploaded) {
      if (session.transport === 'app' && !onlyDrive) await sendToServer(current, session, options)
      else await sendToDrive(current, session, options)
      current.uploaded = true
    }
    return session.upload_id
  }

  function keepOrReplace({ file, centerCode }: DirectUploadOptions, identity: string): PendingUpload {
    const isSame = pending?.file === file && pending.center === centerCode && pending.identity === identity
    return isSame ? pending! : { file, center: centerCode, identity, requestId: createRequestId() }
  }

  async function sendToServer(
    current: PendingUpload,
    { upload_id }: DirectUploadSession,
    options: DirectUploadOptions,
  ) {
    if (!/^[\da-f-]{36}$/i.test(upload_id)) throw new ClientError(UPLOAD_ADDRESS_REFUSED)
    options.onPhase?.('upload')
    if (current.started && (await readStatus(current, options)).complete) return
    current.started = true
    const body = new FormData()
    body.append('file', options.file)
    const { size } = options.file
    const answer = await post<UploadStatus>(current, options, `${path}${upload_id}/content/`, body, {
      headers: { 'Content-Type': 'multipart/form-data' },
      onUploadProgress: ({ loaded, total }: AxiosProgressEvent) => report(options, loaded, total || size),
    })
    if (answer?.complete !== true || answer.offset !== size)
      throw new ClientError('사진 전송을 확인하지 못했습니다. 다시 저장해 주세요.')
  }

  async function sendToDrive(
    current: PendingUpload,
    session: DirectUploadSession,
    options: DirectUploadOptions,
  ) {
    const { file, signal } = options
    checkDriveAddress(session.session_url)
    options.onPhase?.('upload')
    let position: UploadStatus = current.started
      ? await readStatus(current, options)
      : { offset: 0, complete: false }
    let failures = 0
    while (!position.complete) {
      if (signal?.aborted) throw uploadStopped()
      const start = position.offset
      if (start === file.size) {
        position = await readStatus(current, options)
        if (position.complete) return
        throw new ClientError('업로드 완료를 확인하지 못했습니다. 제출을 다시 눌러 주세요.')
      }
      await checkChosenFile(file)
      current.started = true
      const end = Math.min(start + CHUNK_SIZE, file.size)
      const answer = await sendChunk({
        url: session.session_url,
        body: file.slice(start, end),
        start,
        total: file.size,
        mimeType: session.mime_type,
        signal,
        onProgress: (sent, total) => report(options, sent, total),
      })
      if (answer.status === 200 || answer.status === 201) return
      if (answer.status === 308) {
        position = acceptedBytes(answer) ?? (await readStatus(current, options))
        if (position.offset <= start || position.offset > end)
          throw new ClientError('업로드 진행 상태를 확인할 수 없습니다. 제출을 다시 눌러 주세요.')
      } else if (answer.status === 0 || answer.status >= 500) {
        position = await readStatus(current, options)
        failures = position.offset > start ? 0 : failures + 1
        if (!position.complete && failures > MOST_FAILURES)
          throw new ClientError('연결이 불안정합니다. 제출을 다시 누르면 이어서 올립니다.')
      } else {
        if ([400, 404, 410].includes(answer.status)) forget(current)
        throw new ClientError(
          answer.status === 403
            ? '구글 드라이브의 저장 용량이나 업로드 제한을 확인한 뒤 다시 시도해 주세요.'
            : '구글 드라이브 업로드를 계속할 수 없습니다. 제출을 다시 눌러 주세요.',
        )
      }
      report(options, position.offset, file.size)
    }
  }

  async function readStatus(current: PendingUpload, options: DirectUploadOptions): Promise<UploadStatus> {
    const id = encodeURIComponent(current.session!.upload_id)
    const status = await post<UploadStatus>(current, options, `${path}${id}/status/`, {})
    const { size } = options.file
    const { offset, complete } = status ?? {}
    const isSound =
      Number.isSafeInteger(offset) &&
      offset >= 0 &&
      offset <= size &&
      typeof complete === 'boolean' &&
      (!complete || offset === size)
    if (!isSound) throw new ClientError('업로드 진행 상태를 확인할 수 없습니다.')
    return { offset, complete }
  }

  async function post<Answer>(
    current: PendingUpload,
    { signal }: DirectUploadOptions,
    address: string,
    body: object,
    { headers, ...config }: { headers?: object; onUploadProgress?: (event: AxiosProgressEvent) => void } = {},
  ) {
    try {
      const { data } = await client.post<Answer>(address, body, {
        ...config,
        headers: { ...headers, 'X-Center-Code': current.center },
        signal,
        timeout: SERVER_TIMEOUT,
      })
      return data
    } catch (error) {
      if (isExpired(error)) forget(current)
      throw signal?.aborted ? uploadStopped() : error
    }
  }

  function forget(current: PendingUpload) {
    if (pending === current) pending = undefined
  }
}

function report({ onProgress }: DirectUploadOptions, sent: number, total: number) {
  onProgress?.(Math.min(99, Math.floor((sent / total) * 100) || 0))
}

/** Drive may take only a part of a chunk; it then names the last byte it holds. */
function acceptedBytes({ range }: DriveChunkAnswer): UploadStatus | undefined {
  const last = /^bytes=0-(\d+)$/.exec(range ?? '')?.[1]
  return last === undefined ? undefined : { offset: Number(last) + 1, complete: false }
}
