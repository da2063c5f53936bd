/*
 * Builds the sample staff table and reads it back for a call. `employee` fills a whole row from an
 * id, and the table entries override what makes them different. Rows store tag ids and linked
 * accounts: `employeeOf` uses the accounts to get from the calling user to an employee, and
 * `shownEmployee` drops `grant` and adds tag details when a row is sent out.
 */
import { cardNumber } from '../../src/api/cardNumber'
import type { Staff } from '../../src/api/staff'
import type { StaffAccessResource } from '../../src/core/center/staffAccessRules'
import type { Call } from '../core/server'
import type { Sample } from '../core/sample'
import { table } from '../core/store'
import { tagDetails } from './tags'

/**
 * The stored row keeps tag ids alone. `shownEmployee` looks up their details for each call, so a
 * renamed tag needs no change here.
 */
export interface Employee extends Omit<Staff, 'tags' | 'tags_detail'> {
  id: number
  /**
   * Free text. `currentStaff` tests the prefix, so both 퇴사 and 퇴사처리 count as having left, while 휴직
   * stays current.
   */
  status: string
  tags: number[]
  /**
   * Not nullable here, because `employeeOf` calls `some` on it without a check. An employee
   * without an account has an empty array.
   */
  linked_users: NonNullable<Staff['linked_users']>
  /** Permissions for the account that accepts the invitation. */
  grant?: StaffAccessResource[]
}

const account = (id: number, username: string, user_name: string, role: string, role_label: string) => ({
  id,
  username,
  user_name,
  email: `${username}@example.com`,
  role,
  role_label,
})
/**
 * Birth, gender and tag follow from the id: id 10 gives 1990-02-11, and the remainders keep the
 * month in 1–9 and the day in 10–18. `more` is spread last, so it replaces defaults whole,
 * including the `tags` array.
 */
const employee = (make: Sample, id: number, name: string, more: Partial<Employee> = {}): Employee => ({
  id,
  staff_id: cardNumber(String(1000 + id)),
  name,
  gender: id % 2 ? '남자' : '여자',
  birth: `19${80 + (id % 18)}-0${1 + (id % 9)}-1${id % 9}`,
  resident_number: '',
  tel: make.phone(),
  email: `staff${id}@example.com`,
  address: '서울 마포구 월드컵로 12',
  address_detail: `${id}층`,
  additional_info: '',
  status: '재직',
  start_day: make.day(-90 * id),
  end_day: null,
  tags: [1 + (id % 2)],
  photo_url: '',
  linked_users: [],
  ...more,
})

/**
 * Sample employees: those with an account, one in each status, and one for each case that looks different
 * on screen.
 */
export const employees = table<Employee>('employees', (make) => [
  employee(make, 1, '박강사', {
    linked_users: [account(3, 'teacher', '박강사', 'instructor', '강사')],
    resident_number: '900311-1234567',
    bank: '국민은행',
    bank_name: '박강사',
    bank_number: '12345678901234',
    salary_form: '월급',
    salary: 2_850_000,
    insurances: '가입',
  }),
  employee(make, 2, '이직원', { linked_users: [account(2, 'staff', '이직원', 'staff', '직원')] }),
  employee(make, 3, '최기사', {
    linked_users: [account(4, 'driver', '최기사', 'driver', '기사')],
    salary_form: '일급',
    salary: '120,000',
  }),
  employee(make, 4, '김사범', {
    birth: `1988${make.day().slice(4)}`,
    status: '휴직',
    sub_tel: make.phone(),
    sub_tel_relation: '배우자',
  }),
  employee(make, 5, '오사범', {
    status: '퇴사',
    end_day: make.day(-30),
    end_reason: '이직',
    tags: [],
  }),
  employee(make, 6, '알렉산드라 마리아 김 로드리게스', {
    tags: [1, 2],
    email: 'alexandra.maria.kim.rodriguez.lopez@international-music-academy.example.com',
    additional_info: '수요일 오후에는 다른 지점에서 근무합니다.\n급한 연락은 문자로 부탁드립니다.',
    linked_users: [
      account(90, 'alexandra', '알렉산드라', 'staff', '직원'),
      account(5, 'member', '정회원', 'member', '보호자'),
    ],
  }),
  employee(make, 7, '정코치', { status: '근무중' }),
  employee(make, 8, '한사무장', { status: '퇴사처리', end_day: make.day(-200), end_reason: '계약 만료' }),
  ...make.list(24, (id) => employee(make, id + 8, make.name())),
])

/** Returns employees who haven't left. */
export const currentStaff = (call: Call) =>
  call.rows(employees).rows.filter(({ status }) => !status.startsWith('퇴사'))
/**
 * Undefined when no employee is linked to the calling user. If several were, the first in table
 * order would win.
 */
export const employeeOf = (call: Call) =>
  call.rows(employees).rows.find(({ linked_users }) => linked_users.some(({ id }) => id === call.user))

/** Returns a function that converts an employee to the client's format, with the current names of tags. */
export const shownEmployee =
  (call: Call) =>
  ({ grant: _grant, ...row }: Employee): Staff => ({
    ...row,
    tags_detail: tagDetails(call, 'staff', row.tags),
  })
