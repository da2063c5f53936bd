import { computed, nextTick, onBeforeUnmount, ref, shallowRef, watch } from 'vue'
import { isAsking, type Question } from '@/core/overlay/ask'
import { ClientError } from '@/utils/clientError'
import { fullCropRect, loadEditablePhoto, renderEditedPhoto } from '../photo-editor/image'
import { useAskWithFocusReturn } from '../useAskWithFocusReturn'
import { useResultDownload } from '../useResultDownload'
import type { PdfPageEntry, PdfSource } from './messages'
import {
  MOST_PAGES,
  ONLY_PHOTOS,
  parsePageSelection,
  pdfFileName,
  validateOrganizerFiles,
  type OrganizerMode,
} from './options'
import { openPdfDocument, verifyRenderedPdf, type OpenedPdf } from '@/utils/pdf/renderer'
import { runPdfWorker } from './runPdfWorker'

export const GRID_SIZE = 12
const DEFAULT_NAME = '정리한 문서'
const LONGEST_PHOTO = 2400
const LOSS = '현재 파일과 페이지 정리가 사라집니다. 필요한 결과는 먼저 다운로드해 주세요.'

interface FileFacts extends PdfSource {
  count: number
  name: string
  type: string
  size: number
}
export type OrganizerSource =
  | (FileFacts & OpenedPdf & { kind: 'pdf' })
  | (FileFacts & { kind: 'image'; imageUrl: string })

export interface OrganizerResult extends OpenedPdf {
  kind: 'pdf'
  blob: Blob
  url: string
  count: number
  name: string
  /** Revision of the workspace from which the result was built. */
  revision: number
}
function release(item: OrganizerSource | OrganizerResult | undefined) {
  if (!item) return
  if ('release' in item) item.release()
  if ('imageUrl' in item) URL.revokeObjectURL(item.imageUrl)
  if ('url' in item) URL.revokeObjectURL(item.url)
}

export function useOrganizer(screen: {
  showResult: () => unknown
  focusPages: (opener?: Element | null) => unknown
  focusPicker: () => unknown
  focusMode: () => unknown
}) {
  const mode = ref<OrganizerMode>('merge')
  const sources = shallowRef<OrganizerSource[]>([])
  const pages = shallowRef<PdfPageEntry[]>([])
  const gridPage = ref(0)
  const selectionText = ref('')
  const fileName = ref(DEFAULT_NAME)
  const revision = ref(0)
  const isBusy = ref(false)
  const progress = ref('')
  const error = ref('')
  const result = shallowRef<OrganizerResult>()
  const resultPage = ref(0)
  const previewed = shallowRef<PdfPageEntry>()
  const download = useResultDownload('다운로드를 시작하지 못했습니다. PDF를 직접 열어 저장해 주세요.')
  const question = useAskWithFocusReturn()
  let lastId = 0
  let running: AbortController | undefined
  let isGone = false

  const isLocked = computed(() => isBusy.value || isAsking() || !!previewed.value)
  const selected = computed(() => pages.value.filter((page) => page.selected))
  const isStale = computed(() => !!result.value && result.value.revision !== revision.value)
  const hasWork = computed(() => sources.value.length > 0 || !!result.value)

  watch(
    [pages, fileName],
    () => {
      revision.value++
      download.clear()
    },
    { flush: 'sync' },
  )
  onBeforeUnmount(() => {
    isGone = true
    running?.abort()
    ;[...sources.value, result.value].forEach(release)
  })

  return {
    mode,
    sources,
    pages,
    gridPage,
    selectionText,
    fileName,
    isBusy,
    progress,
    error,
    result,
    resultPage,
    previewed,
    download,
    isLocked,
    selected,
    isStale,
    hasWork,
    addFiles,
    selectAll,
    changePage,
    movePage,
    applyPageSelection,
    buildResult,
    removeFile,
    startAnew,
    switchMode,
    sourceOf,
    labelOf,
    cancel: () => running?.abort(),
  }

  function sourceOf(page: PdfPageEntry) {
    return sources.value.find(({ id }) => id === page.sourceId)
  }
  function labelOf(page: PdfPageEntry) {
    return `${sourceOf(page)?.name ?? '파일'} ${page.index + 1}페이지`
  }

  /** Clears the error first, so that screen readers announce the same message again. */
  async function refuse(cause: unknown) {
    error.value = ''
    await nextTick()
    error.value = cause instanceof ClientError ? cause.message : ''
  }

  /** Runs one operation at a time. If it fails or is cancelled, earlier work stays unchanged. */
  async function work(
    texts: { cancelled: string; failed: string },
    run: (signal: AbortSignal) => Promise<unknown>,
  ) {
    const mine = (running = new AbortController())
    isBusy.value = true
    error.value = ''
    try {
      await run(mine.signal)
      // Clear messages shown during the work, such as that it is still running.
      error.value = ''
    } catch (cause) {
      const reason = cause instanceof ClientError ? cause.message : texts.failed
      if (!isGone) error.value = mine.signal.aborted ? texts.cancelled : reason
    } finally {
      running = undefined
      isBusy.value = false
      progress.value = ''
    }
  }

  /** Adds all of the files, or none if one of them fails. */
  async function addFiles(files: File[]) {
    if (!files.length || isLocked.value) return
    try {
      validateOrganizerFiles(files, sources.value, mode.value)
    } catch (cause) {
      return refuse(cause)
    }
    const opener = document.activeElement
    const texts = {
      cancelled: '파일 읽기를 취소했습니다. 기존 작업은 유지됩니다.',
      failed: '파일을 읽지 못했습니다. 다른 파일을 선택해 주세요.',
    }
    let batch: OrganizerSource[] = []
    await work(texts, async (signal) => {
      try {
        for (const [position, file] of files.entries()) {
          progress.value = `파일 읽는 중… ${position + 1} / ${files.length}`
          const known = [...sources.value, ...batch].reduce((sum, { count }) => sum + count, 0)
          batch.push(await (mode.value === 'images' ? readPhoto(file, signal) : readPdf(file, known, signal)))
          signal.throwIfAborted()
        }
        const added = batch
        batch = []
        sources.value = [...sources.value, ...added]
        pages.value = [...pages.value, ...added.flatMap(pagesOf)]
        gridPage.value = 0
      } finally {
        batch.forEach(release)
      }
    })
    if (!error.value) screen.focusPages(opener)
  }

  function pagesOf({ id, count }: OrganizerSource): PdfPageEntry[] {
    return Array.from({ length: count }, (_, index) => ({
      id: `${id}:${index}`,
      sourceId: id,
      index,
      rotation: 0,
      selected: true,
    }))
  }

  async function readPhoto(file: File, signal: AbortSignal): Promise<OrganizerSource> {
    const id = `file-${++lastId}`
    const photo = await loadEditablePhoto(file)
    try {
      if (photo.type === 'image/webp') throw new ClientError(ONLY_PHOTOS)
      signal.throwIfAborted()
      const { blob, width, height } = await renderEditedPhoto(
        photo,
        0,
        fullCropRect(),
        LONGEST_PHOTO,
        'image/jpeg',
        0.92,
      )
      const bytes = new Uint8Array(await blob.arrayBuffer())
      const { name, type, size } = file
      return {
        id,
        kind: 'image',
        bytes,
        count: 1,
        name,
        type,
        size,
        imageUrl: URL.createObjectURL(blob),
        width,
        height,
      }
    } finally {
      photo.release()
    }
  }

  async function readPdf(file: File, knownPages: number, signal: AbortSignal): Promise<OrganizerSource> {
    const id = `file-${++lastId}`
    const bytes = new Uint8Array(await file.arrayBuffer())
    const { count } = await runPdfWorker({ type: 'inspect', bytes }, signal)
    if (knownPages + count > MOST_PAGES) throw new ClientError('전체 페이지를 100개 이하로 줄여 주세요.')
    const opened = await openPdfDocument(bytes, signal)
    if (opened.doc.numPages !== count) {
      opened.release()
      throw new ClientError('PDF 페이지 정보를 확인하지 못했습니다.')
    }
    return { id, kind: 'pdf', bytes, count, name: file.name, type: file.type, size: file.size, ...opened }
  }

  function selectAll(isSelected: boolean) {
    if (isLocked.value) return
    pages.value = pages.value.map((page) => ({ ...page, selected: isSelected }))
    error.value = ''
  }

  function changePage(id: string, change: Partial<PdfPageEntry>) {
    if (isLocked.value) return
    pages.value = pages.value.map((page) => (page.id === id ? { ...page, ...change } : page))
  }

  /** Swaps the page with its neighbour and keeps it in view. */
  function movePage(id: string, step: -1 | 1) {
    const from = pages.value.findIndex((page) => page.id === id)
    const to = from + step
    if (isLocked.value || from < 0 || !pages.value[to]) return
    const moved = [...pages.value]
    ;[moved[from], moved[to]] = [moved[to]!, moved[from]!]
    pages.value = moved
    gridPage.value = Math.floor(to / GRID_SIZE)
  }

  function applyPageSelection() {
    const source = sources.value[0]
    if (isLocked.value || !source) return
    try {
      const typed = parsePageSelection(selectionText.value, source.count)
      const isTyped = ({ index }: PdfPageEntry) => typed.includes(index)
      const chosen = typed.map((index) => pages.value.find((page) => page.index === index)!)
      pages.value = [
        ...chosen.map((page) => ({ ...page, selected: true })),
        ...pages.value.filter((page) => !isTyped(page)).map((page) => ({ ...page, selected: false })),
      ]
      gridPage.value = 0
      error.value = ''
    } catch (cause) {
      void refuse(cause)
    }
  }

  async function buildResult() {
    if (isLocked.value || !selected.value.length) return
    let name: string
    try {
      name = pdfFileName(fileName.value)
    } catch (cause) {
      return refuse(cause)
    }
    const texts = {
      cancelled: 'PDF 만들기를 취소했습니다. 기존 작업은 유지됩니다.',
      failed: 'PDF를 만들지 못했습니다. 다시 시도해 주세요.',
    }
    let candidate: OrganizerResult | undefined
    await work(texts, async (signal) => {
      try {
        candidate = await build(name, signal)
        await prove(candidate, signal)
        if (isGone) return
        const previous = result.value
        result.value = candidate
        resultPage.value = 0
        download.clear()
        void nextTick(() => release(previous))
        await nextTick()
        screen.showResult()
      } finally {
        if (candidate && result.value !== candidate) release(candidate)
      }
    })
  }

  async function build(name: string, signal: AbortSignal): Promise<OrganizerResult> {
    progress.value = 'PDF 만드는 중…'
    const chosen = selected.value.map((page) => ({ ...page }))
    const used = sources.value.filter(({ id }) => chosen.some(({ sourceId }) => sourceId === id))
    const builtFrom = revision.value
    const bytes = await runPdfWorker(
      { type: 'build', sources: used, pages: chosen },
      signal,
      ({ done, total }) => (progress.value = `PDF 만드는 중… ${done} / ${total}`),
    )
    const opened = await openPdfDocument(bytes, signal)
    const blob = new Blob([bytes], { type: 'application/pdf' })
    const url = URL.createObjectURL(blob)
    return { kind: 'pdf', ...opened, blob, url, count: chosen.length, name, revision: builtFrom }
  }

  async function prove({ doc, count }: OrganizerResult, signal: AbortSignal) {
    await verifyRenderedPdf(doc, signal, (page, total) => {
      progress.value = `결과 확인 중… ${page} / ${total}`
    })
    signal.throwIfAborted()
    if (doc.numPages !== count)
      throw new ClientError('결과 페이지 수를 확인하지 못했습니다. 다시 시도해 주세요.')
  }

  function resetWorkspace() {
    ;[...sources.value, result.value].forEach(release)
    sources.value = []
    pages.value = []
    result.value = undefined
    previewed.value = undefined
    selectionText.value = ''
    fileName.value = DEFAULT_NAME
    error.value = ''
    gridPage.value = 0
    screen.focusPicker()
  }

  async function confirmed(text: Question) {
    if (isLocked.value) return false
    const isConfirmed = (await question.ask(text)) && !isGone
    if (!isConfirmed) void question.returnFocus()
    return isConfirmed
  }

  async function startAnew() {
    if (await confirmed({ title: '새 PDF를 만들까요?', message: LOSS, confirmText: '새로 만들기' }))
      resetWorkspace()
  }

  async function removeFile(source: OrganizerSource) {
    const isConfirmed = await confirmed({
      title: '파일을 제거할까요?',
      message: `${source.name}의 페이지와 정리 내용이 사라집니다. 다른 파일은 유지됩니다.`,
      confirmText: '제거',
    })
    if (!isConfirmed) return
    pages.value = pages.value.filter(({ sourceId }) => sourceId !== source.id)
    sources.value = sources.value.filter(({ id }) => id !== source.id)
    gridPage.value = 0
    await nextTick()
    release(source)
    screen.focusPages()
  }

  async function switchMode(wanted: OrganizerMode) {
    if (isLocked.value || wanted === mode.value) return
    const text = { title: '작업을 바꿀까요?', message: LOSS, confirmText: '작업 바꾸기' }
    if (hasWork.value) {
      await screen.focusMode()
      if (!(await confirmed(text))) return
    }
    resetWorkspace()
    mode.value = wanted
  }
}
