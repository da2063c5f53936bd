import { ClientError } from './clientError'
import { fileNamePart, saveFile } from './download'
import { exportableColumns, headerCells, rowCells, type CellTable } from './tableCells'
import type { TableExportRequest } from './tableColumn'
import { XLSX_TYPE } from './workbook/fileType'
import { writeOnPage } from './workbook/write'

const WORKER_CELLS = 20_000
const WORKER_TIME = 90_000
const CHECK_EVERY = 100
const SLICE_ROWS = 500
const LONGEST_WORK = 8
const CELLS_PER_MESSAGE = 20_000
const NOT_STARTED = '엑셀 생성을 시작하지 못했습니다. 다시 시도해 주세요.'

/**
 * Writes the rows of a list into an xlsx file and saves it with `saveFile`. Throws an error with a message for the user; no file
 * is saved then.
 */
export async function downloadTableWorkbook({
  filename = '목록.xlsx',
  columns,
  rows,
  canDownload = () => true,
}: TableExportRequest) {
  const exported = exportableColumns(columns)
  if (!exported.length) throw new ClientError('다운로드할 항목을 선택해 주세요.')
  const checkList = () => {
    if (!canDownload()) throw new ClientError('조회 조건이 변경되었습니다. 다시 다운로드해 주세요.')
  }

  let bytes: BlobPart
  if (typeof Worker === 'function' && rows.length * exported.length >= WORKER_CELLS)
    bytes = await writeInWorker(await buildInSlices(), checkList)
  else
    bytes = await writeOnPage({
      name: '목록',
      rows: [headerCells(exported), ...rows.map((row) => rowCells(row, exported))],
    })
  return save(new Blob([bytes], { type: XLSX_TYPE }), fileName(filename), checkList)

  async function buildInSlices() {
    const table: CellTable = [headerCells(exported)]
    let pausedAt = performance.now()
    for (let start = 0; start < rows.length; start += SLICE_ROWS) {
      checkList()
      for (const row of rows.slice(start, start + SLICE_ROWS)) table.push(rowCells(row, exported))
      if (performance.now() - pausedAt <= LONGEST_WORK) continue
      await pause()
      pausedAt = performance.now()
    }
    return table
  }
}

async function writeInWorker(table: CellTable, checkList: () => void) {
  checkList()
  const worker = startWorker()
  let timer: ReturnType<typeof setTimeout> | undefined
  let checks: ReturnType<typeof setInterval> | undefined
  try {
    return await new Promise<ArrayBuffer>((resolve, reject) => {
      const fail = (text: string) => reject(new ClientError(text))
      const checkAgain = () => {
        try {
          checkList()
        } catch (error) {
          reject(error)
        }
      }
      worker.onerror = () => fail(NOT_STARTED)
      worker.onmessageerror = () => fail('엑셀 응답을 읽지 못했습니다. 다시 시도해 주세요.')
      worker.onmessage = ({ data }) => {
        checkAgain()
        if (data?.bytes instanceof ArrayBuffer) resolve(data.bytes)
        else fail(data?.error || '엑셀 응답을 확인하지 못했습니다. 다시 시도해 주세요.')
      }
      timer = setTimeout(
        () => fail('엑셀 생성이 오래 걸립니다. 조회 범위를 줄여 다시 시도해 주세요.'),
        WORKER_TIME,
      )
      checks = setInterval(checkAgain, CHECK_EVERY)
      handOver(table, worker, checkList).catch(reject)
    })
  } finally {
    clearTimeout(timer)
    clearInterval(checks)
    worker.terminate()
  }
}

function startWorker() {
  try {
    return new Worker(new URL('./tableWorkbookWorker.ts', import.meta.url), { type: 'module' })
  } catch {
    throw new ClientError(NOT_STARTED)
  }
}

/** Sends a long table to the worker in parts, because copying cells blocks the page. */
async function handOver(table: CellTable, worker: Worker, checkList: () => void) {
  const rowsPerMessage = Math.ceil(CELLS_PER_MESSAGE / table[0]!.length)
  let start = 0
  for (; table.length - start > rowsPerMessage; start += rowsPerMessage) {
    worker.postMessage({ firstRows: table.slice(start, start + rowsPerMessage) })
    await pause()
    checkList()
  }
  worker.postMessage(table.slice(start))
}

const pause = () => new Promise((resume) => setTimeout(resume))

async function save(file: Blob, name: string, checkList: () => void) {
  try {
    return await saveFile(file, name, checkList)
  } catch (cause) {
    if (cause instanceof ClientError) throw cause
    throw new ClientError('엑셀 파일을 저장하지 못했습니다. 다시 시도해 주세요.')
  }
}

function fileName(given: string) {
  const name = fileNamePart(String(given))
  return /\.xlsx$/i.test(name) ? name : `${name}.xlsx`
}
