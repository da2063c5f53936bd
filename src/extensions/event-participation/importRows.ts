import { isNameHeading } from '@/utils/personName'
import type { EventImportPreview } from './records'

/** Converts a table to objects, using the first row as keys. */
export function rowsByHeading(table: string[][]): Record<string, string>[] {
  const [first = [], ...rows] = table
  const headings = first.map((heading) => heading.trim())
  return rows
    .filter((row) => row.some((cell) => cell.trim()))
    .map((row) =>
      Object.fromEntries(headings.flatMap((heading, at) => (heading ? [[heading, row[at] ?? '']] : []))),
    )
}

/** Whether a sheet has a heading that identifies participants or entries. */
export const hasEntryHeadings = (headings: string[]) =>
  headings.some((heading) => ['회원번호', '외부참가자', '참가ID'].includes(heading.trim()))

type Verdict = EventImportPreview['rows'][number]
export const numberIn = ({ source }: Verdict) => source['회원번호']?.trim() ?? ''
export const nameIn = ({ source }: Verdict) =>
  Object.entries(source).find(([heading]) => isNameHeading(heading))?.[1]

export function describeImportRow(verdict: Verdict) {
  const { row, valid, error, source, member_name, otherName } = verdict
  const key = numberIn(verdict) || source['외부참가자'] || source['참가ID'] || ''
  const name = member_name || nameIn(verdict)
  const who = name && name !== key ? `${name}(${key})` : key
  return {
    label: `${row}행 · ${who}${otherName ? ` · 파일에는 ${otherName}` : ''}`,
    detail: valid ? '적용 가능' : (error ?? ''),
    color: valid ? ('success' as const) : ('error' as const),
  }
}
