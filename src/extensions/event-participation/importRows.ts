import type { EventImportPreview } from './records'

/** Each row of a table by its headings, which stand in the first row that has any. */
export function rowsByHeading(table: string[][]): Record<string, string>[] {
  const [first = [], ...rows] = table
  const headings = first.map((heading) => heading.replace(/^\uFEFF/, '').trim())
  return rows
    .filter((row) => row.some((cell) => cell.trim()))
    .map((row) =>
      Object.fromEntries(headings.flatMap((heading, at) => (heading ? [[heading, row[at] ?? '']] : []))),
    )
}

type Verdict = EventImportPreview['rows'][number]
/** `names` are the members' by their numbers, which a file needn't hold. */
export function describeImportRow(
  { row, valid, error, source }: Verdict,
  names?: ReadonlyMap<string, string>,
) {
  const number = source['회원번호'] ?? ''
  const key = number || source['외부참가자'] || source['참가ID'] || ''
  const name = names?.get(number) || source['참가자'] || source['이름']
  return {
    label: `${row}행 · ${name && name !== key ? `${name}(${key})` : key}`,
    detail: valid ? '적용 가능' : (error ?? ''),
    color: valid ? ('success' as const) : ('error' as const),
  }
}
