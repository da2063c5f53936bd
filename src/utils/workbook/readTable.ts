import { ClientError } from '../clientError'
import { readCsv } from './csv'
import { readWorkbook, type SheetRow } from './read'
import { refuse } from './refusal'

const ZIP = 0x504b
/** The older container of office files; programs also put encrypted workbooks into it. */
const OLD_CONTAINER = 0xd0cf

/** Rows of an xlsx or csv file; its first two bytes tell which it is, whatever its name says. */
export function readTable(bytes: Uint8Array): SheetRow[] | undefined {
  const kind = (bytes[0]! << 8) | bytes[1]!
  try {
    if (kind === OLD_CONTAINER) refuse(holdsEncryptedWorkbook(bytes) ? 'encrypted' : 'old')
    if (kind === ZIP) return readWorkbook(bytes)
    return readCsv(bytes).map((row) => row.map((text) => (text ? { value: text, text } : undefined)))
  } catch (error) {
    // Whatever a damaged file makes go wrong on the way has one meaning for the user.
    throw error instanceof ClientError ? error : refuse('damaged')
  }
}

function holdsEncryptedWorkbook(bytes: Uint8Array) {
  return new TextDecoder('utf-16le').decode(bytes).includes('EncryptedPackage')
}
