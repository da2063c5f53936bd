import { BrowserWindow } from 'electron'
import { rmSync } from 'node:fs'
import { mkdtemp, readdir, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import type { PrintPreviewResult } from '../shared/desktopBridge'
import { APP_ICON } from './files'
import { registerNavigationGuard, registerWindowOpenHandler } from './navigation'

const MARGIN_INCHES = 0.4
const FOLDER = 'orvena-print-'

let preview: { window: BrowserWindow; folder: string } | undefined
let preparing = false
/** Folders that still hold a PDF with people's data. */
const folders = new Set<string>()
/** Counts how often the preview was closed because a session ended. A preview that is being prepared then must not open. */
let closings = 0

/** Shows a window's page as an A4 PDF to print or save. An open preview is replaced. */
export async function openPrintPreview(source: BrowserWindow | undefined): Promise<PrintPreviewResult> {
  if (!source || source.isDestroyed() || source.webContents.isDestroyed())
    return { success: false, failureReason: '미리보기할 화면을 찾을 수 없습니다.' }
  if (preparing) return { success: false, failureReason: '인쇄 미리보기를 준비하고 있습니다.' }

  preparing = true
  let folder: string | undefined
  let made: BrowserWindow | undefined
  const begun = closings
  try {
    folder = await mkdtemp(join(tmpdir(), `${FOLDER}${process.pid}-`))
    folders.add(folder)
    const file = join(folder, 'orvena-print-preview.pdf')
    await writeFile(file, await printToPdf(source))
    if (closings !== begun) throw new Error('로그인이 끝나 인쇄 미리보기를 닫았습니다.')
    const address = pathToFileURL(file).href
    if (preview && !preview.window.isDestroyed()) {
      const { window, folder: outdated } = preview
      preview.folder = folder
      await window.loadURL(address)
      await removeTempDirectory(outdated)
      bringToFront(window)
      return { success: true, reused: true }
    }
    made = createPreviewWindow(source, folder)
    await made.loadURL(address)
    return { success: true, reused: false }
  } catch (error) {
    if (made && !made.isDestroyed()) made.destroy()
    await removeTempDirectory(folder)
    console.error('[print-preview] 생성 실패:', error)
    const reason = error instanceof Error ? error.message : ''
    return { success: false, failureReason: reason || '인쇄 미리보기를 열 수 없습니다.' }
  } finally {
    preparing = false
  }
}

/** Never fails: a folder that cannot be removed is reported to the console. */
async function removeTempDirectory(folder: string | undefined) {
  if (!folder) return
  try {
    await rm(folder, { recursive: true, force: true })
    folders.delete(folder)
  } catch (error) {
    console.error('[print-preview] 임시 파일 삭제 실패:', error)
  }
}

/**
 * Closes the preview, so that the next person doesn't see personal data. Called when a session ends, when a kiosk starts, and on
 * quitting.
 */
export function closePrintPreview() {
  closings++
  if (preview && !preview.window.isDestroyed()) preview.window.destroy()
}

/** Deletes all folders synchronously, because the application is about to end. */
export function removeTempDirectoriesNow() {
  for (const folder of folders) {
    try {
      rmSync(folder, { recursive: true, force: true, maxRetries: 5, retryDelay: 100 })
    } catch (error) {
      console.error('[print-preview] 임시 파일 삭제 실패:', error)
    }
  }
}

/** Deletes the folders of earlier processes that were killed, but not those of other running ones. */
export async function removeLeftTempDirectories() {
  for (const name of await readdir(tmpdir()).catch(() => []))
    if (name.startsWith(FOLDER) && !isRunning(Number(name.slice(FOLDER.length).split('-')[0])))
      await removeTempDirectory(join(tmpdir(), name))
}

function isRunning(pid: number) {
  try {
    return pid > 0 && process.kill(pid, 0)
  } catch {
    return false
  }
}

const printToPdf = (source: BrowserWindow) =>
  source.webContents.printToPDF({
    pageSize: 'A4',
    landscape: false,
    preferCSSPageSize: true,
    printBackground: true,
    displayHeaderFooter: false,
    margins: { top: MARGIN_INCHES, bottom: MARGIN_INCHES, left: MARGIN_INCHES, right: MARGIN_INCHES },
  })

function createPreviewWindow(source: BrowserWindow, folder: string): BrowserWindow {
  const window = new BrowserWindow({
    width: 1100,
    height: 850,
    minWidth: 760,
    minHeight: 560,
    show: false,
    autoHideMenuBar: true,
    title: '인쇄 미리보기',
    backgroundColor: '#525659',
    icon: APP_ICON,
    parent: source.isDestroyed() ? undefined : source,
    // `plugins`: Chromium's PDF viewer is a plug-in.
    webPreferences: { plugins: true, sandbox: true, contextIsolation: true, nodeIntegration: false },
  })
  const opened = { window, folder }
  preview = opened
  window.removeMenu()
  registerWindowOpenHandler(window)
  // Links of the printed page are links in the PDF, too.
  registerNavigationGuard(window)
  window.once('ready-to-show', () => {
    if (!window.isDestroyed()) bringToFront(window)
  })
  window.once('closed', () => {
    if (preview === opened) preview = undefined
    void removeTempDirectory(opened.folder)
  })
  return window
}

function bringToFront(window: BrowserWindow) {
  if (window.isMinimized()) window.restore()
  window.show()
  window.focus()
}
