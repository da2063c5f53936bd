import type { PeopleSheet } from './peopleSheet'

/** Other headers that the server accepts for a template's header. */
const ALSO_READ: Record<string, string[]> = {
  전화번호: ['주 연락처', '연락처', '휴대폰'],
  '추가 전화번호': ['보조 연락처', '추가 연락처'],
  이용종료일: ['퇴원일'],
  '상세 주소': ['상세주소'],
  상세주소: ['상세 주소'],
}
const PHONE_HEADERS = ['전화번호', '추가 전화번호']
export const PHONES = PHONE_HEADERS.flatMap((header) => [header, ...ALSO_READ[header]!])

const PHONE =
  /^(?!.*(관계|집|자택|학교|직장|회사)).*(핸드폰|휴대폰|휴대전화|연락처|전화|hp|tel|phone)(번호)?(\d|본인|학생|보호자|[모부])?$/i
const GUARDIAN = /보호자|부모|[부모]친|어머니|아버지|엄마|아빠|^[모부](?=핸드|휴대|연락|전화|hp)|[모부]$/i
/**
 * Common headers in academies' lists, without blanks and punctuation, each with the template's headers that it may
 * stand for, the most likely first. Deliberately narrow: "소속반" is no school, and "종료일" may be the end of a paid month.
 */
const MEANT: [RegExp, ...string[]][] = [
  [/^(회원|원생|학생|수강생|관원)(번호|코드|no)$|^학번$/i, '회원번호'],
  [/^(직원|사원|강사|교직원)(번호|코드|no)$|^사번$/i, '직원번호'],
  [/^(성명|성함|이름|(회원|원생|학생|수강생|관원|아이|자녀)(명|이름|성명)?|직원명)$/, '이름'],
  [PHONE, ...PHONE_HEADERS],
  [/^(?!.*(보호자|부모)).*(생일|생년|생년월일|출생일)$/, '생년월일'],
  [/^(성별|남녀)(구분)?$/, '성별'],
  [/(메일|e?mail)(주소)?$/i, '이메일'],
  [/^(학교|직장|소속)(명|이름)?$|^학교직장$/, '학교/직장'],
  [/^(상세|나머지)주소$/, '상세 주소', '상세주소'],
  [/^(집|자택|현|도로명)?주소$|^거주지$/, '주소'],
  [/^(최초)?(등록|입회|입관|입학|입원|가입|입사|채용)(일|일자|날짜|년월일)$/, '가입일', '입사일'],
  [/^(퇴원|퇴관|퇴회|탈퇴|이용종료|퇴사|퇴직)(일|일자|날짜|년월일)$/, '이용종료일', '퇴사일'],
  [/^계좌(번호)?$/, '계좌번호'],
  [/^은행(명)?$/, '은행'],
  [/^(급여|월급|연봉)$/, '급여'],
]

export interface UploadColumn {
  /** The header in the file. */
  header: string
  /** The template's header, which is sent to the server. Missing if the template has no such column. */
  known?: string
}

/** Uses each of the template's headers once: the server would overwrite the first column with the second. */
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
    return { header, known: take(all.filter((one) => one === header || ALSO_READ[one]?.includes(header))) }
  })
  const strange = columns.filter(({ header, known }) => header && !known)
  const isGuardian = ({ header }: UploadColumn) =>
    [GUARDIAN, PHONE].every((pattern) => pattern.test(plainHeader(header)))
  const guardians = people.haveGuardians ? strange.filter(isGuardian) : []
  for (const column of new Set([...guardians, ...strange])) {
    const plain = plainHeader(column.header)
    column.known = take(MEANT.flatMap(([pattern, ...names]) => (pattern.test(plain) ? names : [])))
  }
  return columns
}
const plainHeader = (header: string) => header.replace(/[\s()[\]/·.,:*_-]/g, '')
