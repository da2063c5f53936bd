import axios, { AxiosError, type AxiosResponse, type InternalAxiosRequestConfig } from 'axios'
import { expect, it, vi } from 'vitest'
import { checkDriveAddress, sendDriveChunk, type DriveChunk } from '@/api/driveUpload'
import { changeFile } from '../../tests/changedFile'
import { createLocalServer } from '../../local-server/index.ts'
import { client } from '../../local-server/testClient.ts'
import {
  createAssignmentDirectUpload,
  createMemoDirectUpload,
  createPhotoDirectUpload,
} from './useDirectUpload'

const MB = 1024 * 1024
const CHUNK = 8 * MB
const DRIVE = 'https://www.googleapis.com/upload/drive/v3/files?uploadType=resumable&upload_id=x'
const photo = { kind: 'member', targetId: 7, centerCode: 'A1' } as const
const fileOf = (size: number) => new File([new Uint8Array(size)], '사진.jpg', { type: 'image/jpeg' })

/** Result of sending one chunk: accepted whole or up to a byte, lost before or after it arrived, or refused with a status. */
type Fate = 'taken' | 'lost' | 'taken, answer lost' | number | { until: number; silent?: boolean }

/** Simulates Google Drive and the server's upload endpoints. */
function fakeDrive(size: number, fates: Fate[], prepared: object = {}) {
  const calls: string[] = []
  let held = 0
  let refusal = 0
  const adapter = async (config: InternalAxiosRequestConfig) => {
    const call = config.url!.split('/').findLast(Boolean)!
    const answer = (data: unknown, status = 200) =>
      ({ data, status, statusText: '', headers: {}, config }) as AxiosResponse
    if (refusal) {
      const response = answer({}, refusal)
      refusal = 0
      throw new AxiosError('refused', undefined, config, undefined, response)
    }
    if (call === 'status') {
      calls.push('status')
      return answer({ offset: held, complete: held === size })
    }
    const { request_id } = JSON.parse(config.data)
    calls.push('prepare')
    requestIds.add(request_id)
    return answer({
      upload_id: 'u1',
      transport: 'drive',
      session_url: DRIVE,
      mime_type: '',
      completed: false,
      ...prepared,
    })
  }
  const requestIds = new Set<string>()
  const sendChunk = async ({ start, body, onProgress }: DriveChunk) => {
    calls.push(`${start}+${body.size}`)
    const fate = fates.shift() ?? 'taken'
    const end = typeof fate === 'object' ? fate.until : start + body.size
    onProgress?.(end, size)
    if (typeof fate === 'number') return { status: fate, range: null }
    if (fate === 'lost') return { status: 0, range: null }
    held = end
    if (fate === 'taken, answer lost') return { status: 503, range: null }
    if (held === size) return { status: 200, range: null }
    return { status: 308, range: typeof fate === 'object' && fate.silent ? null : `bytes=0-${end - 1}` }
  }
  const file = fileOf(size)
  const uploader = createPhotoDirectUpload(axios.create({ adapter }), sendChunk)
  return {
    calls,
    file,
    requestIds,
    uploader,
    refuseNext: (status: number) => (refusal = status),
    upload: (more: object = {}) =>
      uploader.upload({ ...photo, file, ...more }).catch((error: Error) => error.message),
  }
}

const UNSTABLE = '연결이 불안정합니다. 저장을 다시 누르면 이어서 올립니다.'
const NO_ADVANCE = '업로드 진행 상태를 확인할 수 없습니다. 저장을 다시 눌러 주세요.'
it.each<[string, number, Fate[], string, string[]]>([
  ['exactly one chunk', CHUNK, [], 'u1', [`0+${CHUNK}`]],
  ['one byte more', CHUNK + 1, [], 'u1', [`0+${CHUNK}`, `${CHUNK}+1`]],
  ['a chunk taken in part', CHUNK, [{ until: CHUNK / 2 }], 'u1', [`0+${CHUNK}`, `${CHUNK / 2}+${CHUNK / 2}`]],
  [
    'a partial answer without range',
    2 * MB,
    [{ until: MB, silent: true }],
    'u1',
    [`0+${2 * MB}`, 'status', `${MB}+${MB}`],
  ],
  ['no advance', MB, [{ until: 0, silent: true }], NO_ADVANCE, [`0+${MB}`, 'status']],
  ['a lost answer', MB, ['taken, answer lost'], 'u1', [`0+${MB}`, 'status']],
  ['a lost chunk', MB, ['lost', 'lost'], 'u1', [`0+${MB}`, 'status', `0+${MB}`, 'status', `0+${MB}`]],
  [
    'three lost chunks',
    MB,
    ['lost', 'lost', 'lost'],
    UNSTABLE,
    Array(3)
      .fill([`0+${MB}`, 'status'])
      .flat(),
  ],
  ['an empty file', 0, [], 'u1', ['status']],
])('uploads a file: %s', async (_what, size, fates, outcome, calls) => {
  const drive = fakeDrive(size, fates)
  const percents: number[] = []
  expect(await drive.upload({ onProgress: (percent: number) => percents.push(percent) })).toBe(outcome)
  expect(drive.calls).toEqual(['prepare', ...calls])
  expect(Math.max(0, ...percents)).toBeLessThan(100)
})

it('continues the same session after a stop, and returns a finished file at once', async () => {
  const drive = fakeDrive(CHUNK + 1, [])
  const stop = new AbortController()
  const onProgress = () => stop.abort()
  expect(await drive.upload({ signal: stop.signal, onProgress })).toContain('업로드를 중지했습니다.')
  expect(await drive.upload()).toBe('u1')
  expect(await drive.upload()).toBe('u1')
  expect(drive.calls).toEqual(['prepare', `0+${CHUNK}`, 'status', `${CHUNK}+1`])
})

it('stops when the file changes during the upload, and asks to choose it again', async () => {
  const drive = fakeDrive(CHUNK + 1, [])
  const onProgress = () => changeFile(drive.file)
  expect(await drive.upload({ onProgress })).toContain('파일을 다시 선택해 주세요.')
  expect(drive.calls).toEqual(['prepare', `0+${CHUNK}`])
})

it('prepares a new upload only for another file, another centre or an expired upload', async () => {
  const drive = fakeDrive(MB, [403, 410])
  drive.refuseNext(500)
  await drive.upload()
  expect(await drive.upload()).toContain('저장 용량이나 업로드 제한')
  expect(drive.requestIds.size).toBe(1)
  expect(await drive.upload()).toContain('업로드를 계속할 수 없습니다.')
  await drive.upload()
  expect(drive.requestIds.size).toBe(2)
  await drive.upload({ file: fileOf(MB) })
  await drive.upload({ centerCode: 'B2' })
  expect(drive.requestIds.size).toBe(4)
})

it('sends files to the local server', async () => {
  const server = createLocalServer()
  const { http, signIn } = client(server)
  await signIn('owner')
  const uploader = createPhotoDirectUpload(http)
  const phases: string[] = []
  const file = fileOf(3)
  const id = await uploader.upload({ ...photo, file, onPhase: (phase) => phases.push(phase) })
  expect(server.world.files.get(id)).toMatchObject({
    name: '사진.jpg',
    type: 'image/jpeg',
    bytes: { length: 3 },
  })
  expect(phases).toEqual(['preparing', 'upload'])
})

it('sends assignments to Drive only, and leaves out what a new memo does not have', async () => {
  const bodies: unknown[] = []
  const http = axios.create({
    adapter: async (config) => {
      bodies.push(JSON.parse(config.data))
      const data = { upload_id: 'u1', transport: 'app', session_url: '', completed: bodies.length > 1 }
      return { data, status: 200, statusText: '', headers: {}, config }
    },
  })
  const file = fileOf(1)
  const assignment = createAssignmentDirectUpload(http).upload({ file, centerCode: 'A1', submissionId: 3 })
  await expect(assignment).rejects.toThrow('업로드 주소를 확인할 수 없습니다.')
  await createMemoDirectUpload(http).upload({
    file,
    centerCode: 'A1',
    kind: 'staff',
    targetId: 5,
    memoId: null,
  })
  const sent = { request_id: expect.any(String), name: '사진.jpg', size: 1 }
  expect(bodies).toEqual([
    { submission_id: '3', ...sent },
    { kind: 'staff', target_id: '5', memo_id: null, ...sent },
  ])
})

it.each([
  [DRIVE, true],
  [`${DRIVE}&fields=id`, true],
  [DRIVE.replace('https', 'http'), false],
  [DRIVE.replace('www.googleapis.com', 'www.googleapis.com:8443'), false],
  [DRIVE.replace('www.googleapis.com', 'www.googleapis.com.example'), false],
  [DRIVE.replace('www.', 'user@www.'), false],
  [DRIVE.replace('files', 'files/1'), false],
  [DRIVE.replace('resumable', 'media'), false],
  ['', false],
])('checks the upload address %s', (address, isSound) => {
  if (isSound) expect(() => checkDriveAddress(address)).not.toThrow()
  else expect(() => checkDriveAddress(address)).toThrow('업로드 주소를 확인할 수 없습니다.')
})

it('sends a chunk with its place in the file and cancels it on a stop', async () => {
  const headers: Record<string, string> = {}
  class Request {
    upload = {}
    onabort = () => {}
    open = vi.fn()
    setRequestHeader = (name: string, value: string) => (headers[name] = value)
    send = vi.fn()
    abort = () => this.onabort()
  }
  vi.stubGlobal('XMLHttpRequest', Request)
  const stop = new AbortController()
  const body = new Blob(['abc'])
  const sending = sendDriveChunk({ url: DRIVE, body, start: 5, total: 8, mimeType: '', signal: stop.signal })
  stop.abort()
  await expect(sending).rejects.toMatchObject({ name: 'AbortError' })
  expect(headers).toEqual({ 'Content-Type': 'application/octet-stream', 'Content-Range': 'bytes 5-7/8' })
})
