import { expect, it } from 'vitest'
import { memberSheet } from './memberSheet'
import { readWorkbook, type SheetCell, type SheetRow } from '@/utils/workbook/read'
import { changedPeople } from '@/components/shared/upload/changedPeople'
import { readUpload } from '@/components/shared/upload/readUpload'
import { effectsOf, nextFreeNumber, type RegisteredPerson } from '@/components/shared/upload/registered'
import { failureFileName, normalizedWorkbook, uploadTemplate } from '@/components/shared/upload/uploadFiles'

type Given = string | number | Date | SheetCell
const sheet = (...rows: Given[][]): SheetRow[] =>
  rows.map((row) =>
    row.map((cell) => {
      if (cell === '') return
      return typeof cell === 'object' && !(cell instanceof Date) ? cell : { value: cell, text: String(cell) }
    }),
  )
const read = (
  rows: SheetRow[] | undefined,
  title = '회원',
  known: { registered?: RegisteredPerson[] } = {},
) => readUpload(rows, memberSheet(title), { today: '2026-03-04', ...known })
const textsOf = (rows: SheetRow[]) => read(rows).rows.map((row) => row.map(({ text }) => text))

it('finds the list between titles, hints and totals', () => {
  const rows = sheet(
    ['봄학기 명단'],
    [],
    ['\uFEFF원생번호', '이름', '비고'],
    ['필수 · 숫자', '필수 · 최대 20자', '선택'],
    ['', '', ''],
    ['7', '필수영', ''],
    ['8', '계은숙', ''],
    ['합 계', '', '2명'],
    ['', '총 2명', ''],
  )
  const preview = read(rows, '원생')
  expect([preview.places, preview.rows.map((row) => row[1]!.text), preview.errors]).toEqual([
    [6, 7],
    ['필수영', '계은숙'],
    [],
  ])
})

it.each<[string, Given, string, string?]>([
  ['회원번호', '123456', '123456', '회원번호는 1~5자리여야 합니다.'],
  ['회원번호', { value: 1234, text: '1,234' }, '1234'],
  ['회원번호', { value: 7, text: '00007' }, '00007'],
  ['이름', '가'.repeat(21), '가'.repeat(21), '이름은 20자 이하로 입력해 주세요.'],
  ['이름', '', '', '이름은 필수 항목입니다.'],
  ['생년월일', '2015-02-30', '2015-02-30', '날짜 형식이 올바르지 않습니다. 예: 2015-03-02'],
  ['생년월일', '2015/3/2 10:00', '2015-03-02'],
  ['생년월일', 90202, '2009-02-02'],
  ['생년월일', 2016, ''],
  ['생년월일', '2016년생', ''],
  ['가입일', { value: new Date(Date.UTC(2026, 2, 4)), text: '2026년 3월 4일' }, '2026-03-04'],
  ['퇴원일', '25.01.01', '2025-01-01'],
  ['전화번호', '010 1234 5678', '010-1234-5678'],
  ['전화번호', '+82 10-1234-5678', '010-1234-5678'],
  ['휴대폰', '0507-1234-5678', '0507-1234-5678'],
  ['연락처', 1012345678, '010-1234-5678'],
  ['연락처', { value: 1012345678, text: '010-1234-5678' }, '010-1234-5678'],
  ['전화번호', '01012345678', '010-1234-5678'],
  ['전화번호', '1588-1234', '1588-1234', '전화번호 형식이 올바르지 않습니다.'],
  ['전화번호', '010-1234-5678(모)', '010-1234-5678(모)', '전화번호 형식이 올바르지 않습니다.'],
  ['성별', '여', '여자'],
  ['성별', 'M', '남자'],
  ['성별', '초3', '초3', '남자, 여자 중에서 적어 주세요.'],
  ['비고', { value: 1012345678, text: '1,012,345,678' }, '1,012,345,678'],
  ['비고', { value: new Date(Date.UTC(1899, 11, 31, 16)), text: '16:00' }, '16:00'],
])('reads the %s %j as %s: %s', (header, value, text, error) => {
  const row = { 회원번호: '1', 이름: '하은', [header]: value }
  const preview = read(sheet(Object.keys(row), Object.values(row)))
  expect(preview.rows[0]![Object.keys(row).indexOf(header)]).toMatchObject({ text })
  expect(preview.errors).toEqual(error ? [`2행 ${header}`] : [])
  expect(preview.rows[0]!.find((cell) => cell.error)?.error).toBe(error)
})

it('rejects rows that would replace another person of the same file, and marks duplicates', () => {
  const rows = sheet(
    ['회원번호', '이름', '생년월일'],
    ['7', '하은', '2015-03-02'],
    ['8', '도윤', ''],
    ['7', '하은', ''],
    ['007', '서준', ''],
    ['9', '하 은', '15.3.2'],
    ['7', '하은', '2013-07-09'],
  )
  const { rows: cells, errors } = read(rows)
  expect([errors, cells[3]![0]!.error]).toEqual([
    ['5행 회원번호', '7행 회원번호'],
    '2행과 회원번호가 같습니다.',
  ])
  expect(cells.map(([, name]) => name!.hint)).toEqual([
    ...Array(4).fill(undefined),
    '2행과 이름·생년월일이 같습니다.',
    undefined,
  ])
})

it('copies merged cells to siblings, except numbers and names', () => {
  const shared = (text: string): SheetCell => ({ value: text, text, rows: 2 })
  const rows = sheet(
    ['회원번호', '이름', '연락처', '주소', '원비'],
    ['7', shared('하은'), shared('010-1234-5678'), shared('한빛로 12'), shared('300,000')],
    ['8', '', '', '', ''],
    ['9', '서준', '', '', ''],
  )
  expect(textsOf(rows)).toEqual([
    ['7', '하은', '010-1234-5678', '한빛로 12', '300,000'],
    ['8', '', '010-1234-5678', '한빛로 12', ''],
    ['9', '서준', '', '', ''],
  ])
})

it('reads a header of two rows', () => {
  const tall = (text: string): SheetCell => ({ value: text, text, rows: 2 })
  const rows = sheet(
    [tall('회원번호'), tall('이름'), '인적사항', ''],
    ['', '', '생년월일', '주소'],
    ['7', '하은', '2015-03-02', '한빛로 12'],
  )
  const { columns, places } = read(rows)
  expect([columns.map(({ known }) => known), places]).toEqual([['회원번호', '이름', '생년월일', '주소'], [3]])
})

it('recognises common headers as columns of the template, each only once', () => {
  const headers = [
    '회원번호',
    '이름',
    '연락처',
    '학생 핸드폰',
    '휴대폰',
    '생일',
    '상세주소',
    '퇴원일',
    '반',
    '등록일',
  ]
  const { columns } = read(sheet(headers, ['7', '하은']))
  expect(columns.map(({ known }) => known)).toEqual([
    '회원번호',
    '이름',
    '전화번호',
    '추가 전화번호',
    // The column is already taken: the server would overwrite one number with the other.
    undefined,
    '생년월일',
    '상세 주소',
    '이용종료일',
    undefined,
    '가입일',
  ])
})

it.each([
  ['학생 핸드폰', '보호자 연락처'],
  ['핸드폰', '연락처(모)'],
  ['학생 전화', '부 휴대폰'],
  ['학생HP', '보호자HP'],
])("uses the guardian's number for messages when a list has %s and %s", (own, guardian) => {
  const { columns } = read(sheet(['회원번호', '이름', own, guardian], ['7', '하은']))
  expect(columns.slice(2).map(({ known }) => known)).toEqual(['추가 전화번호', '전화번호'])
})

it.each([
  [undefined, '엑셀 시트를 찾을 수 없습니다.'],
  [sheet(['회원번호']), '엑셀에 데이터가 없습니다.'],
  [sheet(['회원번호', '이름'], ['', '']), '업로드할 데이터가 없습니다.'],
  [sheet(['회원번호', '이름'], ...Array(1001).fill(['1', '하은'])), '최대 1,000명까지 업로드할 수 있습니다.'],
  [
    sheet(['원생 명단'], ['번호', '이름', '핸드폰'], ['1', '하은', '']),
    '필수 헤더 누락: "회원번호"\n회원번호는 1002번부터 비어 있습니다. 열을 만들어 차례로 적어 주세요.',
  ],
  [sheet(['회원번호', '별명'], ['1', '하은']), '필수 헤더 누락: "이름"'],
])("explains why a sheet isn't a list of members", (rows, message) =>
  expect(() => read(rows, '회원', { registered: [{ number: 1001, name: '강하린' }] })).toThrow(
    expect.objectContaining({ message }),
  ),
)

const CENTRE: RegisteredPerson[] = [
  { number: '1001', name: '강하린' },
  { number: 1002, name: '윤새봄', birth: '2015-03-02' },
  { number: '0003', name: '김하늘', birth: '2016-05-05' },
  { number: '12', name: '이서준', birth: '2014-01-01' },
  { number: '0012', name: '박민준', birth: '2014-02-02', record: { tel: '01011112222' } },
  { number: '1013', name: '박민준', birth: '2012-02-02', record: { sub_tel: '010-3333-4444' } },
  { number: '99999', name: '시험' },
]
it.each<[string[], string, string?]>([
  [['1001', '강하린', '2015-03-02'], '1001'],
  [['1001', '윤새봄', ''], '1001', 'other'],
  [['01002', '윤 새봄', ''], '1002'],
  // A spreadsheet has turned the text into a number.
  [['3', '김하늘', '2016-05-05'], '0003'],
  [['12', '이서준', ''], '12'],
  [['0012', '박민준', ''], '0012'],
  [['1002', '윤새봄', '2011-01-01'], '1002', 'other'],
  // Numbers from another program, or swapped numbers of two people with the same name.
  [['777', '윤새봄', '2015-03-02'], '1002'],
  [['1001', '윤새봄', '2015-03-02'], '1002'],
  [['0012', '박민준', '2012-02-02'], '1013'],
  [['0012', '박민준', '', '010-3333-4444'], '1013'],
  [['1013', '박민준', '', '010-1111-2222'], '0012'],
  [['1013', '박민준', '2011-11-11', '010-1111-2222'], '0012'],
  [['1003', '강하린', '2015-03-02'], 'new', 'namesake'],
  [['1004', '윤새봄', '2011-01-01'], 'new'],
  [['012', '하은', ''], 'new', 'alike'],
])('matches %j with %s', (row, person, doubt) => {
  const preview = read(sheet(['회원번호', '이름', '생년월일', '전화번호'], row))
  const [effect] = effectsOf(preview, CENTRE, true)
  expect([effect!.number ?? 'new', effect!.doubt]).toEqual([person, doubt])
})

it("assigns free numbers to new people whose own numbers are taken or don't fit a card", () => {
  const rows = sheet(
    ['회원코드', '성명', '생년월일'],
    ['1001', '윤새봄', '2015-03-02'],
    ['20230002', '김하늘', '2016-05-05'],
    ['12', '하은', '2017-07-07'],
    ['1002', '도윤', '2017-08-08'],
    // The same person in two classes.
    ['1013', '도윤', '2017-08-08'],
    ['1014', '서준', '2017-09-09'],
  )
  const preview = read(rows, '회원', { registered: CENTRE })
  const effects = effectsOf(preview, CENTRE, true)
  expect(effects.map(({ number, doubt }) => doubt ?? number)).toEqual([
    '1002',
    '0003',
    '1015',
    '1016',
    '1016',
    undefined,
  ])
  expect(preview.errors).toEqual([])
})

it("replaces nobody when another school's list uses the same numbers as the centre", () => {
  const rows = sheet(
    ['원생코드', '원생명', '생일', '모 휴대폰'],
    ['1002', '하은', '2017-07-07', '010-5555-0001'],
    // A sister with the same phone number.
    ['3', '하린', '2015-07-07', '010-5555-0001'],
    ['1013', '도윤', '', '010-5555-0002'],
    ['1500', '서준', '2017-09-09', ''],
  )
  const preview = read(rows, '원생', { registered: CENTRE })
  const effects = effectsOf(preview, CENTRE, true)
  expect(effects.map(({ changes, number, doubt }) => changes ?? doubt ?? number)).toEqual([
    '1501',
    '1502',
    '1503',
    undefined,
  ])
})

it('lists the values that a file overwrites in a record, and those that it adds', () => {
  const record = { tel: '01012345678', birth: '2015-03-02', school: '한빛초', gender: '여자', email: null }
  const known = ['하은', '도윤', '서준'].map((name, at) => ({
    number: 1001 + at,
    name,
    record: { name, ...record },
  }))
  const preview = read(
    sheet(
      ['회원번호', '이름', '연락처', '생년월일', '학교/직장', '성별', '이메일', '비고'],
      ['1001', '하은', '010 1234 5678', '15.3.2', '한빛초 ', '여', '', '새 메모'],
      ['1002', '도윤', '', '', '', '', 'a@orvena.test', ''],
      ['1003', '서준', '010-8765-4321', '', '새빛초', '', '', ''],
      ['1004', '새봄', '010-8765-4321', '', '', '', '', ''],
    ),
  )
  const changed = changedPeople(preview, effectsOf(preview, known, true), memberSheet('회원'), '2026-03-04')
  const replaced = ['연락처: 010-1234-5678 → 010-8765-4321', '학교/직장: 한빛초 → 새빛초']
  expect(changed).toEqual([
    { who: '3행 도윤', replaced: [], filled: ['이메일: a@orvena.test'] },
    { who: '4행 서준', replaced, filled: [] },
  ])
})

it('treats a phone number as changed if it differs from the visible digits of a masked one', () => {
  const known = ['하은', '도윤'].map((name, at) => ({
    number: 1001 + at,
    name,
    record: { name, tel: '010-****-9474' },
  }))
  const preview = read(
    sheet(
      ['회원번호', '이름', '전화번호'],
      ['1001', '하은', '010-1234-9474'],
      ['1002', '도윤', '010-8765-4321'],
    ),
  )
  const changed = changedPeople(preview, effectsOf(preview, known, true), memberSheet('회원'), '2026-03-04')
  const replaced = ['전화번호: 010-****-9474 → 010-8765-4321']
  expect(changed).toEqual([{ who: '3행 도윤', replaced, filled: [] }])
})

it('treats "12" and "0012" as the same number unless the centre uses both', () => {
  const rows = sheet(
    ['회원번호', '이름'],
    ['12', '이서준'],
    ['0012', '박민준'],
    ['3', '김하늘'],
    ['03', '하은'],
  )
  expect(read(rows, '회원', { registered: CENTRE }).errors).toEqual(['5행 회원번호'])
  expect(read(rows).errors).toEqual(['3행 회원번호', '5행 회원번호'])
  expect([nextFreeNumber(CENTRE), nextFreeNumber([])]).toEqual([1014, 1001])
})

it("sends the centre's numbers and headers, and the record's values for empty cells", async () => {
  const record = { tel: '010-****-5678', email: 'a@orvena.test', birth: '2016-05-05', gender: '남자' }
  const preview = read(
    sheet(
      ['회원코드', '이름', '보호자HP', '상세주소', '이메일', '생일', '성별'],
      ['007', '하은', '01012345678', '', '', '', ''],
      ['3', '김하늘', '', '', '', '', '여'],
    ),
  )
  const effects = effectsOf(preview, [{ ...CENTRE[2]!, record }], true)
  const sent = await normalizedWorkbook(new File([], 'Members.XLSX'), preview, memberSheet('회원'), effects)
  const rows = readWorkbook(new Uint8Array(await sent.arrayBuffer()))!
  expect([sent.name, rows.map((row) => Array.from(row, (cell) => cell?.value ?? ''))]).toEqual([
    'Members_normalized.xlsx',
    [
      ['회원번호', '이름', '전화번호', '상세 주소', '이메일', '생년월일', '성별'],
      ['007', '하은', '010-1234-5678'],
      ['0003', '김하늘', '', '', 'a@orvena.test', '2016-05-05', '여자'],
    ],
  ])
})

it('accepts its own template', async () => {
  const template = await uploadTemplate(memberSheet('회원'))
  const rows = readWorkbook(new Uint8Array(await template.arrayBuffer()))!
  const filled = [...rows.slice(0, 2), ...sheet(['1', '하은', '010-1234-5678'])]
  expect(read(filled)).toMatchObject({ errors: [], rows: { length: 1 } })
  expect(failureFileName('원/생', new Date('2026-03-04T09:05:07+09:00'))).toBe(
    '원_생_업로드_실패목록_20260304_090507.xlsx',
  )
})
