import { bareText } from '@/utils/isSavedAs'
import type { PeopleSheet } from './peopleSheet'
import { readCell, type UploadPreview } from './readUpload'
import type { RowEffect } from './registered'

/** Somebody whose record an upload changes. */
export interface ChangedPerson {
  /** Where the file has them: "4행 김하늘". */
  who: string
  /** "전화번호: 010-1234-5678 → 010-8765-4321": what goes may be newer than the file. */
  replaced: string[]
  /** What stood empty. */
  filled: string[]
}

/** An empty cell changes nothing. */
export function changedPeople(
  { columns, rows, places, numberAt, nameAt }: UploadPreview,
  effects: RowEffect[],
  people: PeopleSheet,
  today: string,
): ChangedPerson[] {
  const fields = columns.map(({ known }, at) =>
    at === numberAt ? undefined : people.template.columns.find(([header]) => header === known)?.[2],
  )
  return rows.flatMap((row, index) => {
    const record = effects[index]?.changes?.record as Record<string, unknown> | undefined
    if (!record) return []
    const [replaced, filled] = [[] as string[], [] as string[]]
    for (const [at, { text }] of row.entries()) {
      const field = fields[at]
      if (!field || !text) continue
      const { header } = columns[at]!
      const value = String(record[field] ?? '')
      // Read like a cell, the same number or day is the same text.
      const stored = readCell({ text: value, value }, { header, isNumber: false }, people, today).text
      if (!stored) filled.push(`${header}: ${text}`)
      else if (!isSame(stored, text)) replaced.push(`${header}: ${stored} → ${text}`)
    }
    const who = `${places[index]}행 ${row[nameAt]!.text}`
    return replaced.length + filled.length ? { who, replaced, filled } : []
  })
}

/** Of a masked number ("010-****-9474") only what shows can differ. */
function isSame(stored: string, text: string) {
  const [head, ...rest] = stored.split('*')
  return rest.length ? text.startsWith(head!) && text.endsWith(rest.at(-1)!) : plain(stored) === plain(text)
}

/** Amounts may be written with commas. */
const plain = (text: string) => bareText(text.replace(/(\d),(?=\d{3})/g, '$1'))
