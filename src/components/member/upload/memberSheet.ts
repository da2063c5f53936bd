import type { Member } from '@/api/members'
import { GENDERS, type PeopleSheet } from '@/components/shared/upload/peopleSheet'

const COLUMNS = [
  ['회원번호', '필수 · 숫자 4~5자리', 'member_id'],
  ['이름', '필수 · 최대 20자', 'name'],
  ['전화번호', '선택 · 알림을 받을 번호', 'tel'],
  ['추가 전화번호', '선택 · 그 밖의 번호', 'sub_tel'],
  ['성별', '선택 · 남자 또는 여자', 'gender'],
  ['생년월일', '선택 · YYYY-MM-DD', 'birth'],
  ['이메일', '선택', 'email'],
  ['학교/직장', '선택 · 최대 10자', 'school'],
  ['주소', '선택', 'address'],
  ['상세 주소', '선택', 'address_detail'],
  ['가입일', '선택 · YYYY-MM-DD', 'start_day'],
  ['이용종료일', '선택 · YYYY-MM-DD', 'end_day'],
] as const satisfies readonly (readonly [string, string, keyof Member])[]

/** Describes the workbook of a centre's members. `title` is the centre's word for a member. */
export const memberSheet = (title: string): PeopleSheet => ({
  person: title,
  numberHeaders: ['회원번호', `${title}번호`, '회원 번호', `${title} 번호`],
  isNumber: (text) => text.length > 0 && text.length <= 5,
  numberError: `${title}번호는 1~5자리여야 합니다.`,
  haveGuardians: true,
  dateHeaders: ['생년월일', '가입일', '이용종료일', '퇴원일'],
  choices: { 성별: GENDERS },
  template: {
    fileName: `${title} 등록 양식.xlsx`,
    failure: '샘플 파일을 다운로드하지 못했습니다. 다시 시도해 주세요.',
    sheetName: '회원',
    columns: COLUMNS,
    textHeaders: COLUMNS.map(([header]) => header),
    rows: 200,
    width: 20,
  },
})
