/*
 * Takes an employment contract from upload to signature: the centre's routes create a draft, send
 * it out with a first signature or cancel it, and the recipient's own routes show, sign or decline
 * it. Status goes from draft to waiting and ends as completed, declined, cancelled or expired.
 * Requesting, cancelling, signing and declining all load the row through `stored`, which expires
 * overdue contracts, then take the flags and digests that `shown` computes, let `expectCurrent`
 * compare them with the request, and write through `change`, which also extends the event log.
 */
import { PDFDocument, rgb } from '@cantoo/pdf-lib'
import { createHash } from 'node:crypto'
import type { ContractRecord } from '../../src/extensions/contracts/records'
import { fail, found } from '../core/errors'
import type { Call, Subsystem } from '../core/server'
import { Table } from '../core/store'
import { numberOf, uuidOf } from '../core/uuid'
import { accounts } from '../tables/accounts'
import { canAccess, centerName } from '../tables/centers'
import { contracts, type StoredContract } from '../tables/contracts'
import { employees } from '../tables/employees'
import { pdf } from '../tables/extensions'
import { isToolOn } from '../tables/tools'

const TOOL = 'employment-contracts'
const BASE = '/documents/contracts/'
const DAY = 86_400_000
const MOST_PAGES = 20
const CHANGED = '계약 상태가 변경되었습니다. 최신 내역을 확인해 주세요.'
const UNLINKED = '직원에게 연결된 계정이 바뀌어 이 계약에 서명할 수 없습니다.'

/**
 * Parts are joined without a separator, so ('ab', 'c') and ('a', 'bc') give the same digest.
 * Callers must keep the order of parts fixed.
 */
const hash = (...parts: (string | Uint8Array)[]) =>
  parts.reduce((digest, part) => digest.update(part), createHash('sha256')).digest('hex')
const now = ({ world }: Call) => world.now.toISOString()

/** Returns all contracts; overdue ones are marked as expired first. */
function stored({ world }: Call) {
  const { rows } = world.rows(contracts)
  // A contract that expires exactly now counts as overdue. A missing `expires_at` parses to NaN,
  // which fails the comparison, so such a row stays waiting.
  for (const row of rows)
    if (row.status === 'waiting' && Date.parse(row.expires_at ?? '') <= world.now.getTime())
      row.status = 'expired'
  return rows
}
/**
 * `stored` covers all centres, so the predicate is what limits access. A contract that exists but
 * fails it is handled exactly like an unknown id.
 */
const one = (call: Call, isMeant: (row: StoredContract) => boolean) =>
  found(stored(call).find((row) => row.id === numberOf(call.id) && isMeant(row)))
const ofCenter = (call: Call) => one(call, ({ center }) => center === call.center)
/** Tells whether a contract belongs to the account. The request's centre doesn't matter. */
const isOwn =
  ({ user }: Call) =>
  ({ recipient_id, status, requested_at }: StoredContract) =>
    recipient_id === user && status !== 'draft' && !!requested_at
const own = (call: Call) => one(call, isOwn(call))

/**
 * Accounts linked to an employee that may receive a contract. An employee who isn't in this centre
 * gives an empty list, which callers treat as not linked.
 */
const recipientsOf = (call: Call, center: string, staff: number) =>
  (call.world.rows(employees, center).rows.find(({ id }) => id === staff)?.linked_users ?? [])
    .filter(({ role }) => role !== 'member')
    .map(({ id, user_name, username = '' }) => ({ id, name: user_name ?? '', username }))

/**
 * Builds the client's view of a contract. The `can_` flags also guard the handlers below, so
 * changing a condition here changes what the server accepts. `review_sha256` covers the first
 * signature as well as the source, so it changes once the contract is requested.
 */
function shown(call: Call, row: StoredContract): ContractRecord {
  // Fields named here stay out of `told`. The file key, page count, signatures and account ids
  // therefore don't reach the client unless they are added back below.
  const { id, center, staff_id, recipient_id, file, pages: _pages, signatures, ...told } = row
  // Checked again on each call, because the employee's linked accounts can change after the draft
  // is made. Losing the link blocks requesting and signing, but an open contract can still be
  // cancelled.
  const isLinked = recipientsOf(call, center, staff_id).some((account) => account.id === recipient_id)
  const isOpen = row.status === 'draft' || row.status === 'waiting'
  const reason = isOpen && !isLinked ? UNLINKED : ''
  // The digest covers the file's storage key, or the id for a contract without a file, not the
  // bytes of the PDF.
  const source = hash(file || `${id}`)
  return {
    ...told,
    id: uuidOf(id),
    center_name: centerName(call.world.rows, center),
    source_sha256: source,
    review_sha256: hash(source, JSON.stringify(signatures[0] ?? null)),
    can_request: row.status === 'draft' && isLinked,
    can_cancel: isOpen,
    can_sign: row.status === 'waiting' && isLinked && recipient_id === call.user,
    request_unavailable_reason: reason,
    unavailable_reason: reason,
    recipient_path: row.requested_at ? `/employment-contracts/${uuidOf(id)}` : '',
  }
}

/** The document with the signatures given so far, below the text of its last page. */
async function document(call: Call, { file, title, pages, signatures, ...row }: StoredContract) {
  if (!file) return pdf(title, { pages, lines: clauses(row, pages), signatures })
  // Signatures are drawn on a freshly parsed copy, so the stored upload stays unsigned and each
  // download draws them anew.
  const paper = await PDFDocument.load(call.world.files.get(file)!.bytes)
  const sheet = paper.getPage(paper.getPageCount() - 1)
  signatures.forEach(({ strokes }, at) => {
    // Signatures stand side by side: the first starts at x = 56, the second at x = 256. SVG paths
    // run downwards from `y`, so with scale 0.3 a point (100, 50) of the first signature lands at
    // x = 86, y = 109.
    const place = { x: 56 + 200 * at, y: 124, scale: 0.3, borderColor: rgb(0, 0, 0), borderWidth: 8 }
    for (const stroke of strokes)
      sheet.drawSvgPath(stroke.map(({ x, y }, step) => `${step ? 'L' : 'M'} ${x} ${y}`).join(' '), place)
  })
  return new Response((await paper.save()) as Uint8Array<ArrayBuffer>, {
    headers: { 'Content-Type': 'application/pdf' },
  })
}
/**
 * Text for contracts without an uploaded file. Clause numbers run on across pages: page 1 has
 * clauses 1 to 3, page 2 has 4 to 6. Two pages make eight lines with the two header lines.
 */
const clauses = (
  row: Pick<StoredContract, 'company_name' | 'staff_name' | 'employer_name'>,
  pages: number,
) => [
  `사업장: ${row.company_name}   대표: ${row.employer_name}`,
  `근로자: ${row.staff_name}`,
  ...Array.from({ length: pages }, (_, at) => [
    `제${3 * at + 1}조  근무 장소는 위 사업장으로 하고, 맡은 수업과 그 준비를 한다.`,
    `제${3 * at + 2}조  근무 시간은 평일 13시부터 21시까지로 하며 쉬는 시간은 1시간이다.`,
    `제${3 * at + 3}조  임금은 매월 10일에 근로자의 계좌로 지급한다.`,
  ]).flat(),
]

/**
 * Creates a draft from an upload. Account, readability and page count are checked before the file
 * is stored, so a refused upload leaves neither a file nor a row behind. The code after a bare
 * `fail` call relies on it throwing.
 */
async function store(call: Call) {
  const { title, staff_id, recipient_user_id, company_name, employer_name, file } = call.body
  const staff = call.rows(employees).get(staff_id)
  // Ids are compared as text because the request's id is matched against the account's id in
  // string form.
  const account = recipientsOf(call, call.center, staff.id).find(({ id }) => String(id) === recipient_user_id)
  if (!account) return fail(400, { recipient_user_id: ['이 직원에게 연결된 계정이 아닙니다.'] })
  const bytes = new Uint8Array(await (file as File).arrayBuffer())
  // Loading also rejects encrypted PDFs, so the message asks for one without a password.
  const paper = await PDFDocument.load(bytes).catch(() =>
    fail(400, { file: ['PDF를 읽을 수 없습니다. 암호가 없는 일반 PDF로 다시 저장해 주세요.'] }),
  )
  const pages = paper.getPageCount()
  // 20 pages pass, 21 are refused.
  if (pages > MOST_PAGES) fail(400, { file: ['1~20페이지의 PDF를 올려 주세요.'] })
  const key = call.world.uuid()
  call.world.files.set(key, { bytes, type: 'application/pdf', name: (file as File).name })
  // Names of the employee and the account are copied into the contract, so renaming either later
  // doesn't alter what was agreed.
  const row = call.world.rows(contracts).add({
    center: call.center,
    staff_id: staff.id,
    recipient_id: account.id,
    title,
    status: 'draft',
    staff_name: staff.name ?? '',
    recipient: { name: account.name, username: account.username },
    company_name,
    employer_name,
    file: key,
    pages,
    signatures: [],
    created_at: now(call),
    requested_at: null,
    expires_at: null,
    signed_at: null,
    employee_downloaded_at: null,
    reason: '',
    events: [event(call, 'created')],
  })
  return shown(call, row)
}

const accountOf = ({ world, user }: Call) => world.rows(accounts).get(user)
/**
 * The actor is the account that makes the request. An undefined reason becomes an empty string
 * through the default.
 */
const event = (call: Call, action: string, reason = '') => ({
  action,
  actor_name: accountOf(call).user_name,
  created_at: now(call),
  reason,
})

/** Refuses a change if the contract has changed since the client loaded it, or if its state doesn't allow the change. */
function expectCurrent(
  call: Call,
  row: StoredContract,
  isPossible: boolean | undefined,
  seen?: string,
  is?: string,
) {
  // Cancelling and declining pass no digests, so `seen` and `is` are both undefined and compare
  // equal. Requesting and signing must send back the digest of what was on screen.
  if (call.body.revision !== row.revision || !isPossible || seen !== is) fail(409, CHANGED)
}
function expectSigner(call: Call) {
  // Don't answer 401: that would end the session.
  if (accountOf(call).password !== call.body.password) fail(400, '비밀번호가 올바르지 않습니다.')
}
/**
 * Saves the new values together with one event per step. A reason in `values` ends up both on the
 * contract and in each of these events.
 */
function change(call: Call, row: StoredContract, steps: string[], values: Partial<StoredContract>) {
  const events = [...row.events, ...steps.map((step) => event(call, step, values.reason))]
  return shown(call, call.world.rows(contracts).change(row.id, { ...values, events }))
}

const routes: Subsystem = (on) => {
  on(`GET ${BASE}settings/`, (call) => ({
    enabled: isToolOn(call, TOOL),
    permissions: { view: canAccess(call, TOOL, 'view'), manage: canAccess(call, TOOL, 'manage') },
    center_name: centerName(call.world.rows, call.center),
  }))
  on(`GET ${BASE}staff/`, (call) => {
    const id = call.query.get('id')
    // This local `found` hides the imported function of the same name inside the handler.
    const found = call
      .rows(employees)
      .rows.filter((row) => !id || String(row.id) === id)
      .map((row) => ({
        id: row.id,
        name: row.name ?? '',
        recipients: recipientsOf(call, call.center, row.id),
      }))
    return new Table(found).page(call.query, { search: ['name'] })
  })
  // `stored` returns contracts of all centres, so the filter comes before paging. The short view
  // skips the flags and digests of `shown`.
  on(`GET ${BASE}contracts/`, (call) =>
    new Table(stored(call).filter(({ center }) => center === call.center)).page(call.query, {
      search: ['title', 'staff_name'],
      filters: { staff_id: true, status: true },
      view: ({ id, staff_id, title, staff_name, status, created_at }) => ({
        id: uuidOf(id),
        staff_id,
        title,
        staff_name,
        status,
        created_at,
      }),
    }),
  )
  on(`POST ${BASE}contracts/`, store)
  on(`GET ${BASE}contracts/{id}/`, (call) => shown(call, ofCenter(call)))
  on(`GET ${BASE}contracts/{id}/pdf/`, (call) => document(call, ofCenter(call)))
  on(`POST ${BASE}contracts/{id}/request/`, (call) => {
    const row = ofCenter(call)
    const { can_request, source_sha256 } = shown(call, row)
    expectCurrent(call, row, can_request, call.body.source_sha256, source_sha256)
    // Comes after the state check, so an outdated contract is answered with 409 before the
    // password is looked at.
    expectSigner(call)
    // Counts whole days from the world's clock: 7 days add 604,800,000 ms.
    const expires = new Date(call.world.now.getTime() + Number(call.body.expires_days) * DAY)
    return change(call, row, ['requested'], {
      status: 'waiting',
      signatures: [call.body.signature],
      requested_at: now(call),
      expires_at: expires.toISOString(),
    })
  })
  on(`POST ${BASE}contracts/{id}/cancel/`, (call) => {
    const row = ofCenter(call)
    expectCurrent(call, row, shown(call, row).can_cancel)
    return change(call, row, ['cancelled'], { status: 'cancelled', reason: call.body.reason })
  })

  on(`GET ${BASE}mine/`, (call) => {
    // Covers contracts from all centres, newest first. Filtering makes a new array, so sorting
    // doesn't reorder the stored rows.
    const rows = stored(call)
      .filter(isOwn(call))
      .sort((one, other) => Date.parse(other.created_at) - Date.parse(one.created_at))
    return new Table(rows).page(call.query, { view: (row) => shown(call, row) })
  })
  on(`GET ${BASE}mine/{id}/`, (call) => shown(call, own(call)))
  on(`GET ${BASE}mine/{id}/pdf/`, (call) => {
    const row = own(call)
    if (row.status === 'completed') {
      // Written straight to the row instead of through `change`. Each download of a completed
      // contract replaces the time and adds another event.
      row.employee_downloaded_at = now(call)
      row.events = [...row.events, event(call, 'employee_downloaded')]
    }
    return document(call, row)
  })
  on(`POST ${BASE}mine/{id}/sign/`, (call) => {
    const row = own(call)
    const { can_sign, review_sha256 } = shown(call, row)
    expectCurrent(call, row, can_sign, call.body.review_sha256, review_sha256)
    expectSigner(call)
    // One signature completes the contract, so two events are logged at once. The signature must
    // be appended: the first position belongs to the one given with the request, and `document`
    // places signatures by index.
    return change(call, row, ['signed', 'completed'], {
      status: 'completed',
      signatures: [...row.signatures, call.body.signature],
      signed_at: now(call),
    })
  })
  on(`POST ${BASE}mine/{id}/decline/`, (call) => {
    const row = own(call)
    // Declining needs the same state as signing: waiting, and still linked to this account.
    expectCurrent(call, row, shown(call, row).can_sign)
    return change(call, row, ['declined'], { status: 'declined', reason: call.body.reason })
  })
}
export default routes
