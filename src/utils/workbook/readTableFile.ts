import { readChosenFile } from '../chosenFile'
import { ClientError } from '../clientError'
import type { SheetRow } from './read'
import type { TableSheet } from './readTable'
import type { ReadAnswer, ReadRequest } from './readWorker'

export type { SheetCell, SheetRow } from './read'
export type { TableSheet } from './readTable'

const LONGEST_READING = 30_000
const UNREADABLE = '파일을 읽지 못했습니다. 파일 형식과 내용을 확인해 주세요.'

/**
 * Reads a file that the user has chosen: one sheet of an xlsx file with the names of all, or a csv file. `rows` is missing if the
 * workbook has no such sheet. Throws an error with a message for the user. The file is read in a worker, so that it can't block
 * the page.
 */
export async function readTableSheet(file: Blob, at = 0): Promise<TableSheet> {
  const bytes = await readChosenFile(file)
  if (typeof Worker === 'function') return readInWorker({ bytes, at })
  const { readTableSheet: read } = await import('./readTable')
  return read(new Uint8Array(bytes), at)
}

async function readInWorker(request: ReadRequest) {
  const worker = new Worker(new URL('./readWorker.ts', import.meta.url), { type: 'module' })
  let timer: ReturnType<typeof setTimeout> | undefined
  try {
    return await new Promise<TableSheet>((resolve, reject) => {
      const fail = (text: string) => reject(new ClientError(text))
      timer = setTimeout(
        () => fail('파일을 읽는 데 시간이 너무 오래 걸립니다. 필요한 행만 남겨 다시 선택해 주세요.'),
        LONGEST_READING,
      )
      const rows: SheetRow[] = []
      worker.onmessage = ({ data }: MessageEvent<ReadAnswer>) => {
        if ('error' in data) fail(data.error)
        else if ('rows' in data) for (const row of data.rows) rows.push(row)
        else resolve({ rows: data.hasSheet ? rows : undefined, sheets: data.sheets })
      }
      worker.onerror = worker.onmessageerror = () => fail(UNREADABLE)
      worker.postMessage(request, [request.bytes])
    })
  } finally {
    clearTimeout(timer)
    worker.terminate()
  }
}
