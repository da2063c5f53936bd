import { ClientError } from '@/utils/clientError'
import { plainName } from '@/utils/personName'
import { formatPhoneNumber, phoneDigits } from '@/utils/phone'
import { parseWonText } from '@/utils/won'
import type { SheetCell, SheetRow } from '@/utils/workbook/readTableFile'
import { PHONES, readColumns, type UploadColumn } from './columns'
import { dayInCell } from './dayInCell'
import type { PeopleSheet } from './peopleSheet'
import { effectsOf, nextFreeNumber, plainNumber, type RegisteredPerson, type RowEffect } from './registered'

const MOST_ROWS = 1000
const NAME = '이름'
const BIRTHDAY = '생년월일'

interface UploadCell {
  text: string
  /** The value to send to the server. */
  value: SheetCell['value'] | undefined
  /** The reason why the cell can't be sent. */
  error?: string
  /** A warning to check before sending. */
  hint?: string
}
export interface UploadPreview {
  columns: UploadColumn[]
  rows: UploadCell[][]
  /** The file's row number of each row. */
  places: number[]
  /** Errors with their place in the file. */
  errors: string[]
  numberAt: number
  nameAt: number
  /** -1 if there is no such column. */
  birthdayAt: number
  phonesAt: number[]
}

const headerText = (cell: SheetCell | undefined) => (cell?.text ?? '').replaceAll('\uFEFF', '').trim()
const textOf = (cell: SheetCell | undefined) => (cell?.text ?? '').trim()

/** Reads the list in a file's rows. Leaves out text above the header, hints, empty rows and totals. */
export function readUpload(
  rows: SheetRow[] | undefined,
  people: PeopleSheet,
  {
    today,
    registered,
    knowsAll = true,
  }: { today: string; registered?: RegisteredPerson[]; knowsAll?: boolean },
): UploadPreview {
  if (!rows) throw new ClientError('엑셀 시트를 찾을 수 없습니다.')
  if (rows.length < 2) throw new ClientError('엑셀에 데이터가 없습니다.')
  const [numberHeader] = people.numberHeaders
  const headerAt = findHeader(rows, people)
  if (headerAt < 0)
    throw new ClientError(missingColumns(rows, people, knowsAll && registered && nextFreeNumber(registered)))

  // In a header of two rows, the lower one names the column if it is filled: "생년월일" and "학교" below "인적사항".
  const name = columnsOf(rows[headerAt]!, people).findIndex(({ known }) => known === NAME)
  const dataAt = headerAt + (rows[headerAt]![name]!.rows ?? 1)
  const headerRows = rows.slice(headerAt, dataAt)
  const width = Math.max(...headerRows.map(({ length }) => length))
  const headers = Array.from(
    { length: width },
    (_, at) => headerRows.map((row) => headerText(row[at])).findLast(Boolean) ?? '',
  )
  const columns = readColumns(headers, people)
  const placeOf = (known: string) => columns.findIndex((column) => column.known === known)
  const [numberAt, nameAt, birthdayAt] = [placeOf(numberHeader!), placeOf(NAME), placeOf(BIRTHDAY)]
  const isPerson = (row: SheetRow) =>
    row.some((cell) => textOf(cell)) && !isTotal(row) && !isGuide(row, numberAt, nameAt, columns.length)
  const places = rows.flatMap((row, at) => (at >= dataAt && isPerson(row) ? at + 1 : []))
  if (!places.length) throw new ClientError('업로드할 데이터가 없습니다.')
  if (places.length > MOST_ROWS) throw new ClientError('최대 1,000명까지 업로드할 수 있습니다.')

  const whole = withMergedCells(rows, dataAt, columns, [numberAt, nameAt])
  const cells = places.map((place) =>
    columns.map(({ header, known = header }, at) =>
      readCell(whole[place - 1]![at], { header: known, isNumber: at === numberAt }, people, today),
    ),
  )
  const phonesAt = PHONES.map(placeOf).filter((at) => at >= 0)
  const list = { columns, rows: cells, places, numberAt, nameAt, birthdayAt, phonesAt }
  markRepeated(list, people.person, effectsOf(list, registered ?? [], knowsAll))
  const errors = cells.flatMap((row, index) =>
    row.flatMap(({ error }, at) => (error ? `${places[index]}행 ${columns[at]!.header}` : [])),
  )
  return { ...list, errors }
}

const columnsOf = (row: SheetRow, people: PeopleSheet) => readColumns(Array.from(row, headerText), people)
const missingOf = (columns: UploadColumn[], people: PeopleSheet) =>
  [people.numberHeaders[0]!, NAME].filter((header) => !columns.some(({ known }) => known === header))
const findHeader = (rows: SheetRow[], people: PeopleSheet) =>
  rows.findIndex((row) => !missingOf(columnsOf(row, people), people).length)

/** Rates how much a sheet looks like a list of people. Covers, guides and plans have few matching columns or none. */
export const likenessOf = (rows: SheetRow[], people: PeopleSheet) =>
  findHeader(rows, people) >= 0 ? Infinity : nearestHeader(rows, people).length

const nearestHeader = (rows: SheetRow[], people: PeopleSheet) =>
  rows
    .slice(0, 50)
    .map((row) => columnsOf(row, people).filter(({ known }) => known))
    .reduce((best, row) => (row.length > best.length ? row : best), [])

function missingColumns(rows: SheetRow[], people: PeopleSheet, freeNumber?: number | false) {
  const [number] = people.numberHeaders
  const missing = missingOf(nearestHeader(rows, people), people)
  const shown = missing.map((header) => `"${header === number ? `${people.person}번호` : header}"`)
  const isNumberMissing = missing.includes(number!) && freeNumber
  return [
    `필수 헤더 누락: ${shown.join(', ')}`,
    isNumberMissing &&
      `${people.person}번호는 ${freeNumber}번부터 비어 있습니다. 열을 만들어 차례로 적어 주세요.`,
  ]
    .filter(Boolean)
    .join('\n')
}

/** Detects hints under a template's header: "필수 · 최대 20자", "선택". A name may also begin with "필수": 필수영. */
function isGuide(row: SheetRow, numberAt: number, nameAt: number, width: number) {
  if (![numberAt, nameAt].every((column) => textOf(row[column]).startsWith('필수'))) return false
  const texts = Array.from({ length: width }, (_, column) => textOf(row[column])).filter(Boolean)
  return texts.every((text) => /^(필수|선택)(\s*·|$)/.test(text))
}

/** Detects totals below a list: "합계", "총 150명". A name may also begin with "계": 계은숙. */
const isTotal = (row: SheetRow) =>
  /^(총?합계|소계|총계|총원|총인원|인원|계|합|총?\d+명)$/.test(textOf(row.find(textOf)).replace(/[\s:]/g, ''))

/**
 * Copies a merged cell to each of its rows, except in the columns `own`: siblings share a phone number, but not a
 * name.
 */
function withMergedCells(rows: SheetRow[], from: number, columns: UploadColumn[], own: number[]) {
  const filled = rows.map((row) => [...row])
  for (const [at, { known }] of columns.entries()) {
    if (!known || own.includes(at)) continue
    for (let row = from; row < rows.length; row++) {
      const cell = rows[row]![at]
      const end = Math.min(row + (cell?.rows ?? 1), rows.length)
      for (let below = row + 1; below < end; below++) filled[below]![at] = cell
    }
  }
  return filled
}

export function readCell(
  cell: SheetCell | undefined,
  { header, isNumber }: { header: string; isNumber: boolean },
  people: PeopleSheet,
  today: string,
): UploadCell {
  const text = textOf(cell)
  const value = cell?.value
  if (isNumber) {
    // A numeric cell may be displayed with commas.
    const number = typeof value === 'number' && !/^0\d*$/.test(text) ? String(value) : text
    return { text: number, value: number, error: people.isNumber(number) ? undefined : people.numberError }
  }
  if (header === NAME) return { text, value, error: nameError(text) }
  if (text && PHONES.includes(header)) return readPhone(value, text)
  if (text && people.dateHeaders.includes(header)) return readDay(value, text, header, today)
  if (people.amountHeaders?.includes(header) && parseWonText(text) !== undefined) return readAmount(text)
  if (text && people.choices[header]) return readChoice(text, people.choices[header])
  // An account number that the spreadsheet displays in scientific notation.
  if (typeof value === 'number' && /E\+/i.test(text)) return { text: String(value), value: String(value) }
  if (!(value instanceof Date)) return { text, value }
  // A cell that holds nothing but a time of day has no date.
  return isTimeOfDay(value) ? { text, value: text } : { text: value.toISOString().slice(0, 10), value }
}

const isTimeOfDay = (value: Date) => value.getUTCFullYear() < 1900

function nameError(text: string) {
  if (!text) return '이름은 필수 항목입니다.'
  if ([...text].length > 20) return '이름은 20자 이하로 입력해 주세요.'
}

function readPhone(value: UploadCell['value'], shown: string): UploadCell {
  // A numeric cell has lost its leading zero.
  const text = /^[1-9]\d{8,9}$/.test(String(value)) && !shown.startsWith('0') ? `0${value}` : shown
  const isWhole = /^[\d\s().+-]+$/.test(text) && /^(0\d{8,10}|(050|0303)\d{8,9})$/.test(phoneDigits(text))
  if (!isWhole) return { text, value: text, error: '전화번호 형식이 올바르지 않습니다.' }
  // Use the form's format, so that searches for a displayed number find everybody.
  const number = formatPhoneNumber(text)
  return { text: number, value: number }
}

function readDay(value: UploadCell['value'], shown: string, header: string, today: string): UploadCell {
  const isDate = value instanceof Date && !isTimeOfDay(value)
  const text = isDate ? value.toISOString().slice(0, 10) : typeof value === 'number' ? String(value) : shown
  if (header === BIRTHDAY && /^(19|20)\d\d(년생?)?$/.test(text))
    return { text: '', value: undefined, hint: `${text}: 연도만 있음` }
  const day = dayInCell(text, today, header === BIRTHDAY)
  if (!day) return { text, value: text, error: '날짜 형식이 올바르지 않습니다. 예: 2015-03-02' }
  return { text: day, value: isDate ? value : day }
}

/** Reads amounts such as "250만원", whose digits alone would be another amount. */
function readAmount(text: string): UploadCell {
  const won = parseWonText(text)
  if (won) return { text: String(won), value: won }
  return { text, value: text, error: '금액을 숫자로 적어 주세요. 예: 2500000' }
}

/** Accepts only the allowed words: no screen would recognise others in the record. */
function readChoice(text: string, choices: Record<string, RegExp>): UploadCell {
  const chosen = Object.keys(choices).find((choice) => choices[choice]!.test(text))
  if (chosen) return { text: chosen, value: chosen }
  return { text, value: text, error: `${Object.keys(choices).join(', ')} 중에서 적어 주세요.` }
}

/** Marks repeated numbers: the server would overwrite the first person with the second. */
function markRepeated(
  { rows, places, numberAt, nameAt, birthdayAt }: Omit<UploadPreview, 'errors'>,
  person: string,
  effects: RowEffect[],
) {
  const numbers = new Map<string, number>()
  const people = new Map<string, number>()
  const firstOf = (seen: Map<string, number>, key: string, index: number) => {
    if (!seen.has(key)) seen.set(key, index)
    return seen.get(key)!
  }
  rows.forEach((row, index) => {
    const [number, name, birthday] = [row[numberAt]!, row[nameAt]!, row[birthdayAt]?.text]
    const sent = effects[index]!.number
    if (sent) number.error = undefined
    const sameNumber = firstOf(numbers, sent ? `sent ${sent}` : plainNumber(number.text), index)
    const first = rows[sameNumber]!
    const firstBirthday = first[birthdayAt]?.text
    // Different birthdays mean different children, even if the names are the same.
    const isOther = birthday && firstBirthday && birthday !== firstBirthday
    if (isOther || plainName(first[nameAt]!.text) !== plainName(name.text))
      number.error ??= `${places[sameNumber]}행과 ${person}번호가 같습니다.`
    const samePerson = birthday ? firstOf(people, `${plainName(name.text)} ${birthday}`, index) : index
    if (samePerson !== index) name.hint = `${places[samePerson]}행과 이름·생년월일이 같습니다.`
  })
}
