import type { CellTable } from './tableCells'
import { writeWorkbook } from './workbook/write'

/**
 * Messages to and from the worker. It receives the table and returns the file or an error message. The first rows of a long table
 * may be sent ahead, because sending all rows at once would block the page.
 */
type TableWorkbookWorkerMessage =
  | CellTable
  | { firstRows: CellTable }
  | { bytes: ArrayBuffer }
  | { error: string }

const parts: CellTable[] = []

self.onmessage = ({ data }: MessageEvent<CellTable | { firstRows: CellTable }>) => {
  if ('firstRows' in data) parts.push(data.firstRows)
  else self.postMessage(...write([...parts, data]))
}

function write(table: CellTable[]): [TableWorkbookWorkerMessage, Transferable[]] {
  try {
    const { buffer } = writeWorkbook({ name: '목록', rows: table.flat() })
    return [{ bytes: buffer }, [buffer]]
  } catch {
    return [{ error: '엑셀 파일을 만들지 못했습니다. 조회 범위를 줄여 다시 시도해 주세요.' }, []]
  }
}
