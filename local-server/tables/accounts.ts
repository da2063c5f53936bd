import { table } from '../core/store'

export const PASSWORD = 'orvena'
export const person = (id: number, username: string, user_name: string, operator = false) => ({
  id,
  username,
  user_name,
  email: `${username}@example.com`,
  phone_number: `0100000000${id}`,
  password: PASSWORD,
  marketing_agree: false,
  push_notification_enabled: true,
  can_manage_platform_notices: operator,
})
/** The accounts that `npm start` prints: one for each role, all with the same password. */
export const SIGN_INS = {
  owner: '관리자',
  staff: '직원',
  teacher: '강사',
  driver: '기사',
  member: '회원·보호자',
  operator: '서비스 운영자',
  newcomer: '교육기관 없음',
}
export const accounts = table('accounts', () => [
  person(1, 'owner', '김대표'),
  person(2, 'staff', '이직원'),
  person(3, 'teacher', '박강사'),
  person(4, 'driver', '최기사'),
  person(5, 'member', '정회원'),
  person(6, 'operator', '강운영', true),
  person(7, 'newcomer', '한새봄'),
])

/** Links for a new password that were mailed and not used yet. */
export const resets = table<{ id: number; user: number; token: string }>('password resets')
