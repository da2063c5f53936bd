import { strToU8, Zip, ZipDeflate } from 'fflate'
import { XLSX_TYPE } from './fileType'

/** An empty cell that keeps what is typed into it as text, so that a phone number does not lose its first zero. */
export const TEXT_CELL = Symbol('text cell')
/** An amount with thousands separators, or a date with its time. */
export type StyledCell = { amount: number } | { time: Date }
/** A `Date` is written as its day in UTC. */
export type WrittenCell = string | number | boolean | Date | StyledCell | typeof TEXT_CELL | null | undefined

interface WrittenSheet {
  name: string
  /** The first row names the columns and stays visible. */
  rows: readonly (readonly WrittenCell[])[]
  /** Column widths in characters, from the first column; without them they fit the contents. */
  widths?: number[]
}

const PART_TYPE = 'application/vnd.openxmlformats-officedocument.spreadsheetml'
const MAIN = 'http://schemas.openxmlformats.org/spreadsheetml/2006/main'
const RELATIONS = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships'
const PACKAGE = 'http://schemas.openxmlformats.org/package/2006'
const HEAD_IN_SIGHT =
  '<sheetViews><sheetView workbookViewId="0">' +
  '<pane ySplit="1" topLeftCell="A2" activePane="bottomLeft" state="frozen"/></sheetView></sheetViews>'
const XML_HEAD = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n'

const LONGEST_TEXT = 32_767
const PIECE_LENGTH = 65_536
const DAY = 86_400_000
const DAYS_BEFORE_1970 = 25_569
/** Cell styles by their place in the style sheet below. */
const TEXT_STYLE = 1
const DATE_STYLE = 2
const TIME_STYLE = 3
const AMOUNT_STYLE = 4

/** Returns one sheet as an xlsx file. */
export function writeWorkbook(sheet: WrittenSheet) {
  const steps = writeInSteps(sheet)
  for (;;) {
    const { done, value } = steps.next()
    if (done) return value
  }
}

/** Like `writeWorkbook`, but doesn't block the page, and returns a `Blob`. */
export async function writeOnPage(sheet: WrittenSheet) {
  const steps = writeInSteps(sheet)
  for (;;) {
    const { done, value } = steps.next()
    if (done) return new Blob([value], { type: XLSX_TYPE })
    await new Promise((resume) => setTimeout(resume))
  }
}

/** Packs each piece at once, so that long lists need little memory. */
function* writeInSteps({
  name,
  rows,
  widths = fittingWidths(rows),
}: WrittenSheet): Generator<undefined, Uint8Array<ArrayBuffer>> {
  const packed: Uint8Array[] = []
  const zip = new Zip((error, piece) => {
    if (error) throw error
    packed.push(piece)
  })
  const addPart = (path: string, level: 4 | 6) => {
    const part = new ZipDeflate(path, { level })
    zip.add(part)
    return part
  }

  for (const [path, xml] of Object.entries(fixedParts(name)))
    addPart(path, 6).push(strToU8(XML_HEAD + xml), true)
  const sheet = addPart('xl/worksheets/sheet1.xml', 4)
  let piece = `${XML_HEAD}<worksheet xmlns="${MAIN}">${HEAD_IN_SIGHT}${columnWidths(widths)}<sheetData>`
  let rowNumber = 0
  for (const row of rows) {
    piece += writeRow(row, ++rowNumber)
    if (piece.length > PIECE_LENGTH) {
      sheet.push(strToU8(piece))
      piece = ''
      yield
    }
  }
  sheet.push(strToU8(`${piece}</sheetData></worksheet>`), true)
  zip.end()
  return join(packed)
}

function writeRow(row: readonly WrittenCell[], rowNumber: number) {
  let xml = `<row r="${rowNumber}">`
  for (let column = 0; column < row.length; column++)
    xml += writeCell(row[column], columnName(column) + rowNumber)
  return `${xml}</row>`
}

/** Writes text as text, whatever it begins with: the file never contains a formula. */
function writeCell(cell: WrittenCell, place: string) {
  if (typeof cell === 'string')
    return (
      cell && `<c r="${place}" t="inlineStr"><is><t xml:space="preserve">${escapeText(cell)}</t></is></c>`
    )
  if (typeof cell === 'number') return writeNumber(cell, 0, place)
  if (typeof cell === 'boolean') return `<c r="${place}" t="b"><v>${Number(cell)}</v></c>`
  if (cell === TEXT_CELL) return `<c r="${place}" s="${TEXT_STYLE}"/>`
  if (!cell) return ''
  if (cell instanceof Date) return writeNumber(serialDay(cell), DATE_STYLE, place)
  if ('time' in cell) return writeNumber(serialDay(cell.time), TIME_STYLE, place)
  return writeNumber(cell.amount, AMOUNT_STYLE, place)
}

const writeNumber = (value: number, style: number, place: string) =>
  Number.isFinite(value) ? `<c r="${place}"${style ? ` s="${style}"` : ''}><v>${value}</v></c>` : ''

/** Spreadsheets count a 29 February 1900, which never existed. */
function serialDay(date: Date) {
  const days = date.getTime() / DAY + DAYS_BEFORE_1970
  return days < 61 ? days - 1 : days
}

const columnNames: string[] = []
function columnName(column: number): string {
  const last = String.fromCharCode(65 + (column % 26))
  return (columnNames[column] ??= column < 26 ? last : columnName(Math.floor(column / 26) - 1) + last)
}

const SIGNS: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' }
// oxlint-disable-next-line no-control-regex
const NEEDS_ESCAPE = /[&<>"\0-\x1f\ufffe\uffff]|_x[\da-fA-F]{4}_/
// oxlint-disable-next-line no-control-regex
const NOT_XML = /[\0-\x08\x0b\x0c\x0e-\x1f\ufffe\uffff]/g

function escapeText(text: string) {
  const short = text.slice(0, LONGEST_TEXT)
  if (!NEEDS_ESCAPE.test(short)) return short
  return short
    .replace(/_(?=x[\da-fA-F]{4}_)/g, '_x005F_')
    .replace(/[&<>"]/g, (sign) => SIGNS[sign]!)
    .replace(/\r/g, '&#13;')
    .replace(NOT_XML, '')
}

const NARROWEST = 8
const WIDEST = 50
/** Korean letters are twice as wide as others. */
const WIDE_LETTER = /[\u1100-\u11ff\u2e80-\ud7ff\uf900-\ufaff\uff00-\uff60]/g

function fittingWidths(rows: WrittenSheet['rows']) {
  const widths: number[] = []
  for (const row of rows)
    for (let column = 0; column < row.length; column++) {
      const widest = (widths[column] ??= NARROWEST)
      if (widest < WIDEST) widths[column] = Math.min(WIDEST, Math.max(widest, widthOf(row[column], widest)))
    }
  return widths
}

function widthOf(cell: WrittenCell, enough: number) {
  if (typeof cell === 'string') {
    // Skip cells that can't be wider than an earlier one.
    if (cell.length * 2 + 2 <= enough) return 0
    const lines = cell.slice(0, LONGEST_TEXT).split('\n')
    return 2 + Math.max(...lines.map((line) => line.length + (line.match(WIDE_LETTER)?.length ?? 0)))
  }
  if (typeof cell === 'number') return String(cell).length + 2
  if (cell instanceof Date) return 'yyyy-mm-dd'.length + 2
  if (typeof cell !== 'object' || !cell) return 0
  return 'time' in cell ? 'yyyy-mm-dd hh:mm'.length + 2 : cell.amount.toLocaleString('ko-KR').length + 2
}

function columnWidths(widths: number[]) {
  if (!widths.length) return ''
  const columns = widths.map(
    (width, i) => `<col min="${i + 1}" max="${i + 1}" width="${width}" customWidth="1"/>`,
  )
  return `<cols>${columns.join('')}</cols>`
}

/** Returns a name that spreadsheet programs accept for a sheet. */
function sheetName(name: string) {
  const allowed = name
    .slice(0, 31)
    // oxlint-disable-next-line no-control-regex
    .replace(/[\\/?*[\]:\0-\x1f]/g, '_')
    .replace(/^'|'$/g, '_')
  return escapeText(allowed) || 'Sheet1'
}

function fixedParts(name: string): Record<string, string> {
  const style = (format: number) =>
    `<xf numFmtId="${format}" fontId="0" fillId="0" borderId="0" xfId="0" applyNumberFormat="1"/>`
  return {
    '[Content_Types].xml':
      `<Types xmlns="${PACKAGE}/content-types">` +
      '<Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>' +
      '<Default Extension="xml" ContentType="application/xml"/>' +
      `<Override PartName="/xl/workbook.xml" ContentType="${PART_TYPE}.sheet.main+xml"/>` +
      `<Override PartName="/xl/worksheets/sheet1.xml" ContentType="${PART_TYPE}.worksheet+xml"/>` +
      `<Override PartName="/xl/styles.xml" ContentType="${PART_TYPE}.styles+xml"/></Types>`,
    '_rels/.rels':
      `<Relationships xmlns="${PACKAGE}/relationships">` +
      `<Relationship Id="rId1" Type="${RELATIONS}/officeDocument" Target="xl/workbook.xml"/></Relationships>`,
    'xl/workbook.xml':
      `<workbook xmlns="${MAIN}" xmlns:r="${RELATIONS}"><sheets>` +
      `<sheet name="${sheetName(name)}" sheetId="1" r:id="rId1"/></sheets></workbook>`,
    'xl/_rels/workbook.xml.rels':
      `<Relationships xmlns="${PACKAGE}/relationships">` +
      `<Relationship Id="rId1" Type="${RELATIONS}/worksheet" Target="worksheets/sheet1.xml"/>` +
      `<Relationship Id="rId2" Type="${RELATIONS}/styles" Target="styles.xml"/></Relationships>`,
    'xl/styles.xml':
      `<styleSheet xmlns="${MAIN}"><numFmts count="2"><numFmt numFmtId="164" formatCode="yyyy-mm-dd"/>` +
      '<numFmt numFmtId="165" formatCode="yyyy-mm-dd hh:mm"/></numFmts>' +
      '<fonts count="1"><font><sz val="11"/><name val="맑은 고딕"/></font></fonts>' +
      '<fills count="2"><fill><patternFill patternType="none"/></fill>' +
      '<fill><patternFill patternType="gray125"/></fill></fills>' +
      '<borders count="1"><border><left/><right/><top/><bottom/><diagonal/></border></borders>' +
      '<cellStyleXfs count="1"><xf numFmtId="0" fontId="0" fillId="0" borderId="0"/></cellStyleXfs>' +
      `<cellXfs count="5">${[0, 49, 164, 165, 3].map(style).join('')}</cellXfs></styleSheet>`,
  }
}

function join(pieces: Uint8Array[]) {
  const whole = new Uint8Array(pieces.reduce((size, piece) => size + piece.length, 0))
  let at = 0
  for (const piece of pieces) {
    whole.set(piece, at)
    at += piece.length
  }
  return whole
}
