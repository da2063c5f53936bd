import type { CellTable } from './tableCells'
import { writeWorkbook } from './workbook/write'

/** The cell table goes in; the file, or the reason why there is none, comes back. */
export type TableWorkbookWorkerMessage = CellTable | { bytes: ArrayBuffer } | { error: string }

self.onmessage = ({ data }: MessageEvent<CellTable>) => {
  try {
    const bytes = writeWorkbook({ name: '목록', rows: data }).buffer
    self.postMessage({ bytes } satisfies TableWorkbookWorkerMessage, { transfer: [bytes] })
  } catch {
    const error = '엑셀 파일을 만들지 못했습니다. 조회 범위를 줄여 다시 시도해 주세요.'
    self.postMessage({ error } satisfies TableWorkbookWorkerMessage)
  }
}
