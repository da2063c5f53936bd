import { isCardNumber } from '@/api/cardNumber'
import type { Staff } from '@/api/staff'
import { GENDERS, type PeopleSheet } from '@/components/shared/upload/peopleSheet'

export const STAFF_TEMPLATE_COLUMNS = [
  ['직원번호', '필수 · 숫자 4~5자리 (텍스트 형식)', 'staff_id'],
  ['이름', '필수 · 최대 20자', 'name'],
  ['성별', '선택 · 남자/여자', 'gender'],
  ['생년월일', '선택 · YYYY-MM-DD', 'birth'],
  ['전화번호', '선택', 'tel'],
  ['추가 전화번호', '선택', 'sub_tel'],
  ['추가 전화번호 관계', '선택', 'sub_tel_relation'],
  ['이메일', '선택', 'email'],
  ['주소', '선택', 'address'],
  ['상세주소', '선택', 'address_detail'],
  ['상태', '선택 · 재직/휴직/퇴사 (기본 재직)', 'status'],
  ['입사일', '선택 · YYYY-MM-DD', 'start_day'],
  ['퇴사일', '선택 · YYYY-MM-DD', 'end_day'],
  ['퇴사 사유', '선택', 'end_reason'],
  ['추가 정보', '선택', 'additional_info'],
  ['은행', '선택', 'bank'],
  ['예금주', '선택', 'bank_name'],
  ['계좌번호', '선택', 'bank_number'],
  ['급여 형태', '선택 · 월급/주급/일급/시급', 'salary_form'],
  ['급여', '선택', 'salary'],
  ['4대보험 가입 여부', '선택 · 미가입/가입', 'insurances'],
] as const satisfies readonly (readonly [string, string, keyof Staff])[]

/** Describes the workbook of a centre's employees. */
export const STAFF_SHEET: PeopleSheet = {
  person: '직원',
  numberHeaders: ['직원번호', '직원 번호'],
  isNumber: isCardNumber,
  numberError: '직원번호는 숫자 4~5자리로 입력해 주세요.',
  dateHeaders: ['생년월일', '입사일', '퇴사일'],
  amountHeaders: ['급여'],
  choices: {
    성별: GENDERS,
    상태: { 재직: /^(재직|근무(?! ?종료))/, 휴직: /^휴직/, 퇴사: /^(퇴[사직]|근무 ?종료)/ },
    '급여 형태': { 월급: /^월급/, 주급: /^주급/, 일급: /^일급/, 시급: /^시급/ },
    '4대보험 가입 여부': { 미가입: /^(미가입|x|n|false)$/i, 가입: /^(가입|o|y|true)$/i },
  },
  template: {
    fileName: '직원 등록 양식.xlsx',
    failure: '샘플 엑셀 파일을 다운로드하지 못했습니다.',
    sheetName: '직원',
    columns: STAFF_TEMPLATE_COLUMNS,
    textHeaders: ['직원번호', '전화번호', '추가 전화번호', '계좌번호'],
    rows: 1000,
    width: 24,
  },
}
