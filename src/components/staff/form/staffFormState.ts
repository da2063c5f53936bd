import { isFormerEmployee, type Staff } from '@/api/staff'
import { personBody, tagKeys, type PersonFormState } from '@/components/shared/person-form/usePersonForm'
import type { SentPhoto } from '@/components/shared/person-form/usePersonSave'
import { todayInSeoul } from '@/utils/dates'

/** The values of the staff form. */
export interface StaffFormState extends PersonFormState {
  staff_id: string
  /** Both halves: "900311-1234567". */
  resident_number: string
  bank: string
  bank_name: string
  bank_number: string
  salary_form: string
  /** Won */
  salary: number | string | null
  insurances: string
}

export const blankStaff = (): StaffFormState => ({
  staff_id: '',
  name: '',
  gender: '',
  birth: '',
  resident_number: '',
  tel: '',
  sub_tel: '',
  sub_tel_relation: '',
  email: '',
  address: '',
  address_detail: '',
  additional_info: '',
  status: '재직',
  start_day: todayInSeoul(),
  end_day: '',
  end_reason: '',
  bank: '',
  bank_name: '',
  bank_number: '',
  salary_form: '',
  salary: null,
  insurances: '',
  photo_url: '',
  tags: [],
})

type FormLabels = Record<Exclude<keyof StaffFormState, 'photo_url'>, string>
/**
 * Labels of the form's fields by the server's field names. They also name fields that a colleague has changed meanwhile:
 * without a label, the change would be overwritten silently.
 */
export const STAFF_FIELD_LABELS: FormLabels & Record<string, string> = {
  name: '이름',
  staff_id: '직원번호',
  gender: '성별',
  birth: '생년월일',
  resident_number: '주민등록번호',
  tel: '전화번호',
  sub_tel: '추가 전화번호',
  sub_tel_relation: '추가 전화번호 관계',
  email: '이메일',
  address: '주소',
  address_detail: '상세 주소',
  additional_info: '추가 정보',
  photo_file: '사진',
  tags: '태그',
  position_tags: '태그',
  start_day: '입사일',
  end_day: '퇴사일',
  end_reason: '퇴사 사유',
  status: '상태',
  bank: '은행',
  bank_name: '예금주',
  bank_number: '계좌번호',
  salary_form: '급여 형태',
  salary: '급여',
  insurances: '4대보험 가입 여부',
}

/** Returns the current word for a status; older records use others. */
export function shownStatus(status: string) {
  if (isFormerEmployee({ status })) return '퇴사'
  return status === '근무중' ? '재직' : status
}

/** Converts a record to the form's values. */
export function staffValues(staff: Staff): StaffFormState {
  const blank = blankStaff()
  const fields = Object.keys(blank) as (keyof StaffFormState)[]
  const { insurances } = staff
  return {
    ...blank,
    ...Object.fromEntries(fields.map((field) => [field, staff[field] ?? ''])),
    staff_id: String(staff.staff_id ?? ''),
    insurances: typeof insurances === 'boolean' ? (insurances ? '가입' : '미가입') : (insurances ?? ''),
    salary: staff.salary ?? null,
    tags: tagKeys(staff),
  }
}

export function staffPayload(form: Partial<StaffFormState>, isUpdate: boolean, photo: SentPhoto) {
  const { tags, photo_url: _stored, ...fields } = form
  const entries = { ...fields, position_tags: tags && JSON.stringify(tags), ...photo }
  return personBody(entries, isUpdate, ['staff_id'])
}
