import { ClientError } from '../clientError'
import type { SheetRow } from './read'
import { readTableSheet } from './readTable'

/** Messages of the worker: the rows in parts, then whether the requested sheet exists and the names of all; or an error. */
export type ReadAnswer = { rows: SheetRow[] } | { hasSheet: boolean; sheets: string[] } | { error: string }
export interface ReadRequest {
  bytes: ArrayBuffer
  /** Index of the sheet. */
  at: number
}

/** Most cells in one message. Unpacking a larger one would block the page. */
const MOST_CELLS = 10_000
const answer = (message: ReadAnswer) => self.postMessage(message)

self.onmessage = ({ data }: MessageEvent<ReadRequest>) => {
  try {
    const { rows, sheets } = readTableSheet(new Uint8Array(data.bytes), data.at)
    for (const part of portions(rows ?? [])) answer({ rows: part })
    answer({ hasSheet: !!rows, sheets })
  } catch (error) {
    answer({ error: (error as ClientError).message })
  }
}

function* portions(rows: SheetRow[]) {
  let start = 0
  let cells = 0
  for (const [index, row] of rows.entries()) {
    cells += row.length + 1
    if (cells < MOST_CELLS && index < rows.length - 1) continue
    yield rows.slice(start, index + 1)
    start = index + 1
    cells = 0
  }
}
