import type { SignatureRecord } from '../../src/extensions/shared/signature'
import type { ContractEvent, ContractStatus } from '../../src/extensions/contracts/records'
import type { Sample } from '../core/sample'
import { table } from '../core/store'
import { centerName } from './centers'
import { employees } from './employees'

export interface StoredContract {
  id: number
  revision: number
  /** The contract's centre. One table holds the contracts of all centres, because employees read theirs together. */
  center: string
  staff_id: number
  recipient_id: number
  title: string
  status: ContractStatus
  staff_name: string
  recipient: { name: string; username: string }
  company_name: string
  employer_name: string
  /** Key of the uploaded PDF. Empty for sample contracts, whose PDF is created for each request. */
  file: string
  pages: number
  signatures: SignatureRecord[]
  created_at: string
  requested_at: string | null
  expires_at: string | null
  signed_at: string | null
  employee_downloaded_at: string | null
  reason: string
  events: ContractEvent[]
}

/** Returns a signature that looks like a few letters. */
const scrawl = (lean: number): SignatureRecord => ({
  width: 600,
  height: 200,
  strokes: [0, 1, 2].map((letter) =>
    Array.from({ length: 24 }, (_, step) => ({
      x: Math.round(120 + letter * 120 + step * 4 + lean * Math.sin(step / 2)),
      y: Math.round(100 + 50 * Math.sin(step / (3 + letter))),
    })),
  ),
})

type Given = Pick<StoredContract, 'status'> & Partial<StoredContract>

function contract(make: Sample, id: number, center: string, staff: number, days: number, given: Given) {
  const person = make.rows(employees, center).rows.find((row) => row.id === staff)!
  const account = person.linked_users[0]
  const name = person.name ?? ''
  const at = (day: number, time = '10:30') => `${make.day(day)}T${time}:00+09:00`
  const { status } = given
  const isRequested = status !== 'draft' && status !== 'cancelled'
  const isCompleted = status === 'completed'
  const step = (action: string, day: number, actor_name: string, reason = '') => ({
    action,
    actor_name,
    created_at: at(day),
    reason,
  })
  return {
    id,
    revision: 1,
    center,
    staff_id: staff,
    recipient_id: account?.id ?? 0,
    title: `${make.day(-days).slice(0, 4)}년 ${name} 근로계약`,
    staff_name: name,
    recipient: { name: account?.user_name ?? name, username: account?.username ?? '' },
    company_name: centerName(make.rows, center),
    employer_name: '김대표',
    file: '',
    pages: 2,
    signatures: [...(isRequested ? [scrawl(3)] : []), ...(isCompleted ? [scrawl(9)] : [])],
    created_at: at(-days, '09:10'),
    requested_at: isRequested ? at(-days) : null,
    expires_at: isRequested ? at(14 - days) : null,
    signed_at: isCompleted ? at(1 - days, '18:20') : null,
    employee_downloaded_at: null,
    reason: '',
    events: [
      step('created', -days, '김대표'),
      ...(isRequested ? [step('requested', -days, '김대표')] : []),
      ...(isCompleted ? [step('signed', 1 - days, name), step('completed', 1 - days, '')] : []),
      ...(given.reason
        ? [step(status, 1 - days, status === 'declined' ? name : '김대표', given.reason)]
        : []),
    ],
    ...given,
  } satisfies StoredContract
}

/** Contracts in every state for the sample employees, one with 20 pages, and those of earlier years. */
export const contracts = table<StoredContract>('contracts', (make) => [
  contract(make, 1, 'A1', 2, 400, { status: 'completed' }),
  contract(make, 2, 'A1', 1, 380, {
    status: 'completed',
    employee_downloaded_at: `${make.day(-370)}T08:00:00+09:00`,
  }),
  contract(make, 3, 'A1', 2, 40, {
    status: 'declined',
    reason: '근무 요일이 협의한 내용과 다릅니다.\n화요일을 빼 주세요.',
  }),
  contract(make, 4, 'A1', 1, 30, { status: 'cancelled', reason: '급여 항목을 고쳐 다시 작성합니다.' }),
  contract(make, 5, 'A1', 1, 20, { status: 'expired' }),
  contract(make, 6, 'A1', 2, 3, { status: 'waiting' }),
  contract(make, 7, 'A1', 1, 2, { status: 'waiting', pages: 20 }),
  contract(make, 8, 'A1', 2, 1, { status: 'draft' }),
  contract(make, 9, 'A1', 1, 1, { status: 'draft', pages: 20 }),
  contract(make, 10, 'B2', 2, 200, { status: 'completed' }),
  ...make.list(24, (at) => contract(make, at + 10, 'A1', at + 8, 500 + 10 * at, { status: 'completed' })),
])
