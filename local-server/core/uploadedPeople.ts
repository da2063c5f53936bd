import { readTable } from '../../src/utils/workbook/readTable'
import type { Call } from './server'
import type { Row, Table } from './store'

/** Imports people from an uploaded workbook. People whose number is already known are updated, the others added. */
export async function takePeople<Person extends Row>(
  call: Call,
  rows: Table<Person>,
  people: {
    numberHeader: string
    numberField: keyof Person
    isNumber: RegExp
    refusal: string
    /** The status for people whose last day has passed. */
    left: string
    /** The field for each column. If several columns have the same field, the first non-empty one counts. */
    columns: Record<string, keyof Person>
    defaults: object
  },
) {
  const { numberHeader, numberField, isNumber, refusal, left, columns, defaults } = people
  const [head = [], ...lines] = readTable(new Uint8Array(await (call.body.file as File).arrayBuffer())) ?? []
  const headers = head.map((cell) => cell?.text.trim() ?? '')
  const answer = { created: [] as number[], updated: [] as number[], errors: [] as object[] }
  for (const [index, line] of lines.entries()) {
    const text = (header: string) => line[headers.indexOf(header)]?.text.trim() ?? ''
    const number = text(numberHeader)
    if (!isNumber.test(number) || !text('이름')) {
      answer.errors.push({ row: index + 2, reason: refusal })
      continue
    }
    const values: Partial<Record<keyof Person, string>> = {}
    for (const [header, field] of Object.entries(columns)) values[field] ||= text(header) || undefined
    const given = Object.fromEntries(Object.entries(values).filter(([, value]) => value))
    const known = rows.rows.find((row) => String(row[numberField]) === number)
    const lastDay = given.end_day ?? ''
    const isNews = lastDay !== (known as { end_day?: string } | undefined)?.end_day
    if (lastDay && lastDay < call.world.today && isNews) given.status ??= left
    if (known) answer.updated.push(rows.change(known.id, given).id)
    else answer.created.push(rows.add({ ...defaults, ...given, [numberField]: number } as never).id)
  }
  return answer
}
