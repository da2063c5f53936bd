import { table } from '../core/store'

interface Employee {
  id: number
  name: string
  status: string
  /** The account with which this person signs in. */
  user?: number
}

export const employees = table<Employee>('employees', () => [
  { id: 1, name: '박강사', status: '재직', user: 3 },
  { id: 2, name: '이직원', status: '재직', user: 2 },
  { id: 3, name: '최기사', status: '재직', user: 4 },
  { id: 4, name: '김사범', status: '휴직' },
  { id: 5, name: '오사범', status: '퇴사' },
  { id: 6, name: '알렉산드라 마리아 김 로드리게스', status: '재직' },
])
