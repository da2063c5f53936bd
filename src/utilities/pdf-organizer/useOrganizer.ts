/*
 * Holds the state and actions behind the organizer screen: files are read into sources, their
 * pages are ordered, turned and selected, and a new PDF is built from the selection. Long
 * operations go through `work`, which locks the other actions, allows cancelling and turns
 * failures into messages. They change the workspace only once everything has succeeded. Opened
 * documents and object URLs belong to the workspace and are released when replaced, removed, reset
 * or unmounted. A revision number links each result to the state it was built from.
 */
import { computed, nextTick, onBeforeUnmount, ref, shallowReactive, shallowRef, toRefs, watch } from 'vue'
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
const LONGEST_PHOTO = 2400
const LOSS = '현재 파일과 페이지 정리가 사라집니다. 필요한 결과는 먼저 다운로드해 주세요.'

interface FileFacts extends PdfSource {
  count: number
  name: string
  type: string
  size: number
}
/**
 * A PDF keeps its opened document for as long as it is a source; a photo keeps an object URL
 * instead. Both need `release` when dropped.
 */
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
/**
 * Frees whatever the item holds: a source PDF has a document, a photo has an image URL, and a
 * result has both a document and a URL. Undefined is accepted because there may be no result yet.
 */
function release(item: OrganizerSource | OrganizerResult | undefined) {
  if (!item) return
  if ('release' in item) item.release()
  if ('imageUrl' in item) URL.revokeObjectURL(item.imageUrl)
  if ('url' in item) URL.revokeObjectURL(item.url)
}

/**
 * A function rather than a constant, so that each reset starts with fresh arrays.
 */
const emptyWorkspace = () => ({
  sources: [] as OrganizerSource[],
  /** All pages of the sources, in the order of the result. */
  pages: [] as PdfPageEntry[],
  gridPage: 0,
  selectionText: '',
  fileName: '정리한 문서',
  result: undefined as OrganizerResult | undefined,
  resultPage: 0,
  previewed: undefined as PdfPageEntry | undefined,
  error: '',
})

export function useOrganizer(screen: {
  showResult: () => unknown
  focusPages: (opener?: Element | null) => unknown
  focusPicker: () => unknown
  focusMode: () => unknown
}) {
  const mode = ref<OrganizerMode>('merge')
  // Shallow, so Vue does not wrap the opened documents in proxies. In return, only assigning a
  // property is noticed: pages and sources must be replaced by new arrays, not changed in place.
  const workspace = shallowReactive(emptyWorkspace())
  /** Increased by each change of the pages or the file name. This makes the result stale. */
  const revision = ref(0)
  /** Cancels the running operation. Set only while one runs. */
  const running = shallowRef<AbortController>()
  const progress = ref('')
  const download = useResultDownload('다운로드를 시작하지 못했습니다. PDF를 직접 열어 저장해 주세요.')
  const question = useAskWithFocusReturn()
  let lastId = 0

  const isBusy = computed(() => !!running.value)
  // Actions check this themselves, so a late click or key press has no effect during an operation,
  // an open question or a preview.
  const isLocked = computed(() => isBusy.value || isAsking() || !!workspace.previewed)
  const selected = computed(() => workspace.pages.filter((page) => page.selected))
  const isStale = computed(() => !!workspace.result && workspace.result.revision !== revision.value)
  const hasWork = computed(() => workspace.sources.length > 0 || !!workspace.result)

  // Runs synchronously, so the revision is already right on the line after a change. Selecting,
  // turning and moving count as changes because each assigns a new array; turning a grid page does
  // not.
  watch(
    [() => workspace.pages, () => workspace.fileName],
    () => {
      revision.value++
      download.clear()
    },
    { flush: 'sync' },
  )
  // An aborted operation releases what it had opened but not yet stored; the line after the abort
  // frees what is already in the workspace.
  onBeforeUnmount(() => {
    running.value?.abort()
    ;[...workspace.sources, workspace.result].forEach(release)
  })

  return {
    mode,
    ...toRefs(workspace),
    isBusy,
    progress,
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
    cancel: () => running.value?.abort(),
  }

  function sourceOf(page: PdfPageEntry) {
    return workspace.sources.find(({ id }) => id === page.sourceId)
  }
  function labelOf(page: PdfPageEntry) {
    return `${sourceOf(page)?.name ?? '파일'} ${page.index + 1}페이지`
  }

  /** Clears the error first, so that screen readers announce the same message again. */
  async function refuse(cause: unknown) {
    // The empty text has to reach the page before the message is set again; otherwise Vue would
    // see no change in an identical message.
    workspace.error = ''
    await nextTick()
    workspace.error = cause instanceof ClientError ? cause.message : ''
  }

  /**
   * Runs an operation while all others are locked, and returns whether it succeeded. `run` must not change the workspace
   * before its end, so that earlier work is kept if it fails or is cancelled. Leaving the page cancels it as well.
   */
  async function work(
    texts: { cancelled: string; failed: string },
    run: (signal: AbortSignal) => Promise<unknown>,
  ) {
    // Setting the controller is what locks the other actions, and it happens before the first
    // await.
    const { signal } = (running.value = new AbortController())
    workspace.error = ''
    try {
      await run(signal)
      // Clear messages shown during the work, such as that it is still running.
      workspace.error = ''
      return true
    } catch (cause) {
      const reason = cause instanceof ClientError ? cause.message : texts.failed
      // An abort can surface as different errors, depending on the step it hits, so the signal
      // decides and not the error.
      workspace.error = signal.aborted ? texts.cancelled : reason
      return false
    } finally {
      // Unlocks after success, failure and cancelling alike.
      running.value = undefined
    }
  }

  /** Adds all of the files, or none if one of them fails. */
  async function addFiles(files: File[]) {
    if (!files.length || isLocked.value) return
    try {
      // Uses the sizes of the files already present, so limits hold across several additions.
      validateOrganizerFiles(files, workspace.sources, mode.value)
    } catch (cause) {
      return refuse(cause)
    }
    // Remembered before the long wait, during which focus may move elsewhere.
    const opener = document.activeElement
    const texts = {
      cancelled: '파일 읽기를 취소했습니다. 기존 작업은 유지됩니다.',
      failed: '파일을 읽지 못했습니다. 다른 파일을 선택해 주세요.',
    }
    const read = mode.value === 'images' ? readPhoto : readPdf
    const isAdded = await work(texts, async (signal) => {
      const added: OrganizerSource[] = []
      try {
        for (const [position, file] of files.entries()) {
          progress.value = `파일 읽는 중… ${position + 1} / ${files.length}`
          // Includes files read earlier in this batch. With 60 pages in the workspace and 30 just
          // read, a PDF of 11 pages would make 101 and be refused.
          const known = [...workspace.sources, ...added].reduce((sum, { count }) => sum + count, 0)
          const { name, type, size } = file
          // The counter is not reset by a failed addition, a removal or a new start, so page ids
          // built from it stay unique.
          const id = `file-${++lastId}`
          // Read one file at a time, because the next page count depends on the files before it.
          added.push({ id, name, type, size, ...(await read(file, signal, known)) })
          // Catches an abort that the reader did not notice. The item is already in `added`, so
          // the catch below releases it too.
          signal.throwIfAborted()
        }
      } catch (cause) {
        // None of these files has reached the workspace, so nothing else would release them.
        added.forEach(release)
        throw cause
      }
      workspace.sources = [...workspace.sources, ...added]
      // New pages go to the end, which keeps any order the user has already made.
      workspace.pages = [...workspace.pages, ...added.flatMap(pagesOf)]
      workspace.gridPage = 0
    })
    // Comes after `work` has ended, when the actions are unlocked again.
    if (isAdded) screen.focusPages(opener)
  }

  // The id joins the file and the page index, such as "file-2:0" for the first page of the second
  // file. It stays with the page when the page is moved.
  function pagesOf({ id, count }: OrganizerSource): PdfPageEntry[] {
    return Array.from({ length: count }, (_, index) => ({
      id: `${id}:${index}`,
      sourceId: id,
      index,
      rotation: 0,
      selected: true,
    }))
  }

  async function readPhoto(file: File, signal: AbortSignal) {
    const photo = await loadEditablePhoto(file)
    try {
      // The earlier check saw only the name and the declared type, so the loaded photo is checked
      // once more.
      if (photo.type === 'image/webp') throw new ClientError(ONLY_PHOTOS)
      signal.throwIfAborted()
      // Photos are drawn anew as JPEG, PNG files included, since the worker expects JPEG bytes for
      // every photo.
      const { blob, width, height } = await renderEditedPhoto(
        photo,
        0,
        fullCropRect(),
        LONGEST_PHOTO,
        'image/jpeg',
        0.92,
      )
      const bytes = new Uint8Array(await blob.arrayBuffer())
      // The same blob gives the bytes for the build and the address for display, so both show the
      // same picture.
      return { kind: 'image' as const, bytes, count: 1, imageUrl: URL.createObjectURL(blob), width, height }
    } finally {
      // Frees the loaded photo on each way out, including a refusal and an abort.
      photo.release()
    }
  }

  // The worker inspects the file first, so a refused file is not opened in the renderer. The bytes
  // stay usable afterwards because both steps work on copies.
  async function readPdf(file: File, signal: AbortSignal, knownPages: number) {
    const bytes = new Uint8Array(await file.arrayBuffer())
    const { count } = await runPdfWorker({ type: 'inspect', bytes }, signal)
    if (knownPages + count > MOST_PAGES) throw new ClientError('전체 페이지를 100개 이하로 줄여 주세요.')
    const opened = await openPdfDocument(bytes, signal)
    // Inspection and drawing use different libraries. If they disagree on the count, a page index
    // could mean different pages in each.
    if (opened.doc.numPages !== count) {
      // Not yet known to the caller, which therefore could not release it.
      opened.release()
      throw new ClientError('PDF 페이지 정보를 확인하지 못했습니다.')
    }
    return { kind: 'pdf' as const, bytes, count, ...opened }
  }

  function selectAll(isSelected: boolean) {
    if (isLocked.value) return
    workspace.pages = workspace.pages.map((page) => ({ ...page, selected: isSelected }))
    workspace.error = ''
  }

  // An unknown id changes no page, but the new array still raises the revision.
  function changePage(id: string, change: Partial<PdfPageEntry>) {
    if (isLocked.value) return
    workspace.pages = workspace.pages.map((page) => (page.id === id ? { ...page, ...change } : page))
  }

  /** Swaps the page with its neighbour and keeps it in view. */
  function movePage(id: string, step: -1 | 1) {
    const from = workspace.pages.findIndex((page) => page.id === id)
    const to = from + step
    // Covers both ends of the list: a target of -1 or one past the last page has no entry.
    if (isLocked.value || from < 0 || !workspace.pages[to]) return
    // Swapping in the shared array itself would go unnoticed by the watcher, so a copy is swapped
    // and assigned.
    const moved = [...workspace.pages]
    ;[moved[from], moved[to]] = [moved[to]!, moved[from]!]
    workspace.pages = moved
    // With 12 pages to a grid, position 11 is on grid page 0 and position 12 on grid page 1.
    workspace.gridPage = Math.floor(to / GRID_SIZE)
  }

  // Typed numbers refer to the first source, which is the only one in 'extract' mode. For 3 pages,
  // "3,1" puts index 2 and then 0 in front as selected, followed by index 1 as unselected.
  function applyPageSelection() {
    const source = workspace.sources[0]
    if (isLocked.value || !source) return
    try {
      const typed = parsePageSelection(workspace.selectionText, source.count)
      const isTyped = ({ index }: PdfPageEntry) => typed.includes(index)
      // Looks up pages by their index in the source and not by position, since they may have been
      // moved. An entry is found for each number because parsing limits them to the source's page
      // count.
      const chosen = typed.map((index) => workspace.pages.find((page) => page.index === index)!)
      workspace.pages = [
        ...chosen.map((page) => ({ ...page, selected: true })),
        ...workspace.pages.filter((page) => !isTyped(page)).map((page) => ({ ...page, selected: false })),
      ]
      workspace.gridPage = 0
      workspace.error = ''
    } catch (cause) {
      void refuse(cause)
    }
  }

  async function buildResult() {
    if (isLocked.value || !selected.value.length) return
    let name: string
    try {
      // Checked before any work starts, so a bad name costs no build.
      name = pdfFileName(workspace.fileName)
    } catch (cause) {
      return refuse(cause)
    }
    const texts = {
      cancelled: 'PDF 만들기를 취소했습니다. 기존 작업은 유지됩니다.',
      failed: 'PDF를 만들지 못했습니다. 다시 시도해 주세요.',
    }
    await work(texts, async (signal) => {
      const built = await build(name, signal)
      try {
        // The result is drawn completely before it replaces the previous one, so a PDF that can't
        // be drawn leaves the old result in place.
        await prove(built, signal)
        signal.throwIfAborted()
      } catch (cause) {
        release(built)
        throw cause
      }
      const previous = workspace.result
      workspace.result = built
      workspace.resultPage = 0
      download.clear()
      // Released one tick later, when the screen has stopped using the previous document and its
      // URL.
      void nextTick(() => release(previous))
      // The new result must be on the page before the screen is asked to show it.
      await nextTick()
      screen.showResult()
    })
  }

  async function build(name: string, signal: AbortSignal): Promise<OrganizerResult> {
    progress.value = 'PDF 만드는 중…'
    const chosen = selected.value.map((page) => ({ ...page }))
    // Files without a selected page are left out, which saves copying their bytes to the worker.
    const used = workspace.sources.filter(({ id }) => chosen.some(({ sourceId }) => sourceId === id))
    // Read before the wait. If the file name is edited while the build runs, the revision moves on
    // and the finished result counts as stale at once.
    const builtFrom = revision.value
    const bytes = await runPdfWorker(
      { type: 'build', sources: used, pages: chosen },
      signal,
      ({ done, total }) => (progress.value = `PDF 만드는 중… ${done} / ${total}`),
    )
    const opened = await openPdfDocument(bytes, signal)
    const blob = new Blob([bytes], { type: 'application/pdf' })
    // Made last, after the document has opened, so a failure to open leaves no URL to revoke.
    const url = URL.createObjectURL(blob)
    return { kind: 'pdf', ...opened, blob, url, count: chosen.length, name, revision: builtFrom }
  }

  async function prove({ doc, count }: OrganizerResult, signal: AbortSignal) {
    await verifyRenderedPdf(doc, signal, (page, total) => {
      progress.value = `결과 확인 중… ${page} / ${total}`
    })
    // Drawing proves the pages that exist; this comparison notices missing or extra ones.
    if (doc.numPages !== count)
      throw new ClientError('결과 페이지 수를 확인하지 못했습니다. 다시 시도해 주세요.')
  }

  function resetWorkspace() {
    ;[...workspace.sources, workspace.result].forEach(release)
    // Assigns through the reactive object, so the screen updates and the revision rises. The mode
    // is kept.
    Object.assign(workspace, emptyWorkspace())
    screen.focusPicker()
  }

  // Returns false without asking when locked. Focus goes back only after a refusal, as the
  // confirmed action moves it itself.
  async function confirmed(text: Question) {
    if (isLocked.value) return false
    const isConfirmed = await question.ask(text)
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
    // Pages go before their source, so no remaining page refers to a source that is gone.
    workspace.pages = workspace.pages.filter(({ sourceId }) => sourceId !== source.id)
    workspace.sources = workspace.sources.filter(({ id }) => id !== source.id)
    workspace.gridPage = 0
    // Waits until the screen has dropped the file before its document or image URL is freed.
    await nextTick()
    release(source)
    screen.focusPages()
  }

  async function switchMode(wanted: OrganizerMode) {
    if (isLocked.value || wanted === mode.value) return
    const text = { title: '작업을 바꿀까요?', message: LOSS, confirmText: '작업 바꾸기' }
    // An empty workspace has nothing to lose, so the mode then changes without a question.
    if (hasWork.value) {
      await screen.focusMode()
      if (!(await confirmed(text))) return
    }
    // Clears the sources before the mode changes, so that files of one kind do not end up in a
    // mode meant for another.
    resetWorkspace()
    mode.value = wanted
  }
}
