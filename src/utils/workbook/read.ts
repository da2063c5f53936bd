import { format as formatNumber } from 'numfmt'
import { builtInFormat, isDateFormat, isElapsedTime } from './numberFormats'
import { refuse } from './refusal'
import { attribute, walkXml } from './xml'
import { openZip } from './zip'

export interface SheetCell {
  /** Dates are stored in UTC as the sheet shows them, so that the device's time zone doesn't move them. */
  value: string | number | boolean | Date
  /** Text that a Korean spreadsheet program shows in the cell: "00123", "010-1234-5678", "85%". */
  text: string
  /** Number of rows if the cell is merged with those below it, which are empty. */
  rows?: number
}
/** Cells from the first column on. Empty ones are `undefined`. */
export type SheetRow = readonly (SheetCell | undefined)[]
const EMPTY_ROW: SheetRow = []

const LARGEST_CONTENT = 256 << 20
/** Size in bytes. A larger sheet always has contents, however its columns and cells are formatted. */
const LARGEST_EMPTY = 256 << 10
const MOST_ROWS = 1_048_576
const MOST_COLUMNS = 16_384
const MOST_CELLS = 2_000_000
const LONGEST_TEXT = 128 << 20
const DAY = 86_400_000
const DAYS_BEFORE_1970 = 25_569
/** Days between the two date systems, which count from 1900 and from 1904. */
const DAYS_TO_1904 = 1_462
const DAY_AFTER_9999 = 2_958_466

interface Relation {
  id: string
  type: string
  path: string
}
interface Book {
  texts: string[]
  formats: string[]
  from1904: boolean
}

/** Returns the first visible sheet of an xlsx file that has contents, or `undefined` without one. */
export const readWorkbook = (bytes: Uint8Array) => readSheetOf(bytes).rows

/**
 * Returns one of the visible sheets of an xlsx file, and the names of all. `rows` is missing if there is no such sheet. Empty
 * sheets, which new workbooks contain, are skipped.
 */
export function readSheetOf(bytes: Uint8Array, at = 0): { rows?: SheetRow[]; sheets: string[] } {
  const { readPart, sizeOf } = openZip(bytes, LARGEST_CONTENT)
  const bookPath = relationsOf('').find(({ type }) => type === 'officeDocument')?.path ?? 'xl/workbook.xml'
  const relations = relationsOf(bookPath)
  const all: { path: string; name: string; isHidden: boolean }[] = []
  let isWorkbook = false
  let from1904 = false
  walkXml(readXml(bookPath) ?? refuse('foreign'), {
    open(name, tag) {
      if (name === 'workbook') isWorkbook = true
      if (name === 'workbookPr') from1904 = isTrue(attribute(tag, 'date1904'))
      if (name !== 'sheet') return
      const id = attribute(tag, '[\\w.-]+:id')
      const relation = relations.find((candidate) => candidate.id === id)
      if (relation?.type !== 'worksheet') return
      const isHidden = /hidden/i.test(attribute(tag, 'state') ?? '')
      all.push({ path: relation.path, name: attribute(tag, 'name') ?? '', isHidden })
    },
  })
  if (!isWorkbook) refuse('foreign')
  const visible = all.filter(({ isHidden }) => !isHidden)
  const filled = visible.length > 1 ? visible.filter(({ path }) => !isEmpty(path)) : visible
  const found = filled.length ? filled : [...visible, ...all].slice(0, 1)
  const sheets = found.map(({ name }) => name)
  const sheet = found[at]
  if (!sheet) return { sheets }
  const texts = readTexts(readRelated('sharedStrings'))
  const formats = readFormats(readRelated('styles'))
  return { rows: readSheet(readXml(sheet.path) ?? refuse('damaged'), { texts, formats, from1904 }), sheets }

  function isEmpty(path: string) {
    if (sizeOf(path) > LARGEST_EMPTY) return false
    try {
      return !/<([\w.-]+:)?[vt][ >]/.test(readXml(path)!)
    } catch {
      // A damaged sheet counts as filled: the user is told when it is read.
      return false
    }
  }

  function readXml(path: string) {
    const part = readPart(path)
    return part && new TextDecoder(encodingOf(part)).decode(part)
  }

  function readRelated(type: string) {
    const relation = relations.find((candidate) => candidate.type === type)
    return relation && readXml(relation.path)
  }

  function relationsOf(path: string): Relation[] {
    const folder = path.slice(0, path.lastIndexOf('/') + 1)
    const found: Relation[] = []
    walkXml(readXml(`${folder}_rels/${path.slice(folder.length)}.rels`) ?? '', {
      open(name, tag) {
        if (name !== 'Relationship' || attribute(tag, 'TargetMode') === 'External') return
        const target = (attribute(tag, 'Target') ?? '').replace(/\\/g, '/')
        found.push({
          id: attribute(tag, 'Id') ?? '',
          type: (attribute(tag, 'Type') ?? '').split('/').pop()!,
          path: decodeURIComponent(new URL(target, `x://x/${folder}`).pathname.slice(1)),
        })
      },
    })
    return found
  }
}

function encodingOf([first, second]: Uint8Array) {
  if (first === 0xff || (first === 0x3c && second === 0)) return 'utf-16le'
  return first === 0xfe || first === 0 ? 'utf-16be' : 'utf-8'
}

const isTrue = (value: string | undefined) => value === '1' || value === 'true'

/**
 * Decodes characters that XML can't contain: they are written as "_xHHHH_". A text that really contains
 * "_xHHHH_" is written as "_x005F_xHHHH_".
 */
function plainText(text: string) {
  const decoded = text.includes('_x')
    ? text.replace(/_x([\da-fA-F]{4})_/g, (_, code) => String.fromCharCode(parseInt(code, 16)))
    : text
  return decoded.includes('\r') ? decoded.replace(/\r\n?/g, '\n') : decoded
}

/** Joins the differently formatted parts of a text, without the phonetic hints between them. */
function textReader(done: (text: string) => void) {
  let joined = ''
  let aids = 0
  return {
    open(name: string) {
      if (name === 'si' || name === 'is') joined = ''
      else if (name === 'rPh') aids++
    },
    close(name: string, text: string) {
      if (name === 't' && !aids) joined += text
      else if (name === 'rPh') aids--
      else if (name === 'si' || name === 'is') done(plainText(joined))
    },
  }
}

function readTexts(xml = '') {
  const texts: string[] = []
  walkXml(
    xml,
    textReader((text) => texts.push(text)),
  )
  return texts
}

/** The number format of each cell style. */
function readFormats(xml = '') {
  const custom = new Map<number, string>()
  const formats: string[] = []
  let inCellStyles = false
  walkXml(xml, {
    open(name, tag) {
      const id = Number(attribute(tag, 'numFmtId') ?? 0)
      if (name === 'numFmt' && !custom.has(id)) custom.set(id, attribute(tag, 'formatCode') ?? 'General')
      else if (name === 'cellXfs') inCellStyles = true
      else if (name === 'xf' && inCellStyles) formats.push(custom.get(id) ?? builtInFormat(id))
    },
    close(name) {
      if (name === 'cellXfs') inCellStyles = false
    },
  })
  return formats
}

function readSheet(xml: string, book: Book): SheetRow[] {
  const rows: (SheetCell | undefined)[][] = []
  let row = -1
  let column = -1
  let tag = ''
  let stored = ''
  let inlineText: string | undefined
  let cells = 0
  let textLength = 0
  let isComplete = false
  const inline = textReader((text) => (inlineText = text))
  walkXml(xml, {
    open(name, newTag) {
      if (name === 'row') {
        const place = Number(attribute(newTag, 'r'))
        row = place > 0 ? place - 1 : row + 1
        column = -1
      } else if (name === 'c') {
        tag = newTag
        stored = ''
        inlineText = undefined
        placeCell()
      } else if (name === 'mergeCell') merge(attribute(newTag, 'ref'))
      else inline.open(name)
    },
    close(name, text) {
      if (name === 'v') stored = text
      else if (name === 'c') keepCell()
      else if (name === 'sheetData') isComplete = true
      else inline.close(name, text)
    },
  })
  if (!isComplete) refuse('damaged')
  return Array.from(rows, (cells) => (cells ? Array.from(cells) : EMPTY_ROW))

  function placeCell() {
    const place = placeOf(attribute(tag, 'r'))
    if (place) [row, column] = place
    else column++
  }

  function merge(area = '') {
    const [first, last] = area.split(':').map(placeOf)
    const cell = first && rows[first[0]]?.[first[1]]
    if (cell && last && last[0] > first[0]) cell.rows = last[0] - first[0] + 1
  }

  function keepCell() {
    const cell = readCell(tag, stored, inlineText, book)
    if (!cell) return
    textLength += cell.text.length
    const isWithin = row < MOST_ROWS && column < MOST_COLUMNS
    if (!isWithin || ++cells > MOST_CELLS || textLength > LONGEST_TEXT) refuse('tooLarge')
    ;(rows[row] ??= [])[column] = cell
  }
}

/** Returns row and column of a cell name such as "C4", counted from 0. */
function placeOf(name = ''): [row: number, column: number] | undefined {
  const place = /^([A-Z]{1,3})(\d+)$/i.exec(name)
  if (!place) return
  const column = [...place[1]!.toUpperCase()].reduce((sum, letter) => sum * 26 + letter.charCodeAt(0) - 64, 0)
  return [Number(place[2]) - 1, column - 1]
}

/** Reads a cell. A formula has the value that was stored with it; without one the cell is empty. */
function readCell(
  tag: string,
  stored: string,
  inlineText: string | undefined,
  book: Book,
): SheetCell | undefined {
  const type = attribute(tag, 't') ?? 'n'
  if (type === 'inlineStr') return textCell(inlineText ?? plainText(stored))
  if (!stored) return
  if (type === 's') return textCell(book.texts[Number(stored)])
  if (type === 'b') return isTrue(stored) ? { value: true, text: 'TRUE' } : { value: false, text: 'FALSE' }
  const format = book.formats[Number(attribute(tag, 's') ?? 0)] ?? 'General'
  if (type === 'd') return isoDateCell(stored, format)
  const number = Number(stored)
  if (type !== 'n' || Number.isNaN(number)) return textCell(plainText(stored))
  return numberCell(number, format, book.from1904)
}

const textCell = (text = ''): SheetCell | undefined => (text ? { value: text, text } : undefined)

function isoDateCell(stored: string, format: string) {
  const hasTime = /[T ]/.test(stored)
  const hasZone = /(Z|[+-]\d\d:?\d\d)$/.test(stored)
  const date = new Date(hasTime && !hasZone ? `${stored}Z` : stored)
  if (Number.isNaN(date.getTime())) return textCell(stored)
  return { value: date, text: shownText(date.getTime() / DAY + DAYS_BEFORE_1970, format) }
}

function numberCell(number: number, format: string, from1904: boolean): SheetCell {
  if (number < 0 || number >= DAY_AFTER_9999 || !isDateFormat(format))
    return { value: number, text: shownText(number, format) }
  // A duration has no date, so the 1904 system doesn't apply.
  const serial = from1904 && !isElapsedTime(format) ? number + DAYS_TO_1904 : number
  return { value: dateOf(serial), text: shownText(serial, format) }
}

/** Spreadsheets count a 29 February 1900, which never existed. Seconds are rounded, because the fraction is never exact. */
function dateOf(serial: number) {
  const days = serial < 60 ? serial + 1 : serial
  return new Date(Math.round(days * 86_400) * 1_000 - DAYS_BEFORE_1970 * DAY)
}

function shownText(number: number, format: string) {
  // Show a long account number in full, not as 1.2E+13.
  if (format === 'General' && Number.isSafeInteger(number)) return String(number)
  const options = { locale: 'ko-KR', throws: false, skipChar: '', repeatChar: '' }
  return formatNumber(format, number, options).trim()
}
