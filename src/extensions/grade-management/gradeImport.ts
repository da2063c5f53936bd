import { ClientError } from '@/utils/clientError'
import { applyCurrentMemberTitle } from '@/utils/memberTerminology'
import { isNameHeading } from '@/utils/personName'
import type { GradeImportRow, GradeSubject } from './records'

/** Column headings of a table with one row for each member and subject. */
export const GRADE_IMPORT_COLUMNS = {
  회원번호: 'member_number',
  과목: 'subject_name',
  점수: 'score',
  등급: 'grade',
  응시상태: 'status',
  사유: 'reason',
  표준점수: 'standard_score',
  백분위: 'percentile',
  공식석차: 'official_rank',
  응시인원: 'population',
  학교평균: 'official_average',
  기록ID: 'entry_id',
  과목ID: 'subject_id',
  수정버전: 'revision',
  시험ID: 'exam_id',
} as const

const MEMBER_NUMBER = '회원번호'
const MEMBER_NUMBER_NAMES = [MEMBER_NUMBER, '원생번호', '관원번호', '수강생번호']
export const MOST_IMPORT_ROWS = 20_000

const cellText = (cell: string | undefined) => (cell ?? '').trim()
const fail = (text: string): never => {
  throw new ClientError(text)
}

/** Converts a table, whose first row holds the headings, to the rows that the server expects. */
export function parseGradeImport(table: string[][], subjects: GradeSubject[]): GradeImportRow[] {
  if (table.length < 2) fail('제목 행과 성적 행을 함께 붙여넣어 주세요.')
  const headings = table[0]!.map(readHeading)
  const numbers = headings.indexOf(MEMBER_NUMBER)
  if (numbers < 0)
    fail(applyCurrentMemberTitle('회원번호 열이 필요합니다. 입력 양식을 내려받아 확인해 주세요.'))
  const rows = table.slice(1).filter((row) => row.some(cellText))
  if (rows.length > MOST_IMPORT_ROWS) fail('한 번에 20,000행까지 가져올 수 있습니다.')
  const isLong = headings.includes('과목') || headings.includes('과목ID')
  return isLong ? readLong(headings, rows) : readWide(headings, numbers, rows, subjects)
}

export const hasMemberNumbers = (headings: string[]) => headings.map(readHeading).includes(MEMBER_NUMBER)

/** Returns the names in the table by member number, to detect numbers that belong to somebody else. */
export function namesByNumber([headings = [], ...rows]: string[][]) {
  const numbers = headings.map(readHeading).indexOf(MEMBER_NUMBER)
  const names = headings.findIndex(isNameHeading)
  return new Map(names < 0 ? [] : rows.map((row) => [cellText(row[numbers]), cellText(row[names])]))
}

function readHeading(cell: string) {
  const heading = cell.trim()
  const compact = heading.replace(/\s/g, '')
  const isMemberNumber =
    MEMBER_NUMBER_NAMES.includes(compact) || compact === ownMemberNumber().replace(/\s/g, '')
  return isMemberNumber ? MEMBER_NUMBER : heading
}
/** Returns the heading of the column with member numbers, in the centre's own word for "member". */
const ownMemberNumber = () => `${applyCurrentMemberTitle('회원')}번호`

/** Reads a table with one row for each member and subject. */
function readLong(headings: string[], rows: string[][]) {
  const known = headings.flatMap((heading, at) =>
    Object.hasOwn(GRADE_IMPORT_COLUMNS, heading)
      ? [{ at, field: GRADE_IMPORT_COLUMNS[heading as keyof typeof GRADE_IMPORT_COLUMNS] }]
      : [],
  )
  if (new Set(known.map(({ field }) => field)).size < known.length) fail('제목 행에 중복된 열이 있습니다.')
  return rows.map((row) => Object.fromEntries(known.map(({ at, field }) => [field, cellText(row[at])])))
}

/** Reads a table with one row for each member, and one or two columns for each subject. */
function readWide(headings: string[], numbers: number, rows: string[][], subjects: GradeSubject[]) {
  const columns = new Map<string, { score?: number; grade?: number }>()
  for (const [at, heading] of headings.entries()) {
    const subject = subjects.find(({ name }) => [name, `${name} 점수`, `${name} 등급`].includes(heading))
    if (!subject) continue
    const field = heading.endsWith(' 등급') || subject.mode === 'grade' ? 'grade' : 'score'
    const places = columns.get(subject.id) ?? {}
    if (places[field] !== undefined) fail('같은 과목의 점수 또는 등급 열이 중복되었습니다.')
    columns.set(subject.id, { ...places, [field]: at })
  }
  if (!columns.size)
    fail(applyCurrentMemberTitle('과목 열을 찾을 수 없습니다. 첫 행에 회원번호와 과목명을 넣어 주세요.'))
  return rows.flatMap((row) =>
    [...columns].flatMap(([subject_id, places]) => {
      const values = Object.fromEntries(
        Object.entries(places).map(([field, at]) => [field, cellText(row[at])]),
      )
      if (!Object.values(values).some(Boolean)) return []
      return [{ member_number: cellText(row[numbers]), subject_id, ...values }]
    }),
  )
}
