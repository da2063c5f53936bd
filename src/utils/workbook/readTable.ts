import { ClientError } from '../clientError'
import { readCsv } from './csv'
import { readSheetOf, type SheetRow } from './read'
import { refuse } from './refusal'

const ZIP = 0x504b
/** The older container of office files; programs also put encrypted workbooks into it. */
const OLD_CONTAINER = 0xd0cf

export interface TableSheet {
  /** Missing if the file has no such sheet. */
  rows?: SheetRow[]
  /** Names of all visible sheets, including this one. */
  sheets: string[]
}

/** Returns the rows of an xlsx or csv file. */
export const readTable = (bytes: Uint8Array) => readTableSheet(bytes).rows

/** Returns one sheet of a file. The first two bytes tell its type, whatever its name says. */
export function readTableSheet(bytes: Uint8Array, at = 0): TableSheet {
  const kind = (bytes[0]! << 8) | bytes[1]!
  try {
    if (kind === OLD_CONTAINER) refuse(holdsEncryptedWorkbook(bytes) ? 'encrypted' : 'old')
    if (kind === ZIP) return readSheetOf(bytes, at)
    const rows = readCsv(bytes).map((row) => row.map((text) => (text ? { value: text, text } : undefined)))
    return { rows, sheets: [''] }
  } catch (error) {
    // Every error that a damaged file causes means the same to the user.
    throw error instanceof ClientError ? error : refuse('damaged')
  }
}

function holdsEncryptedWorkbook(bytes: Uint8Array) {
  return new TextDecoder('utf-16le').decode(bytes).includes('EncryptedPackage')
}
