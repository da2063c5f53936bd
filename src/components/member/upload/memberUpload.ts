import { ClientError } from '@/utils/clientError'
import { localTime } from '@/utils/dates'
import { fileNamePart } from '@/utils/download'
import { applyMemberTitle } from '@/utils/memberTerminology'
import type { SheetCell, SheetRow } from '@/utils/workbook/readTableFile'

const MOST_ROWS = 1000
const NUMBER = '회원번호'
const NAME = '이름'
const DATES = ['생년월일', '가입일', '이용종료일', '퇴원일']
const PHONES = ['전화번호', '주 연락처', '연락처', '휴대폰', '추가 전화번호', '보조 연락처', '추가 연락처']

export interface UploadCell {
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

const numberHeaders = (title: string) => [NUMBER, `${title}번호`, '회원 번호', `${title} 번호`]

/** The list among a file's rows: title rows above the header, guide rows and empty rows below it are left out. */
export function readUpload(sheet: SheetRow[] | undefined, memberTitle: string): UploadPreview {
  if (!sheet) throw new ClientError('엑셀 시트를 찾을 수 없습니다.')
  if (sheet.length < 2) throw new ClientError('엑셀에 데이터가 없습니다.')
  const accepted = numberHeaders(memberTitle)
  const headerAt = sheet.findIndex((row) => {
    const texts = Array.from(row, headerText)
    return texts.includes(NAME) && accepted.some((header) => texts.includes(header))
  })
  if (headerAt < 0) throw new ClientError(applyMemberTitle('필수 헤더 누락: "회원번호", "이름"', memberTitle))

  const headers = Array.from(sheet[headerAt]!, headerText)
  const numberHeader = accepted.find((header) => headers.includes(header))!
  const numberAt = headers.indexOf(numberHeader)
  const nameAt = headers.indexOf(NAME)
  const data = sheet
    .map((row, index) => ({ row, place: index + 1 }))
    .slice(headerAt + 1)
    .filter(({ row }) => row.some((cell) => textOf(cell)) && !isGuide(row, numberAt, nameAt, headers.length))
  if (!data.length) throw new ClientError('업로드할 데이터가 없습니다.')
  if (data.length > MOST_ROWS) throw new ClientError('최대 1,000명까지 업로드할 수 있습니다.')

  const columns = headers.map((header) => (header === numberHeader ? NUMBER : header))
  const rows = data.map(({ row }) =>
    columns.map((header, column) => {
      const cell = readCell(header, row[column])
      const error = cellError(header, cell)
      return { ...cell, error: error && applyMemberTitle(error, memberTitle) }
    }),
  )
  const places = data.map(({ place }) => place)
  markSharedNumbers(rows, places, { numberAt, nameAt, memberTitle })
  const hasErrors = rows.some((row) => row.some((cell) => cell.error))
  return { headers, numberHeader, rows, places, hasErrors }
}

/** The server would write the later of two people over the earlier one. */
function markSharedNumbers(
  rows: UploadCell[][],
  places: number[],
  { numberAt, nameAt, memberTitle }: { numberAt: number; nameAt: number; memberTitle: string },
) {
  const first = new Map<string, number>()
  rows.forEach((row, index) => {
    const number = row[numberAt]!
    const earlier = first.get(number.text) ?? index
    first.set(number.text, earlier)
    if (rows[earlier]![nameAt]!.text !== row[nameAt]!.text)
      number.error ??= applyMemberTitle(`${places[earlier]}행과 회원번호가 같습니다.`, memberTitle)
  })
}

function readCell(header: string, cell: SheetCell | undefined): UploadCell {
  const text = textOf(cell)
  const value = cell?.value
  if (header === NUMBER || PHONES.includes(header)) {
    const digits = typeof value === 'number' ? digitsOf(header, value, text) : text
    return { text: digits, value: digits }
  }
  if (!(value instanceof Date)) return { text, value }
  // A cell that holds nothing but a time of day has no date.
  return value.getUTCFullYear() < 1900
    ? { text, value: text }
    : { text: value.toISOString().slice(0, 10), value }
}

/** Typed as a figure, a number may be shown with commas, and a phone number has lost the zero that it begins with. */
function digitsOf(header: string, value: number, shown: string) {
  if (/^0[\d-]*$/.test(shown)) return shown
  const digits = String(value)
  return header !== NUMBER && /^\d{9,10}$/.test(digits) ? `0${digits}` : digits
}

/** "필수 · 최대 20자", "선택": hints under the header of a template. A member may be called 필수영. */
function isGuide(row: SheetRow, numberAt: number, nameAt: number, width: number) {
  if (![numberAt, nameAt].every((column) => textOf(row[column]).startsWith('필수'))) return false
  const texts = Array.from({ length: width }, (_, column) => textOf(row[column])).filter(Boolean)
  return texts.every((text) => /^(필수|선택)(\s*·|$)/.test(text))
}

function cellError(header: string, cell: UploadCell) {
  const { text } = cell
  if (header === NUMBER && (!text || text.length > 5)) return '회원번호는 1~5자리여야 합니다.'
  if (header === NAME) {
    if (!text) return '이름은 필수 항목입니다.'
    if ([...text].length > 20) return '이름은 20자 이하로 입력해 주세요.'
  }
  if (!text) return
  if (DATES.includes(header) && !isDate(cell)) return '날짜 형식이 올바르지 않습니다.'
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

/** What the server reads: the header in the first row, the members from the second on. */
export async function normalizedWorkbook(file: File, preview: UploadPreview, memberTitle: string) {
  const { writeOnPage } = await import('@/utils/workbook/write')
  const headers = preview.headers.map((header) => (header === preview.numberHeader ? NUMBER : header))
  const rows = preview.rows.map((row) => row.map(({ value }) => value))
  const workbook = await writeOnPage({ name: memberTitle, rows: [headers, ...rows] })
  const name = `${file.name.replace(/\.xlsx$/i, '')}_normalized.xlsx`
  return new File([workbook], name, { type: file.type || workbook.type })
}

const TEMPLATE = [
  [NUMBER, '필수 · 1~5자리'],
  [NAME, '필수 · 최대 20자'],
  ['전화번호', '선택 · 010-0000-0000'],
  ['추가 전화번호', '선택 · 보호자 등'],
  ['성별', '선택 · 남자 또는 여자'],
  ['생년월일', '선택 · YYYY-MM-DD'],
  ['이메일', '선택'],
  ['학교/직장', '선택 · 최대 10자'],
  ['주소', '선택'],
  ['상세 주소', '선택'],
  ['가입일', '선택 · YYYY-MM-DD'],
  ['이용종료일', '선택 · YYYY-MM-DD'],
] as const
const TEMPLATE_ROWS = 200

/** Empty cells below the hints keep numbers and phones as text, so that no leading zero is lost. */
export async function uploadTemplate() {
  const { TEXT_CELL, writeOnPage } = await import('@/utils/workbook/write')
  const empty = TEMPLATE.map(() => TEXT_CELL)
  return writeOnPage({
    name: '회원',
    rows: [
      TEMPLATE.map(([header]) => header),
      TEMPLATE.map(([, hint]) => hint),
      ...Array(TEMPLATE_ROWS).fill(empty),
    ],
    widths: TEMPLATE.map(() => 20),
  })
}

/** One column a key, in the order in which the keys appear. */
export async function failureWorkbook(failures: Record<string, unknown>[]) {
  const { writeOnPage } = await import('@/utils/workbook/write')
  const keys = [...new Set(failures.flatMap((failure) => Object.keys(failure)))]
  const rows = failures.map((failure) =>
    keys.map((key) => (typeof failure[key] === 'number' ? failure[key] : String(failure[key] ?? ''))),
  )
  return writeOnPage({ name: 'UploadErrors', rows: [keys, ...rows] })
}

export function failureFileName(memberTitle: string, now = new Date()) {
  const title = fileNamePart(memberTitle).trim() || '회원'
  return `${title}_업로드_실패목록_${localTime(now).replace(/[-:]/g, '').replace('T', '_')}.xlsx`
}
