import { readTable } from '../../src/utils/workbook/readTable'
import type { Call } from './server'
import type { Row, Table } from './store'

/** Takes the people out of an uploaded workbook: who is known by the number changes, everybody else is new. */
export async function takePeople<Person extends Row>(
  call: Call,
  rows: Table<Person>,
  people: {
    numberHeader: string
    numberField: keyof Person
    isNumber: RegExp
    refusal: string
    /** What has become of those whose last day has passed. */
    left: string
    /** Which field a column belongs to; of several for one field the first that says something counts. */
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
