import type { CellTable } from './tableCells'
import { writeWorkbook } from './workbook/write'

/**
 * The cell table goes in; the file, or the reason why there is none, comes back. The first rows of a long table may go
 * ahead in messages of their own, for handing everything over at once would hold up the page.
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
