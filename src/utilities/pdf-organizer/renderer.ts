/*
 * Opens PDFs with pdf.js and draws their pages onto canvases. The library is imported on demand,
 * and its worker address is set before a document is opened. openPdfDocument hands its caller a
 * document together with the function that frees it, and drawPage sizes a canvas and starts the
 * drawing. verifyRenderedPdf uses it to draw a whole document in small size, while drawInTurn
 * queues drawings through one shared promise.
 */
import type { PDFDocumentProxy, PDFPageProxy, RenderTask } from 'pdfjs-dist'
import { releaseCanvas } from '@/utils/pictureDrawing'
import { keepScript, scriptAddress } from './keptScripts'

export interface OpenedPdf {
  doc: PDFDocumentProxy
  release: () => void
}

/**
 * Longer side, in pixels, of the drawings made only to prove that a page renders.
 */
const PROOF_EDGE = 120
const LARGEST_CANVAS = 16_777_216

/** Not part of the page's first load. */
async function loadRenderer() {
  const [renderer, { default: workerAddress }, assets] = await Promise.all([
    import('pdfjs-dist'),
    import('pdfjs-dist/build/pdf.worker.min.mjs?url'),
    import('./pdfAssets'),
  ])
  renderer.GlobalWorkerOptions.workerSrc = scriptAddress(workerAddress)
  return { renderer, workerAddress, ...assets }
}

export async function keepRenderer() {
  const { workerAddress, keepUsualAssets } = await loadRenderer()
  await Promise.all([keepScript(workerAddress), keepUsualAssets()])
}

/**
 * After success the caller owns the document and must call `release`. On failure or abort it is
 * released here.
 */
export async function openPdfDocument(
  bytes: Uint8Array<ArrayBuffer>,
  signal?: AbortSignal,
): Promise<OpenedPdf> {
  const { renderer, PdfAssetLoader } = await loadRenderer()
  // An abort during the import fires before the listener below exists, so it has to be checked
  // here.
  signal?.throwIfAborted()
  const task = renderer.getDocument({
    data: bytes.slice(),
    BinaryDataFactory: PdfAssetLoader,
    useWorkerFetch: false,
    isEvalSupported: false,
    enableXfa: false,
    stopAtErrors: true,
    canvasMaxAreaInBytes: LARGEST_CANVAS,
  })
  // Failures of the clean-up are swallowed, since callers don't wait for it.
  const release = () => void task.destroy().catch(() => {})
  signal?.addEventListener('abort', release, { once: true })
  try {
    const doc = await task.promise
    signal?.throwIfAborted()
    return { doc, release }
  } catch (cause) {
    release()
    // Aborting destroys the task, which makes its promise fail with an error of the library.
    // Callers get the signal's own reason instead.
    throw signal?.aborted ? signal.reason : cause
  } finally {
    // From here on, an abort must not destroy a document that the caller already holds.
    signal?.removeEventListener('abort', release)
  }
}

/** Draws a page so that its longer side measures `edge` pixels. */
export function drawPage(canvas: HTMLCanvasElement, page: PDFPageProxy, edge: number, turns = 0): RenderTask {
  // A page stored at 270 degrees with 2 added turns gives 450, drawn at 90.
  const rotation = (page.rotate + turns * 90) % 360
  const { width, height } = page.getViewport({ scale: 1, rotation })
  // For a 200 by 300 page and an edge of 120 the scale is 0.4, giving a canvas of 80 by 120.
  const viewport = page.getViewport({ scale: edge / Math.max(width, height), rotation })
  canvas.width = Math.max(1, Math.ceil(viewport.width))
  canvas.height = Math.max(1, Math.ceil(viewport.height))
  return page.render({ canvas, viewport })
}

let lastDrawing: Promise<unknown> = Promise.resolve()

/** One after the other: each drawing yields to the page in every frame, but many in one frame would hold it up. */
export function drawInTurn(draw: () => Promise<unknown>) {
  const mine = lastDrawing.then(draw)
  // The queue goes on after a failed drawing, while `mine` still reports the failure to its
  // caller.
  lastDrawing = mine.catch(() => {})
  return mine
}

/** Proves a finished document: every page of it can be drawn. */
export async function verifyRenderedPdf(
  doc: PDFDocumentProxy,
  signal?: AbortSignal,
  onProgress?: (page: number, count: number) => void,
) {
  const canvas = document.createElement('canvas')
  let drawing: RenderTask | undefined
  // Reads `drawing` at the time of the abort, so it stops whichever page is being drawn then.
  const cancel = () => drawing?.cancel()
  signal?.addEventListener('abort', cancel)
  try {
    for (let number = 1; number <= doc.numPages; number++) {
      signal?.throwIfAborted()
      const page = await doc.getPage(number)
      signal?.throwIfAborted()
      drawing = drawPage(canvas, page, PROOF_EDGE)
      await drawing.promise
      onProgress?.(number, doc.numPages)
    }
  } finally {
    signal?.removeEventListener('abort', cancel)
    releaseCanvas(canvas)
  }
}
