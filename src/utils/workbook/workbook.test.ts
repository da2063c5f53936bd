/*
 * Exercises reading through `readTable`, or `parseTable` where only the splitting of text matters,
 * and writing through `writeWorkbook`. The input comes from xlsx files in the `cases` folder, from
 * archives zipped here out of short XML texts, and from workbooks that were just written, one of
 * which is unpacked, edited and zipped again. `values` and `texts` reduce the rows to plain
 * arrays, so that a whole sheet is compared at once. Refused files are recognised by the start of
 * the sentence that the user sees.
 */
import { readFileSync } from 'node:fs'
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate'
import { describe, expect, it } from 'vitest'
import { parseTable } from './csv'
import type { SheetRow } from './read'
import { readTable } from './readTable'
import { TEXT_CELL, writeWorkbook } from './write'

/**
 * Midnight in UTC, as the reader stores dates. Without the "Z" it would be local time, and the
 * expectations would depend on the device.
 */
const day = (text: string) => new Date(`${text}T00:00:00Z`)
const values = (rows: SheetRow[] | undefined) => rows!.map((row) => row.map((cell) => cell?.value))
const texts = (rows: SheetRow[] | undefined) => rows!.map((row) => row.map((cell) => cell?.text ?? ''))
/**
 * The copy gives the bytes a buffer of their own that starts at 0. `directoryOf` needs this,
 * because it opens a view on `file.buffer` and ignores any offset.
 */
const caseFile = (name: string) => new Uint8Array(readFileSync(`${import.meta.dirname}/cases/${name}.xlsx`))
const readCase = (name: string) => readTable(caseFile(name))
const zip = (parts: Record<string, string>) =>
  zipSync(Object.fromEntries(Object.entries(parts).map(([path, text]) => [path, strToU8(text)])))

describe('reading workbooks', () => {
  // The title of a case is also the name of its file. Only values are compared here, so "00123"
  // must stay a string, and a gap between cells must appear as `undefined`.
  it.each<[string, unknown[][]]>([
    [
      'plain',
      [
        ['회원번호', '이름', '생년월일'],
        ['00123', '김하늘', day('2015-03-02')],
      ],
    ],
    ['date-1904', [[day('2015-03-02')]]],
    ['date-text-iso', [[day('2015-03-02')]]],
    ['phonetic-run', [['金하늘', '다음']]],
    ['rich-text', [['김 하늘', '다음']]],
    ['inline-rich-text', [['김하늘', '00123']]],
    ['empty-shared-text', [['회원번호', '이름', '전화번호']]],
    ['empty-text-cell', [['회원번호', undefined, '이름']]],
    ['prefixed-names', [['회원번호', day('2015-03-02')]]],
    ['formula-cached', [['012', 2, day('2015-03-02'), true, '#DIV/0!']]],
    ['no-cell-refs', [['이름', 3], ['김하늘']]],
    ['emoji-and-escapes', [['김하늘 😊', '한 줄\n두 줄', 'a&b <c>']]],
    ['with-chart-sheet', [['회원번호']]],
    ['formatted-blank-rows', [['회원번호']]],
    [
      'proto-header',
      [
        ['__proto__', 'constructor'],
        ['x', 'x'],
      ],
    ],
    ['korean-date-formats', Array(16).fill([day('2015-03-02')])],
    [
      // Days on which Korean clocks were changed: a date must not slip into the day before.
      'korean-clock-changes',
      [
        [day('1900-03-01')],
        [day('1908-03-31')],
        [day('1912-01-01')],
        [day('1954-03-21')],
        [day('1961-08-10')],
        [day('1987-05-10')],
        [day('1988-05-08')],
        [day('1988-10-09')],
        [day('2015-03-02')],
      ],
    ],
  ])('%s', (name, expected) => {
    expect(values(readCase(name))).toEqual(expected)
  })

  it('shows numbers as the sheet shows them', () => {
    const rows = readCase('number-formats')
    expect(texts(rows).flat()).toEqual([
      '25명',
      '150,000원',
      '00123',
      '010-1234-5678',
      '010-1234-5678',
      '92.5점',
      '7',
      '학년도 2026',
      '85%',
      '55,000',
      '123',
      '90.5',
      '0.3',
    ])
    // The number itself has no leading zero: the 0 and the hyphens of "010-1234-5678" come from
    // the format alone.
    expect(values(rows)[3]).toEqual([1012345678])
  })

  // There is no root relationship file, so the reader falls back to "xl/workbook.xml". It looks
  // only at the last segment of each relationship type, which is why "x/worksheet" is enough.
  it('uses the 1904 date system of a workbook, but not for durations', () => {
    const rows = readTable(
      zip({
        'xl/workbook.xml':
          '<workbook><workbookPr date1904="1"/><sheets><sheet name="a" r:id="s"/></sheets></workbook>',
        'xl/_rels/workbook.xml.rels':
          '<Relationships><Relationship Id="s" Type="x/worksheet" Target="a.xml"/><Relationship Id="f" Type="x/styles" Target="b.xml"/></Relationships>',
        'xl/b.xml': '<styleSheet><cellXfs><xf numFmtId="14"/><xf numFmtId="46"/></cellXfs></styleSheet>',
        'xl/a.xml':
          '<worksheet><sheetData><row><c><v>1.5</v></c><c s="1"><v>1.5</v></c></row></sheetData></worksheet>',
      }),
    )
    // Both cells store 1.5. The date becomes 1.5 + 1,462 = 1463.5, which is 2 January 1904; the
    // duration stays 1.5 × 24 = 36 hours.
    expect(texts(rows)).toEqual([['1904-01-02', '36:00:00']])
  })

  it('returns how many rows a merged cell covers', () => {
    const rows = Array.from({ length: 3 }, () => ['가', '나'])
    const parts = unzipSync(writeWorkbook({ name: '명단', rows }))
    const path = Object.keys(parts).find((name) => name.includes('sheet1'))!
    // B2:B3 spans two rows, so B2 gets 2. A1:B1 stays within one row and must leave `rows` unset.
    const merged = '<mergeCells><mergeCell ref="B2:B3"/><mergeCell ref="A1:B1"/></mergeCells>'
    // The merges have to follow the cells, because the reader attaches the row count to a cell it
    // has already kept.
    parts[path] = strToU8(strFromU8(parts[path]!).replace('</sheetData>', `</sheetData>${merged}`))
    const read = readTable(zipSync(parts))!
    expect(read.map((row) => row.map((cell) => cell?.rows))).toEqual([
      [undefined, undefined],
      [undefined, 2],
      [undefined, undefined],
    ])
  })

  // 1,048,576 is the most rows the reader accepts, so the last index, 1,048,575, is just within
  // the limit. The gap is filled with one shared empty row.
  it('reads a cell in the last row without filling the rows before it', () => {
    const rows = readCase('far-corner-cell')!
    expect([rows.length, rows[0]![0]!.text, rows.at(-1)!.at(-1)!.text]).toEqual([1_048_576, '회원번호', '1'])
  })
})

describe('refusing files', () => {
  const plain = caseFile('plain')
  // Writes each ASCII character as UTF-16, low byte first. The two bytes of the signature keep the
  // text at an even offset, where the decoder can find it.
  const container = (text: string) =>
    new Uint8Array([0xd0, 0xcf, ...[...text].flatMap((sign) => [sign.charCodeAt(0), 0])])
  // A zip file without a comment ends with a record of 22 bytes. The offset of its central
  // directory is at byte 16 of that record, so 6 bytes before the end.
  const directoryOf = (file: Uint8Array) => new DataView(file.buffer).getUint32(file.length - 6, true)
  /** Returns a file whose first part claims to contain 300 MB. */
  const bomb = () => {
    const file = zip({ 'xl/workbook.xml': '<workbook/>' })
    // Byte 24 of a directory entry holds the unpacked size. 300 MB exceeds the 256 MB that the
    // reader passes to `openZip`, though the real content is tiny.
    new DataView(file.buffer).setUint32(directoryOf(file) + 24, 300 << 20, true)
    return file
  }
  // The entity is declared but never used: the declaration alone must lead to a refusal.
  const entities = '<!DOCTYPE a [<!ENTITY b "bbbb">]><workbook/>'

  // The picture is neither a zip file nor an old container, so it is tried as csv and refused for
  // its zero bytes.
  it.each<[string, () => Uint8Array, string]>([
    ['cut off', () => plain.subarray(0, 1500), '파일이 손상되었거나'],
    [
      'changed inside',
      () => plain.map((byte, i) => (i === directoryOf(plain) - 20 ? byte ^ 1 : byte)),
      '파일이 손상되었거나',
    ],
    ['encrypted', () => container('EncryptedPackage'), '암호가 걸린 파일입니다.'],
    ['of the old format', () => container('Workbook'), '이전 형식(.xls)의 파일입니다.'],
    ['a document', () => zip({ 'word/document.xml': '<document/>' }), '엑셀 또는 CSV 파일이 아닙니다.'],
    ['a picture', () => new Uint8Array([0x89, 0x50, 0, 0]), '엑셀 또는 CSV 파일이 아닙니다.'],
    ['a web page', () => strToU8('<html><table></table></html>'), '엑셀 또는 CSV 파일이 아닙니다.'],
    ['a zip bomb', bomb, '파일의 내용이 너무 많습니다.'],
    ['full of entities', () => zip({ 'xl/workbook.xml': entities }), '파일이 손상되었거나'],
  ])('%s', (_kind, make, sentence) => {
    expect(() => readTable(make())).toThrow(sentence)
  })
})

describe('reading csv and copied cells', () => {
  // The separator is detected, not passed. With a comma in the first line, tabs win only if
  // another line has as many: 1 and 1 in "tabs beside a comma", but 1 and 0 beside the stray tab.
  it.each<[string, string, string[][]]>([
    [
      'texts as they are',
      '번호,이름\r\n00123,김하늘\r\n',
      [
        ['번호', '이름'],
        ['00123', '김하늘'],
      ],
    ],
    [
      'quotes',
      '"김, ""하늘""",2\n"두\n줄",',
      [
        ['김, "하늘"', '2'],
        ['두\n줄', ''],
      ],
    ],
    [
      'an open quote',
      '"김하늘,1\n이,2',
      [
        ['"김하늘', '1'],
        ['이', '2'],
      ],
    ],
    [
      'tabs',
      '번호\t이름\n00123\t"김, 하늘"',
      [
        ['번호', '이름'],
        ['00123', '김, 하늘'],
      ],
    ],
    [
      'tabs beside a comma',
      '이름, 성\t전화\n하늘, 김\t01',
      [
        ['이름, 성', '전화'],
        ['하늘, 김', '01'],
      ],
    ],
    [
      'commas beside a stray tab',
      '이름\t,전화\n김하늘,01',
      [
        ['이름\t', '전화'],
        ['김하늘', '01'],
      ],
    ],
    ['empty lines', 'a\n\nb', [['a'], [''], ['b']]],
  ])('%s', (_case, text, expected) => {
    expect(parseTable(text)).toEqual(expected)
  })

  // "김하늘,01" in CP949. Its first byte can't begin a UTF-8 character, so strict decoding fails and
  // the fallback is used.
  const cp949 = new Uint8Array([0xb1, 0xe8, 0xc7, 0xcf, 0xb4, 0xc3, 0x2c, 0x30, 0x31])
  const utf16 = new Uint8Array([
    0xff,
    0xfe,
    ...[...'김하늘,01'].flatMap((s) => [s.charCodeAt(0) & 255, s.charCodeAt(0) >> 8]),
  ])
  it.each([
    ['UTF-8', strToU8('김하늘,01')],
    ['UTF-8 with its mark', strToU8('\ufeff김하늘,01')],
    ['CP949', cp949],
    ['UTF-16', utf16],
  ])('%s', (_encoding, bytes) => {
    expect(texts(readTable(bytes))).toEqual([['김하늘', '01']])
  })
})

it('reads back what it has written, and never writes a formula', () => {
  // "_x0041_" would be read back as "A" unless the writer escapes it. The two dates of 1900 lie on
  // either side of the 29 February that spreadsheets count.
  const rows = [
    ['회원번호', '=1+1', '+82 10', '@SUM(A1)', '\t-1', '_x0041_', 'a&b <c> "d"', '김하늘 😊\n둘째 줄'],
    [0.1, -5, true, day('2015-03-02'), day('1900-02-28'), day('1900-03-01'), '', 1_234_567_890_123],
  ]
  const bytes = writeWorkbook({ name: "'회원/명단'", rows: [...rows, [TEXT_CELL, null]], widths: [12] })
  // An empty text comes back as `undefined`, and the third row, which holds only `TEXT_CELL` and
  // `null`, doesn't come back at all.
  const expected = [rows[0], rows[1]!.map((cell) => (cell === '' ? undefined : cell))]
  expect(values(readTable(bytes))).toEqual(expected)
  expect(new TextDecoder().decode(bytes)).not.toMatch(/<f[\s>]/)
})

it('formats amounts, dates and times, fits the columns to their contents and freezes the head', () => {
  const rows = [
    ['이름', '금액', '납부일', '등록', '메모'],
    [
      '김하늘',
      { amount: 1_350_000 },
      day('2026-12-31'),
      { time: new Date('2026-12-31T04:00Z') },
      '가'.repeat(99),
    ],
  ]
  const bytes = writeWorkbook({ name: '납부', rows })
  // 04:00Z must be shown as 04:00 in any time zone.
  expect(texts(readTable(bytes))[1]!.slice(1, 4)).toEqual(['1,350,000', '2026-12-31', '2026-12-31 04:00'])
  const sheet = strFromU8(unzipSync(bytes)['xl/worksheets/sheet1.xml']!)
  // One width per column, in order. The memo has 99 characters but gets only 50.
  expect([...sheet.matchAll(/ width="(\d+)"/g)].map(([, width]) => Number(width))).toEqual([
    8, 11, 12, 18, 50,
  ])
  expect(sheet).toContain('<pane ySplit="1"')
})
