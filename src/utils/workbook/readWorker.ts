import { ClientError } from '../clientError'
import type { SheetRow } from './read'
import { readTable } from './readTable'

export type ReadAnswer = { rows: SheetRow[] | undefined } | { error: string }

self.onmessage = ({ data }: MessageEvent<ArrayBuffer>) => {
  let answer: ReadAnswer
  try {
    answer = { rows: readTable(new Uint8Array(data)) }
  } catch (error) {
    answer = { error: (error as ClientError).message }
  }
  self.postMessage(answer)
}
