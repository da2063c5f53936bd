import { bareText } from '@/utils/isSavedAs'
import type { UploadColumn } from './columns'
import type { PeopleSheet } from './peopleSheet'
import { readCell, type UploadPreview } from './readUpload'
import type { RowEffect } from './registered'

/** A person whose record an upload changes. */
export interface ChangedPerson {
  /** Row and name: "4행 김하늘". */
  who: string
  /** Values that the upload overwrites: "전화번호: 010-1234-5678 → 010-8765-4321". The old value may be newer than the file. */
  replaced: string[]
  /** New values of empty fields. */
  filled: string[]
}

/** Returns the record's value in the format of a cell, so that the two can be compared. */
export function storedCell(
  record: object | undefined,
  { header, known = header }: UploadColumn,
  people: PeopleSheet,
  today: string,
) {
  const field = people.template.columns.find(([one]) => one === known)?.[2]
  const value = String((field && (record as Record<string, unknown>)?.[field]) ?? '')
  return readCell({ text: value, value }, { header: known, isNumber: false }, people, today)
}

/** Returns the people whose records change. Empty cells change nothing. */
export function changedPeople(
  { columns, rows, places, numberAt, nameAt }: UploadPreview,
  effects: RowEffect[],
  people: PeopleSheet,
  today: string,
): ChangedPerson[] {
  return rows.flatMap((row, index) => {
    const record = effects[index]?.changes?.record
    if (!record) return []
    const [replaced, filled] = [[] as string[], [] as string[]]
    for (const [at, { text }] of row.entries()) {
      const column = columns[at]!
      if (at === numberAt || !column.known || !text) continue
      const stored = storedCell(record, column, people, today).text
      if (!stored) filled.push(`${column.header}: ${text}`)
      else if (!isSame(stored, text)) replaced.push(`${column.header}: ${stored} → ${text}`)
    }
    const who = `${places[index]}행 ${row[nameAt]!.text}`
    return replaced.length + filled.length ? { who, replaced, filled } : []
  })
}

/** Compares only the visible part of a masked number ("010-****-9474"). */
function isSame(stored: string, text: string) {
  const [head, ...rest] = stored.split('*')
  return rest.length ? text.startsWith(head!) && text.endsWith(rest.at(-1)!) : plain(stored) === plain(text)
}

/** Ignores the commas in amounts. */
const plain = (text: string) => bareText(text.replace(/(\d),(?=\d{3})/g, '$1'))
