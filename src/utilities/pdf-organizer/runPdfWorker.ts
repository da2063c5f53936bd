/*
 * Runs one inspect or build job in a worker of its own and turns the worker's messages into a
 * promise. The request's bytes are copied and transferred, then progress replies are passed on
 * until a result, an error, an abort or the time limit ends the job. All these endings go through
 * one function that cleans up before it settles the promise.
 */
import { ClientError } from '@/utils/clientError'
import { keepScript, scriptAddress } from '@/utils/pdf/keptScripts'
import type { PdfProgress, PdfWorkerReply, PdfWorkerRequest } from './messages'
// oxlint-disable-next-line import/default -- the bundler answers the address of the built script
import workerAddress from './worker?worker&url'

/**
 * In milliseconds, for the whole job. Progress does not extend it.
 */
const LONGEST_JOB = 90_000

/**
 * Ties the answer to the request, so that callers of 'inspect' get a count and callers of 'build'
 * get bytes without checking.
 */
type ResultOf<Request extends PdfWorkerRequest> = Request extends { type: 'inspect' }
  ? { count: number }
  : Uint8Array<ArrayBuffer>

const startWorker = () => new Worker(scriptAddress(workerAddress), { type: 'module' })
export const keepPdfWorker = () => keepScript(workerAddress)

/** Runs a job in a new worker. Ending the worker frees the job's memory. */
export function runPdfWorker<Request extends PdfWorkerRequest>(
  request: Request,
  signal?: AbortSignal,
  onProgress?: (progress: PdfProgress) => void,
  start: () => Worker = startWorker,
): Promise<ResultOf<Request>> {
  const cancelled = () => new DOMException('취소됨', 'AbortError')
  // A signal that is already aborted fires no further event, so the listener below would miss it.
  if (signal?.aborted) return Promise.reject(cancelled())

  return new Promise((resolve, reject) => {
    const worker = start()
    // Clears the timer and listener first, so neither can act on a finished job.
    const end = (settle: () => void) => {
      clearTimeout(timer)
      signal?.removeEventListener('abort', cancel)
      worker.terminate()
      settle()
    }
    const fail = (cause: unknown) => end(() => reject(cause))
    const cancel = () => fail(cancelled())
    const timer = setTimeout(
      () =>
        fail(new ClientError('처리가 오래 걸리고 있습니다. 파일이나 페이지 수를 줄여 다시 시도해 주세요.')),
      LONGEST_JOB,
    )
    signal?.addEventListener('abort', cancel, { once: true })
    worker.onmessage = ({ data }: MessageEvent<PdfWorkerReply>) => {
      if (data.progress) onProgress?.(data.progress)
      else if (data.error) fail(new ClientError(data.error))
      else end(() => resolve(data.result as ResultOf<Request>))
    }
    worker.onerror = (event) => {
      // Keeps the browser from also reporting the error as an unhandled one.
      event.preventDefault()
      fail(new ClientError('PDF 처리를 시작하지 못했습니다. 새로고침 후 다시 시도해 주세요.'))
    }
    // Copying or posting can throw. Without the catch the promise would reject, but the worker and
    // timer would be left running.
    try {
      const [message, transfer] = copyOf(request)
      worker.postMessage(message, transfer)
    } catch (cause) {
      fail(cause)
    }
  })
}

/** Copies the request's bytes for transfer to the worker, so that the caller can still use the originals. */
function copyOf(request: PdfWorkerRequest): [PdfWorkerRequest, Transferable[]] {
  if (request.type === 'inspect') {
    const bytes = request.bytes.slice()
    return [{ type: 'inspect', bytes }, [bytes.buffer]]
  }
  // Picks the fields one by one because callers may pass richer objects: the sources of
  // useOrganizer also hold an open document and a function, which can't be posted to a worker.
  const sources = request.sources.map(({ id, kind, bytes, width, height }) => ({
    id,
    kind,
    bytes: bytes.slice(),
    width,
    height,
  }))
  return [{ ...request, sources }, sources.map(({ bytes }) => bytes.buffer)]
}
