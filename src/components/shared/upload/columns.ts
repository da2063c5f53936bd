import type { PeopleSheet } from './peopleSheet'

/** Of a template's headers: what else the server reads as the same. */
const ALSO_READ: Record<string, string[]> = {
  전화번호: ['주 연락처', '연락처', '휴대폰'],
  '추가 전화번호': ['보조 연락처', '추가 연락처'],
  이용종료일: ['퇴원일'],
}
/** The two templates write it in two ways, lists in one. */
const DETAIL: Record<string, string> = { '상세 주소': '상세주소', 상세주소: '상세 주소' }
export const PHONES = ['전화번호', '추가 전화번호'].flatMap((header) => [header, ...ALSO_READ[header]!])

const PHONE = /^(?!.*관계).*(핸드폰|휴대폰|휴대전화|연락처|전화)|^(hp|tel|phone)/i
const GUARDIAN =
  /보호자|부모|[부모]친|어머니|아버지|엄마|아빠|^[모부](?=핸드|휴대|연락|전화)|(폰|처|번호|전화)[모부]$/
/** What lists of academies call their columns, blanks and signs aside, and what of a template may be meant, the likeliest first. */
const MEANT: [RegExp, ...string[]][] = [
  [/^(회원|원생|학생|수강생|관원)번호$|^학번$/, '회원번호'],
  [/^(직원|사원|강사|교직원)번호$|^사번$/, '직원번호'],
  [/^(성명|성함|이름|(회원|원생|학생|수강생|관원|아이|자녀)(명|이름|성명)?|직원명)$/, '이름'],
  [PHONE, '전화번호', '추가 전화번호'],
  [/^(?!.*(보호자|부모)).*(생일|생년|출생)/, '생년월일'],
  [/^성별|^남녀/, '성별'],
  [/메일|^e?mail/i, '이메일'],
  [/^(학교|직장|소속)/, '학교/직장'],
  [/상세주소|나머지주소/, '상세 주소', '상세주소'],
  [/주소|거주지/, '주소'],
  [/^(최초)?(등록|입회|입관|입학|입원|가입|입사|채용)(일|일자|날짜|년월일)$/, '가입일', '입사일'],
  [/^(퇴원|퇴관|퇴회|탈퇴|종료|이용종료|퇴사|퇴직)(일|일자|날짜|년월일)$/, '이용종료일', '퇴사일'],
  [/^계좌/, '계좌번호'],
  [/^은행/, '은행'],
  [/^(급여|월급|연봉)/, '급여'],
]

export interface UploadColumn {
  /** As the file has it. */
  header: string
  /** What the server reads the column as; nothing when it may read over it. */
  known?: string
  /** In place of `known`: the header that it would understand. */
  meant?: string
}

/** A header that stands twice, also under another word, is known once: the later column would replace the earlier. */
export function readColumns(headers: string[], people: PeopleSheet): UploadColumn[] {
  const [number] = people.numberHeaders
  const numberHeader = people.numberHeaders.find((header) => headers.includes(header))
  const all = people.template.columns.map(([header]) => header)
  const taken = new Set<string>()
  const take = (names: string[]) => {
    const found = names.find((name) => all.includes(name) && !taken.has(name))
    if (found) taken.add(found)
    return found
  }
  const columns: UploadColumn[] = headers.map((header) => {
    if (header === numberHeader) return { header, known: take([number!]) }
    const isSame = (one: string) => [one, DETAIL[one]].includes(header) || ALSO_READ[one]?.includes(header)
    return { header, known: take(all.filter(isSame)) }
  })
  const strange = columns.filter(({ header, known }) => header && !known)
  const isGuardian = ({ header }: UploadColumn) =>
    [GUARDIAN, PHONE].every((pattern) => pattern.test(plainHeader(header)))
  const guardians = people.haveGuardians ? strange.filter(isGuardian) : []
  for (const column of new Set([...guardians, ...strange])) {
    const plain = plainHeader(column.header)
    column.meant = take(MEANT.flatMap(([pattern, ...names]) => (pattern.test(plain) ? names : [])))
  }
  return columns
}
/** As the server reads it. */
export const sentHeader = ({ header, known }: UploadColumn) =>
  known && DETAIL[known] === header ? known : header
const plainHeader = (header: string) => header.replace(/[\s()[\]/·.,:*_-]/g, '')

/** The headers that have to be written in another way, as something to do. */
export const renames = (columns: UploadColumn[]) =>
  columns.flatMap(({ header, meant }) => (meant ? `“${header}” → “${meant}”` : [])).join(', ')
