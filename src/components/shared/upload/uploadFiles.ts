import { importOnPress } from '@/core/navigation/openAnew'
import { seoulTime, todayInSeoul } from '@/utils/dates'
import { fileNamePart } from '@/utils/download'
import { isBlankOrMasked } from '@/utils/edits'
import { storedCell } from './changedPeople'
import type { PeopleSheet } from './peopleSheet'
import type { UploadPreview } from './readUpload'
import type { RowEffect } from './registered'

/**
 * Returns the workbook for the server: the template's headers in the first row, people below. Registered people keep
 * their number, and their stored values fill empty cells, so that no field is emptied.
 */
export async function normalizedWorkbook(
  file: File,
  { columns, numberAt, rows }: UploadPreview,
  people: PeopleSheet,
  effects: RowEffect[],
) {
  const { writeOnPage } = await importOnPress(() => import('@/utils/workbook/write'))
  const headers = columns.map(({ header, known }) => known ?? header)
  const sent = rows.map((row, index) => {
    const { number, changes } = effects[index]!
    return row.map(({ text, value }, at) => {
      if (at === numberAt) return number ?? value
      if (text || !changes) return value
      const stored = storedCell(changes.record, columns[at]!, people, todayInSeoul())
      return isBlankOrMasked(stored.text) ? value : stored.value
    })
  })
  const workbook = await writeOnPage({ name: people.person, rows: [headers, ...sent] })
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

/** Writes one column for each key, in the order in which the keys appear. */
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
