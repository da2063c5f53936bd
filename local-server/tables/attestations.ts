import type {
  AttestationIssuer,
  AttestationKind,
  AttestationRecord,
  AttestationSnapshot,
} from '../../src/extensions/attestations/records'
import type { Call } from '../core/server'
import { table } from '../core/store'
import { employees } from './employees'
import { members } from './members'

export const attestationIssuers = table<{ id: number; revision: number; issuer: AttestationIssuer }>(
  'attestation issuers',
  () => [
    {
      id: 1,
      revision: 1,
      issuer: {
        name: '한빛 태권도',
        representative: '정우진',
        address: '한빛특별시 가온구 새솔로 12, 3층',
        tel: '02-312-4567',
      },
    },
  ],
  () => [{ id: 1, revision: 1, issuer: { name: '', representative: '', address: '', tel: '' } }],
)

const STATEMENTS: Record<AttestationKind, string> = {
  enrollment: '위 사람은 본 교육기관에 재원 중임을 증명합니다.',
  tuition: '위와 같이 교육비를 납입하였음을 증명합니다.',
  employment: '위 사람은 본 교육기관에 재직 중임을 증명합니다.',
}
const TITLES: Record<AttestationKind, string> = {
  enrollment: '재원 증명서',
  tuition: '교육비 납입 증명서',
  employment: '재직 증명서',
}

/** Returns the people for whom a certificate can be issued: employees or members, depending on its kind. */
export const attestable = (call: Call, kind: unknown) =>
  kind === 'employment'
    ? call
        .rows(employees)
        .rows.map((row) => ({ ...row, name: row.name ?? '', start_day: row.start_day ?? '' }))
    : call.rows(members).rows.map((row) => ({ ...row, start_day: row.start_day ?? '' }))

export const snapshotOf = (
  kind: AttestationKind,
  person: { name: string; birth?: string | null; status?: string | null; start_day?: string | null },
  issuer: AttestationIssuer,
  about: Pick<AttestationSnapshot, 'purpose'> & Partial<AttestationSnapshot>,
): AttestationSnapshot => ({
  title: TITLES[kind],
  kind,
  person: {
    name: person.name,
    birth: person.birth ?? '',
    status: person.status ?? '',
    start_day: person.start_day ?? '',
  },
  statement: STATEMENTS[kind],
  issuer,
  ...about,
})

interface IssuedAttestation extends AttestationRecord {
  id: number
  person_id: string
}
const PURPOSES = ['회사 복지포인트 신청', '주민센터 제출용', '장학금 신청', '은행 제출용', '비자 신청']

export const attestations = table<IssuedAttestation>('attestations', (make) => {
  const issuer = make.rows(attestationIssuers).rows[0]!.issuer
  return make.list(34, (id) => {
    const kind = (['enrollment', 'tuition', 'employment'] as const)[id % 3]!
    const people = kind === 'employment' ? make.rows(employees).rows : make.rows(members).rows
    const of = people[(id * 7) % people.length]!
    const person = { ...of, name: of.name ?? '' }
    const voided = id % 8 === 3
    const issued_at = `${make.day(-id * 9)}T0${id % 9}:20:00Z`
    const rows = [1, 2].map((line) => ({
      id: line,
      description: `초등부 ${line}회차 수강료`,
      date: make.day(-id * 9 - 30 * line),
      amount: 150_000,
    }))
    const about =
      kind === 'tuition'
        ? {
            period_start: make.day(-id * 9 - 90),
            period_end: make.day(-id * 9),
            tuition: { rows, total_amount: 300_000 },
          }
        : { reference_date: make.day(-id * 9) }
    return {
      id,
      number: `${issued_at.slice(0, 4)}-${String(100 - id).padStart(4, '0')}`,
      kind,
      person_id: String(person.id),
      person_name: person.name,
      status: voided ? 'voided' : 'issued',
      issued_at,
      voided_at: voided ? `${make.day(-id * 9 + 2)}T02:00:00Z` : null,
      void_reason: voided ? '제출 용도를 잘못 입력했습니다.' : '',
      snapshot: snapshotOf(kind, person, issuer, { purpose: make.pick(PURPOSES), ...about }),
    }
  })
})
/** Previews of certificates. They can be issued only as they were shown. */
export const attestationPreviews = table<{
  id: number
  token: string
  person_id: string
  issuerRevision: number
  snapshot: AttestationSnapshot
}>('attestation previews')
