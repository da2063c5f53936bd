import type { AttestationSnapshot } from '../../src/extensions/attestations/records'
import { check, fail } from '../core/errors'
import type { Call, Subsystem } from '../core/server'
import { Table } from '../core/store'
import {
  attestable,
  attestationIssuers,
  attestationPreviews,
  attestations,
  snapshotOf,
} from '../tables/attestations'
import { canAccess, isAdmin } from '../tables/centers'
import { pdf } from '../tables/extensions'
import { keptPayments } from '../tables/payssam'
import { isToolOn } from '../tables/tools'

const TOOL = 'document-certificates'
const RIGHTS = ['staff_view', 'staff_issue', 'member_view', 'member_issue']
const BASE = '/documents/certificates/'

function settings(call: Call) {
  const { issuer, revision } = issuerOf(call)
  return {
    enabled: isToolOn(call, TOOL),
    permissions: Object.fromEntries(RIGHTS.map((right) => [right, canAccess(call, TOOL, right)])),
    is_admin: isAdmin(call),
    revision,
    issuer,
    today: call.world.today,
  }
}
const issuerOf = (call: Call) => call.rows(attestationIssuers).rows[0]!

const paid = (call: Call, person: unknown, start: unknown, end: unknown) =>
  keptPayments(call)
    .filter(
      ({ member, actual_payment_date: day }) =>
        String(member) === String(person) && !!day && day >= String(start) && day <= String(end),
    )
    .map((row) => ({
      id: row.id,
      description: `${row.lesson_title} 수강료`,
      date: row.actual_payment_date!,
      amount: Number(row.amount),
    }))

const linesOf = ({ person, purpose, statement, tuition }: AttestationSnapshot) => [
  `이름: ${person.name}`,
  `생년월일: ${person.birth}`,
  `제출 용도: ${purpose}`,
  ...(tuition?.rows ?? []).map(
    ({ date, description, amount }) => `${date}  ${description}  ${amount.toLocaleString('ko-KR')}원`,
  ),
  statement,
]
const preview = (call: Call) => {
  const shown = call.rows(attestationPreviews).rows.find(({ token }) => token === call.body.preview_token)
  if (!shown) return fail(410, '확인한 내용이 만료되었습니다.')
  if (shown.issuerRevision !== issuerOf(call).revision) fail(409, '발급 정보가 변경되었습니다.')
  return shown
}

const routes: Subsystem = (on) => {
  on(`GET ${BASE}settings/`, settings)
  on(`PATCH ${BASE}settings/`, (call) => {
    check(
      call.body.issuer,
      {
        name: { required: true, max: 100 },
        representative: { required: true, max: 50 },
        address: { required: true, max: 200 },
      },
      true,
    )
    call.rows(attestationIssuers).change(1, call.body)
    return settings(call)
  })
  on(`GET ${BASE}people/`, (call) => {
    const id = call.query.get('id')
    const found = attestable(call, call.query.get('kind'))
      .filter((row) => !id || String(row.id) === id)
      .map(({ name, ...row }) => ({
        id: row.id,
        name,
        status: row.status,
        ...('member_id' in row ? { member_number: row.member_id } : { staff_id: row.staff_id }),
      }))
    return new Table(found).page(call.query, { search: ['name'] })
  })
  on(`GET ${BASE}payments/`, (call) => {
    const { query } = call
    const rows = paid(call, query.get('person_id'), query.get('period_start'), query.get('period_end'))
    return { rows, warnings: rows.length ? ['환불한 금액은 납입 내역에서 빠지지 않을 수 있습니다.'] : [] }
  })
  on(
    `POST ${BASE}preview/`,
    (call) => {
      const { kind, person_id, purpose, selected_detail_ids = [], ...about } = call.body
      const person = attestable(call, kind).find(({ id }) => String(id) === String(person_id))
      if (!person) return fail(400, { person_id: ['발급 대상을 찾을 수 없습니다.'] })
      const { issuer, revision } = issuerOf(call)
      const rows = paid(call, person_id, about.period_start, about.period_end).filter(({ id }) =>
        selected_detail_ids.includes(id),
      )
      const total_amount = rows.reduce((sum, { amount }) => sum + amount, 0)
      const snapshot = snapshotOf(kind, person, issuer, {
        purpose,
        ...about,
        ...(kind === 'tuition' && { tuition: { rows, total_amount } }),
      })
      const token = call.world.uuid()
      call.rows(attestationPreviews).add({ token, person_id, issuerRevision: revision, snapshot })
      return { preview_token: token, snapshot, warnings: [] }
    },
    { preview: true },
  )
  on(`POST ${BASE}preview/pdf/`, (call) => {
    const { snapshot } = preview(call)
    return pdf(`${snapshot.title} (미리보기)`, { lines: linesOf(snapshot) })
  })
  on(`GET ${BASE}records/`, (call) =>
    call.rows(attestations).page(call.query, {
      search: ['person_name', 'number'],
      filters: {
        kind: true,
        status: true,
        person_id: true,
        audience: ({ kind }, audience) => (kind === 'employment') === (audience === 'staff'),
      },
      view: (row) => ({ ...row, name: row.person_name }),
    }),
  )
  on(`POST ${BASE}records/`, (call) => {
    const { snapshot, person_id } = preview(call)
    const rows = call.rows(attestations)
    return rows.add({
      number: `${call.world.today.slice(0, 4)}-${String(rows.rows.length + 100).padStart(4, '0')}`,
      kind: snapshot.kind,
      person_id: String(person_id),
      person_name: snapshot.person.name,
      status: 'issued',
      issued_at: call.world.now.toISOString(),
      voided_at: null,
      void_reason: '',
      snapshot,
    })
  })
  on(`GET ${BASE}records/{id}/`, (call) => call.rows(attestations).get(call.id))
  on(`POST ${BASE}records/{id}/void/`, (call) => {
    if (call.rows(attestations).get(call.id).status === 'voided') fail(409, '이미 취소한 증명서입니다.')
    return call.rows(attestations).change(call.id, {
      status: 'voided',
      void_reason: call.body.reason,
      voided_at: call.world.now.toISOString(),
    })
  })
  on(`GET ${BASE}records/{id}/pdf/`, (call) => {
    const { snapshot, number, status } = call.rows(attestations).get(call.id)
    const file = pdf(snapshot.title ?? '증명서', { lines: [number, ...linesOf(snapshot)] })
    file.headers.set('X-Certificate-Status', status)
    return file
  })
}
export default routes
