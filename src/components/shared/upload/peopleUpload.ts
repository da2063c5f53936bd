import { importOnPress } from '@/core/navigation/openAnew'
import { ClientError } from '@/utils/clientError'
import { seoulTime } from '@/utils/dates'
import { fileNamePart } from '@/utils/download'
import type { SheetCell, SheetRow } from '@/utils/workbook/readTableFile'

/** How the workbooks of members or of employees are laid out. */
export interface PeopleSheet {
  /** The word for one of them; "번호" behind it is what people read above the numbers. */
  person: string
  /** Headers of the numbers by which the server knows people again: the one that it reads, then others that files have. */
  numberHeaders: string[]
  isNumber: (text: string) => boolean
  numberError: string
  dateHeaders: readonly string[]
  template: {
    fileName: string
    /** Said when it could not be saved. */
    failure: string
    sheetName: string
    /** Each header with the hint below it. */
    columns: readonly (readonly [header: string, hint: string])[]
    /** What is typed below these stays as it is: no leading zero is lost. */
    textHeaders: readonly string[]
    rows: number
    width: number
  }
}

const MOST_ROWS = 1000
const NAME = '이름'
const PHONES = ['전화번호', '주 연락처', '연락처', '휴대폰', '추가 전화번호', '보조 연락처', '추가 연락처']

interface UploadCell {
  text: string
  /** What the server gets. */
  value: SheetCell['value'] | undefined
  error?: string
}
export interface UploadPreview {
  headers: string[]
  /** The header under which this file keeps the members' numbers. */
  numberHeader: string
  rows: UploadCell[][]
  /** For each of the rows, its number in the file. */
  places: number[]
  hasErrors: boolean
}

const headerText = (cell: SheetCell | undefined) => (cell?.text ?? '').replaceAll('\uFEFF', '').trim()
const textOf = (cell: SheetCell | undefined) => (cell?.text ?? '').trim()

/** The list among a file's rows: title rows above the header, guide rows and empty rows below it are left out. */
export function readUpload(rows: SheetRow[] | undefined, people: PeopleSheet): UploadPreview {
  if (!rows) throw new ClientError('엑셀 시트를 찾을 수 없습니다.')
  if (rows.length < 2) throw new ClientError('엑셀에 데이터가 없습니다.')
  const headerAt = rows.findIndex((row) => {
    const texts = Array.from(row, headerText)
    return texts.includes(NAME) && people.numberHeaders.some((header) => texts.includes(header))
  })
  if (headerAt < 0) throw new ClientError(`필수 헤더 누락: "${people.person}번호", "이름"`)

  const headers = Array.from(rows[headerAt]!, headerText)
  const numberHeader = people.numberHeaders.find((header) => headers.includes(header))!
  const numberAt = headers.indexOf(numberHeader)
  const nameAt = headers.indexOf(NAME)
  const data = rows
    .map((row, index) => ({ row, place: index + 1 }))
    .slice(headerAt + 1)
    .filter(({ row }) => row.some((cell) => textOf(cell)) && !isGuide(row, numberAt, nameAt, headers.length))
  if (!data.length) throw new ClientError('업로드할 데이터가 없습니다.')
  if (data.length > MOST_ROWS) throw new ClientError('최대 1,000명까지 업로드할 수 있습니다.')

  const cells = data.map(({ row }) =>
    headers.map((header, column) => {
      const cell = readCell(header, row[column], column === numberAt)
      const error = column === numberAt ? numberError(cell, people) : cellError(header, cell, people)
      return { ...cell, error }
    }),
  )
  const places = data.map(({ place }) => place)
  markSharedNumbers(cells, places, { numberAt, nameAt, person: people.person })
  const hasErrors = cells.some((row) => row.some((cell) => cell.error))
  return { headers, numberHeader, rows: cells, places, hasErrors }
}

/** The server would write the later of two people over the earlier one. */
function markSharedNumbers(
  rows: UploadCell[][],
  places: number[],
  { numberAt, nameAt, person }: { numberAt: number; nameAt: number; person: string },
) {
  const first = new Map<string, number>()
  rows.forEach((row, index) => {
    const number = row[numberAt]!
    const earlier = first.get(number.text) ?? index
    first.set(number.text, earlier)
    if (rows[earlier]![nameAt]!.text !== row[nameAt]!.text)
      number.error ??= `${places[earlier]}행과 ${person}번호가 같습니다.`
  })
}

function readCell(header: string, cell: SheetCell | undefined, isNumber: boolean): UploadCell {
  const text = textOf(cell)
  const value = cell?.value
  if (isNumber || PHONES.includes(header)) {
    const digits = typeof value === 'number' ? digitsOf(value, text, isNumber) : text
    return { text: digits, value: digits }
  }
  // An account's number, which a spreadsheet shows as a power of ten.
  if (typeof value === 'number' && /E\+/i.test(text)) return { text: String(value), value: String(value) }
  if (!(value instanceof Date)) return { text, value }
  // A cell that holds nothing but a time of day has no date.
  return value.getUTCFullYear() < 1900
    ? { text, value: text }
    : { text: value.toISOString().slice(0, 10), value }
}

/** Typed as a figure, a number may be shown with commas, and a phone number has lost the zero that it begins with. */
function digitsOf(value: number, shown: string, isNumber: boolean) {
  if (/^0[\d-]*$/.test(shown)) return shown
  const digits = String(value)
  return !isNumber && /^\d{9,10}$/.test(digits) ? `0${digits}` : digits
}

/** "필수 · 최대 20자", "선택": hints under the header of a template. Somebody may be called 필수영. */
function isGuide(row: SheetRow, numberAt: number, nameAt: number, width: number) {
  if (![numberAt, nameAt].every((column) => textOf(row[column]).startsWith('필수'))) return false
  const texts = Array.from({ length: width }, (_, column) => textOf(row[column])).filter(Boolean)
  return texts.every((text) => /^(필수|선택)(\s*·|$)/.test(text))
}

const numberError = ({ text }: UploadCell, people: PeopleSheet) =>
  people.isNumber(text) ? undefined : people.numberError

function cellError(header: string, cell: UploadCell, { dateHeaders }: PeopleSheet) {
  const { text } = cell
  if (header === NAME) {
    if (!text) return '이름은 필수 항목입니다.'
    if ([...text].length > 20) return '이름은 20자 이하로 입력해 주세요.'
  }
  if (!text) return
  if (dateHeaders.includes(header) && !isDate(cell)) return '날짜 형식이 올바르지 않습니다.'
  if (PHONES.includes(header) && !/^\d{9,11}$/.test(text.replaceAll('-', '').trim()))
    return '전화번호 형식이 올바르지 않습니다.'
}

function isDate({ value, text }: UploadCell) {
  if (value instanceof Date || typeof value === 'number') return true
  const parts = /^(\d{4})(?:([-/])(\d{1,2})\2(\d{1,2})|(\d\d)(\d\d))(?:[ T]\d{1,2}:\d\d(?::\d\d)?)?$/.exec(
    text,
  )
  if (!parts) return !Number.isNaN(Date.parse(text))
  const [year, month, day] = [parts[1], parts[3] ?? parts[5], parts[4] ?? parts[6]].map(Number) as [
    number,
    number,
    number,
  ]
  const date = new Date(Date.UTC(year, month - 1, day))
  return date.getUTCMonth() === month - 1 && date.getUTCDate() === day
}

/** What the server reads: the header in the first row, the people from the second on. */
export async function normalizedWorkbook(file: File, preview: UploadPreview, people: PeopleSheet) {
  const { writeOnPage } = await importOnPress(() => import('@/utils/workbook/write'))
  const headers = preview.headers.map((header) =>
    header === preview.numberHeader ? people.numberHeaders[0] : header,
  )
  const rows = preview.rows.map((row) => row.map(({ value }) => value))
  const workbook = await writeOnPage({ name: people.person, rows: [headers, ...rows] })
  const name = `${file.name.replace(/\.xlsx$/i, '')}_normalized.xlsx`
  return new File([workbook], name, { type: file.type || workbook.type })
}

export async function uploadTemplate({ template }: PeopleSheet) {
  const { TEXT_CELL, writeOnPage } = await importOnPress(() => import('@/utils/workbook/write'))
  const { sheetName, columns, textHeaders, rows, width } = template
  const empty = columns.map(([header]) => (textHeaders.includes(header) ? TEXT_CELL : undefined))
  return writeOnPage({
    name: sheetName,
    rows: [columns.map(([header]) => header), columns.map(([, hint]) => hint), ...Array(rows).fill(empty)],
    widths: columns.map(() => width),
  })
}

/** One column a key, in the order in which the keys appear. */
export async function failureWorkbook(failures: Record<string, unknown>[]) {
  const { writeOnPage } = await importOnPress(() => import('@/utils/workbook/write'))
  const keys = [...new Set(failures.flatMap((failure) => Object.keys(failure)))]
  const rows = failures.map((failure) =>
    keys.map((key) => (typeof failure[key] === 'number' ? failure[key] : String(failure[key] ?? ''))),
  )
  return writeOnPage({ name: 'UploadErrors', rows: [keys, ...rows] })
}

export const failureFileName = (person: string, now = new Date()) =>
  `${fileNamePart(person)}_업로드_실패목록_${seoulTime(now).replace(/[-:]/g, '').replace('T', '_')}.xlsx`
