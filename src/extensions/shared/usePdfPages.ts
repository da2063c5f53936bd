import { useResizeObserver } from '@vueuse/core'
import type { PDFPageProxy } from 'pdfjs-dist'
import { computed, nextTick, onBeforeUnmount, onMounted, ref, watch, type Ref } from 'vue'
import { openPdfDocument, renderPage, type OpenedPdf, type PdfDrawing } from '@/utils/pdf/renderer'
import { releaseCanvas } from '@/utils/pictureDrawing'

const LARGEST_CANVAS = 33_554_432
const MOST_PIXELS = 8_000_000
const NARROWEST = 180
/** Pixels beside the page for the scroll bar and the border. */
const MARGIN = 18

/** Shows a PDF one page at a time and records which pages have been drawn since it was loaded. */
export function usePdfPages(screen: {
  file: () => Blob | undefined
  canvas: Readonly<Ref<HTMLCanvasElement | null>>
  /** The scrolling element around the canvas. */
  area: Readonly<Ref<HTMLElement | null>>
  texts: () => { failed: string; pageFailed: string }
  loaded: (count: number) => void
  reviewed: () => void
  failed: (sentence: string) => void
}) {
  const count = ref(0)
  const page = ref(1)
  const zoom = ref(1)
  const isLoading = ref(false)
  const isDrawing = ref(false)
  const error = ref('')
  /** Text of the current page, for screen readers. */
  const text = ref('')
  const seen = ref(new Set<number>())
  let opened: OpenedPdf | undefined
  let drawing: PdfDrawing | undefined
  let loading = new AbortController()
  let newest = 0
  let lastWidth = 0
  let frame = 0

  onMounted(load)
  watch(screen.file, load)
  watch([page, zoom], () => isLoading.value || draw())
  useResizeObserver(screen.area, ([entry]) => {
    const width = Math.round(entry!.contentRect.width)
    if (width < 1 || width === lastWidth) return
    lastWidth = width
    cancelAnimationFrame(frame)
    frame = requestAnimationFrame(() => isLoading.value || draw())
  })
  onBeforeUnmount(() => {
    cancelAnimationFrame(frame)
    close()
  })
  const isReviewed = computed(() => count.value > 0 && seen.value.size === count.value)
  return { count, page, zoom, isLoading, isDrawing, isReviewed, error, text, load }

  /** Frees the memory of canvas and worker at once, and cancels loading and drawing. */
  function close() {
    loading.abort()
    newest++
    drawing?.cancel()
    opened?.release()
    opened = undefined
    if (screen.canvas.value) releaseCanvas(screen.canvas.value)
  }

  function fail(sentence: string) {
    error.value = sentence
    screen.failed(sentence)
  }

  async function load() {
    close()
    const { signal } = (loading = new AbortController())
    const file = screen.file()
    count.value = 0
    page.value = zoom.value = 1
    error.value = text.value = ''
    seen.value = new Set()
    isDrawing.value = false
    isLoading.value = !!file
    if (!file) return
    try {
      const bytes = new Uint8Array(await file.arrayBuffer())
      const mine = await openPdfDocument(bytes, signal, LARGEST_CANVAS)
      opened = mine
      count.value = mine.doc.numPages
      screen.loaded(count.value)
      await nextTick()
      if (!signal.aborted) await draw()
    } catch {
      if (!signal.aborted) fail(screen.texts().failed)
    }
    if (!signal.aborted) isLoading.value = false
  }

  async function draw() {
    const mine = ++newest
    const isStale = () => mine !== newest
    drawing?.cancel()
    await drawing?.promise.catch(() => {})
    // After a failure pages are hidden until the file is loaded again, so none may count as seen.
    if (isStale() || !opened || error.value) return
    const { doc } = opened
    const number = page.value
    isDrawing.value = true
    text.value = ''
    try {
      const sheet = await doc.getPage(number)
      if (isStale()) return
      drawing = renderPage(doc, sheet, layOut(sheet))
      await drawing.promise
      if (isStale()) return
      seen.value.add(number)
      if (isReviewed.value) screen.reviewed()
      screen.area.value!.scrollTop = 0
      // The page counts as drawn even if its text can't be read.
      const words = await readText(sheet).catch(() => '')
      if (isStale()) return
      text.value = words
      // Free the page's pictures, which would add up from page to page.
      sheet.cleanup()
    } catch {
      if (!isStale()) fail(screen.texts().pageFailed)
    } finally {
      if (!isStale()) isDrawing.value = false
    }
  }

  /**
   * Sizes the canvas to the area's width times the zoom, at the display's resolution, within a phone's pixel
   * limit.
   */
  function layOut(sheet: PDFPageProxy) {
    const canvas = screen.canvas.value!
    const room = Math.max(NARROWEST, screen.area.value!.clientWidth - MARGIN)
    const viewport = sheet.getViewport({
      scale: (room / sheet.getViewport({ scale: 1 }).width) * zoom.value,
    })
    const { width, height } = viewport
    const ratio = Math.min(window.devicePixelRatio || 1, 2, Math.sqrt(MOST_PIXELS / (width * height)))
    canvas.width = Math.floor(width * ratio)
    canvas.height = Math.floor(height * ratio)
    canvas.style.width = `${Math.floor(width)}px`
    canvas.style.height = `${Math.floor(height)}px`
    return { canvas, viewport, transform: ratio === 1 ? undefined : [ratio, 0, 0, ratio, 0, 0] }
  }
}

/** Returns the text of a page. Replaces the library's `getTextContent`, which uses async iteration: Safari lacks it. */
async function readText(sheet: PDFPageProxy) {
  const reader = sheet.streamTextContent().getReader()
  const words: string[] = []
  for (;;) {
    const { done, value } = await reader.read()
    if (done) return words.join(' ')
    for (const item of value.items) words.push('str' in item ? item.str : '')
  }
}
