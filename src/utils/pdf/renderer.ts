import type { PDFDocumentProxy, PDFPageProxy } from 'pdfjs-dist'
import { ClientError } from '../clientError'
import { releaseCanvas } from '../pictureDrawing'
import { keepScript, scriptAddress } from './keptScripts'

export interface OpenedPdf {
  doc: PDFDocumentProxy
  release: () => void
}
export interface PdfDrawing {
  promise: Promise<void>
  cancel: () => void
}

const PROOF_EDGE = 120
const LARGEST_CANVAS = 16_777_216
const UNREACHABLE = 'PDF를 표시할 준비를 하지 못했습니다. 인터넷 연결을 확인하고 다시 시도해 주세요.'

/** The renderer's files, such as fonts, that couldn't be loaded for an open document. */
const missingFiles = new WeakMap<PDFDocumentProxy, Set<string>>()

/** Loads the renderer when it is needed. The "legacy" build also runs in browsers that are a year or two old. */
async function loadRenderer() {
  const [renderer, { default: workerAddress }, assets] = await Promise.all([
    import('pdfjs-dist/legacy/build/pdf.mjs'),
    import('pdfjs-dist/legacy/build/pdf.worker.min.mjs?url'),
    import('./pdfAssets'),
  ])
  return { renderer, workerAddress, ...assets }
}

export async function keepRenderer() {
  const { workerAddress, keepUsualAssets } = await loadRenderer()
  await Promise.all([keepScript(workerAddress), keepUsualAssets()])
}

export async function openPdfDocument(
  bytes: Uint8Array<ArrayBuffer>,
  signal?: AbortSignal,
  largestCanvas = LARGEST_CANVAS,
): Promise<OpenedPdf> {
  const { renderer, workerAddress, createPdfAssets } = await loadRenderer().catch((cause) => {
    throw new ClientError(UNREACHABLE, { cause })
  })
  signal?.throwIfAborted()
  const { Loader, missing } = createPdfAssets()
  // Create a worker for each document: the library would reuse one that has failed to load, and refuse every file afterwards.
  const port = new Worker(scriptAddress(workerAddress), { type: 'module' })
  const isLost = new Promise<never>((_, reject) => {
    port.onerror = (event) => {
      event.preventDefault()
      reject(new ClientError(UNREACHABLE))
    }
  })
  const worker = renderer.PDFWorker.create({ port })
  const task = renderer.getDocument({
    worker,
    data: bytes.slice(),
    BinaryDataFactory: Loader,
    useWorkerFetch: false,
    isEvalSupported: false,
    enableXfa: false,
    stopAtErrors: true,
    canvasMaxAreaInBytes: largestCanvas,
  })
  const end = () => {
    worker.destroy()
    port.terminate()
  }
  const release = () => void task.destroy().then(end, end)
  signal?.addEventListener('abort', release, { once: true })
  try {
    const doc = await Promise.race([task.promise, isLost])
    signal?.throwIfAborted()
    missingFiles.set(doc, missing)
    return { doc, release }
  } catch (cause) {
    release()
    throw signal?.aborted ? signal.reason : cause
  } finally {
    signal?.removeEventListener('abort', release)
  }
}

/** Draws a page. Rejects if a font or another file for drawing couldn't be loaded: the page is blank then, or lacks its text. */
export function renderPage(
  doc: PDFDocumentProxy,
  page: PDFPageProxy,
  look: Parameters<PDFPageProxy['render']>[0],
): PdfDrawing {
  const task = page.render(look)
  const promise = task.promise.then(() => {
    const missing = missingFiles.get(doc)
    if (missing?.size) throw new Error(`PDF resource unavailable: ${[...missing].join(', ')}`)
  })
  return { promise, cancel: () => task.cancel() }
}

/** Has missing files requested again. Until then every page counts as failed. */
export async function fetchMissingFiles(doc: PDFDocumentProxy) {
  const missing = missingFiles.get(doc)
  if (!missing?.size) return
  await doc.cleanup()
  missing.clear()
}

/** Draws a page so that its longer side measures `edge` pixels. */
export function drawPage(
  canvas: HTMLCanvasElement,
  doc: PDFDocumentProxy,
  page: PDFPageProxy,
  edge: number,
  turns = 0,
) {
  const rotation = (page.rotate + turns * 90) % 360
  const { width, height } = page.getViewport({ scale: 1, rotation })
  const viewport = page.getViewport({ scale: edge / Math.max(width, height), rotation })
  canvas.width = Math.max(1, Math.ceil(viewport.width))
  canvas.height = Math.max(1, Math.ceil(viewport.height))
  return renderPage(doc, page, { canvas, viewport })
}

let lastDrawing: Promise<unknown> = Promise.resolve()

/** Runs drawings one after the other. Each yields to the page in every frame, but many at once would block it. */
export function drawInTurn(draw: () => Promise<unknown>) {
  const mine = lastDrawing.then(draw)
  lastDrawing = mine.catch(() => {})
  return mine
}

/** Checks a finished document by drawing each of its pages. */
export async function verifyRenderedPdf(
  doc: PDFDocumentProxy,
  signal?: AbortSignal,
  onProgress?: (page: number, count: number) => void,
) {
  const canvas = document.createElement('canvas')
  let drawing: PdfDrawing | undefined
  const cancel = () => drawing?.cancel()
  signal?.addEventListener('abort', cancel)
  try {
    for (let number = 1; number <= doc.numPages; number++) {
      signal?.throwIfAborted()
      const page = await doc.getPage(number)
      signal?.throwIfAborted()
      drawing = drawPage(canvas, doc, page, PROOF_EDGE)
      await drawing.promise
      onProgress?.(number, doc.numPages)
    }
  } finally {
    signal?.removeEventListener('abort', cancel)
    releaseCanvas(canvas)
  }
}
