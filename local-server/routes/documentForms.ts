/*
 * Lets a centre send form requests from its templates and lets recipients fill them in through a
 * public link. Centre routes find a request by id in the centre of the call, while public routes
 * find both request and centre from the link's token. Both go through `requestsOf`, which expires
 * overdue requests before anyone sees or changes them. Cancelling, revising and linking pass
 * through `act`, which hands the client's revision to `changeRequest`; a recipient's answers are
 * checked in `take` and stored by `keepSubmission`.
 */
import {
  formRequestFields,
  isFormSignatureValid,
  validateFormAnswers,
} from '../../src/extensions/documents/helpers'
import type { FormRequestStatus } from '../../src/extensions/documents/records'
import { fail } from '../core/errors'
import type { Call, Subsystem } from '../core/server'
import { Table } from '../core/store'
import { appearances } from '../tables/appearance'
import { canAccess, centerName } from '../tables/centers'
import {
  centerOfToken,
  changeRequest,
  formRequests,
  formTemplates,
  keepSubmission,
  newRequest,
  publicPath,
  type FormRequestRow,
} from '../tables/documentForms'
import { pdf } from '../tables/extensions'
import { members } from '../tables/members'

const TOOL = 'document-forms'
const DAY = 86_400_000
/**
 * Requests in these states accept answers and can expire. Other states are left alone by the
 * expiry check, even after their deadline.
 */
const OPEN: FormRequestStatus[] = ['waiting', 'revision_requested']
const isOpen = ({ status }: FormRequestRow) => OPEN.includes(status)

/** Returns a centre's requests; overdue ones are marked as expired first. */
function requestsOf({ world }: Call, center: string) {
  // The centre is passed in rather than read from the call, because public links bring their own.
  const table = world.rows(formRequests, center)
  for (const row of table.rows)
    if (isOpen(row) && Date.parse(row.expires_at) <= world.now.getTime()) row.status = 'expired'
  return table
}
const requestOf = (call: Call) => requestsOf(call, call.center).get(call.id)
const answered = (call: Call, row: FormRequestRow) => ({ ...row, server_time: call.world.now.toISOString() })

function list(call: Call) {
  const { rows } = requestsOf(call, call.center)
  const named = rows.map((row) => ({ ...row, name: row.recipient_name, document_title: row.title }))
  // Looks at all open requests of the centre, not just the page shown. Expiry has already run, so
  // overdue ones don't count. ISO times in UTC sort correctly as text, which puts the earliest
  // first; with no open request the answer is null.
  const next = rows.filter(isOpen).map((row) => row.expires_at)
  const page = new Table(named).page(call.query, {
    search: ['recipient_name', 'recipient_phone'],
    filters: { status: true, member: (row, id) => String(row.member_id) === id },
  })
  return { ...page, server_time: call.world.now.toISOString(), next_expiry: next.sort()[0] ?? null }
}

function create(call: Call) {
  const { template_id, recipient_name, recipient_phone, expires_in_days, member_id, prospect_id } = call.body
  const template = call.rows(formTemplates).get(template_id)
  if (!template.ready) fail(400, '내용을 확인하지 않은 양식은 보낼 수 없습니다.')
  const { now } = call.world
  // The id is a placeholder. The row's own id is read after `add`.
  const values = {
    id: 0,
    recipient_name,
    recipient_phone,
    member_id: member_id ?? null,
    prospect_id,
    created_at: now.toISOString(),
    expires_at: new Date(now.getTime() + expires_in_days * DAY).toISOString(),
  }
  const row = requestsOf(call, call.center).add(newRequest(template, values))
  // The link contains the row's id, so it can't be built before the row is added. The 0 is the
  // number of submissions so far; `revise` passes the current count in the same place.
  row.public_path = publicPath(call.center, row.id, 0)
  return answered(call, row)
}

/**
 * The reason goes into the event only; the request itself just changes status.
 */
function cancel(call: Call) {
  const { reason } = call.body
  return act(call, { status: 'cancelled' }, { action: 'cancelled', reason })
}

/** Sends a request back for correction, with a new link. The old link stops working, and the submission is kept. */
function revise(call: Call) {
  const { reason } = call.body
  const row = requestOf(call)
  // The submission count is part of the link. A request made with 0 gets a link with 1 when it is
  // sent back after its first submission, and `opened` accepts just the link stored on the row.
  const public_path = publicPath(call.center, row.id, row.submissions.length)
  // The deadline must be renewed, to 7 days from now. If the old one had passed, the reopened
  // request would expire the next time it is read.
  const expires_at = new Date(call.world.now.getTime() + 7 * DAY).toISOString()
  const changes = { status: 'revision_requested', revision_reason: reason, public_path, expires_at } as const
  return act(call, changes, { action: 'revised', reason })
}

function link(call: Call) {
  // Looks the member up among the centre's own members and links the id found there, not the raw
  // value from the body.
  const { id } = call.rows(members).get(call.body.member_id)
  return act(call, { status: 'completed', member_id: id }, { action: 'linked' })
}

const act = (call: Call, changes: Partial<FormRequestRow>, event: { action: string; reason?: string }) =>
  answered(call, changeRequest(call, { id: call.id, revision: call.body.revision }, changes, event))

function document(call: Call) {
  const row = requestOf(call)
  const wanted = call.query.get('submission')
  // Without a `submission` parameter each entry matches, so the search from the end returns the
  // last one. With the parameter, only that id matches. A request needs at least one matching
  // submission to have a PDF.
  const submission = row.submissions.findLast(({ id }) => !wanted || String(id) === wanted)!
  // A consent missing from the submission is printed as not given, so optional consents show up
  // too.
  const agreed = (id: string) => (submission.consents.includes(id) ? '동의' : '미동의')
  return pdf(row.title, {
    lines: [
      ...formRequestFields(row.template_snapshot).map(
        ({ key, label }) => `${label}: ${submission.answers[key] || '—'}`,
      ),
      ...(row.template_snapshot?.consents ?? []).map(({ id, label }) => `${label}: ${agreed(id)}`),
      `작성자 ${submission.signer_name} (${submission.signer_relation})`,
    ],
    signatures: submission.signature ? [submission.signature] : [],
  })
}

function findMembers(call: Call) {
  const id = call.query.get('id')
  const found = call.rows(members).rows.filter((member) => !id || String(member.id) === id)
  // Members are cut down to four fields before paging, so neither the search nor the answer sees
  // the rest of the row.
  return new Table(found.map(({ id: key, name, birth, tel }) => ({ id: key, name, birth, tel }))).page(
    call.query,
    {
      search: ['name', 'tel'],
    },
  )
}

/** Returns the request and its centre for a link. The link contains the centre, because people who open it don't send one. */
function opened(call: Call) {
  const token = call.param('token')
  const center = centerOfToken(token)
  // Compares the whole stored path, so a link that `revise` has replaced no longer finds its
  // request and gets the 404.
  const row = requestsOf(call, center).rows.find(({ public_path }) => public_path === `/forms/${token}`)
  if (!row) return fail(404, '사용할 수 없는 링크입니다. 센터에 문의해 주세요.')
  // `requestsOf` has just updated the status, so this holds even when the deadline passed since
  // the last visit.
  if (row.status === 'expired') fail(410, '작성 기한이 지났습니다. 센터에 문의해 주세요.')
  return { row, center }
}

function show(call: Call) {
  const { row, center } = opened(call)
  const { status, kind, title, expires_at, revision, submitted_at, receipt_id, revision_reason } = row
  // A cancelled request reveals its status and nothing of the form.
  if (status === 'cancelled') return { status }
  // Requires a stored snapshot. The form is shown from it and not from the template, so the
  // recipient sees the fields saved with the request.
  const { fields, consents, intro } = row.template_snapshot as { intro?: string } & NonNullable<
    FormRequestRow['template_snapshot']
  >
  // Spreading `false` adds nothing, so the revision reason appears only while a correction is
  // wanted, and the receipt only once the request is no longer open.
  return {
    status,
    kind,
    title,
    intro,
    expires_at,
    center_name: centerName(call.world.rows, center),
    member_title: call.world.rows(appearances).rows.find(({ center_code }) => center_code === center)
      ?.member_title,
    fields,
    consents,
    version: revision,
    ...(status === 'revision_requested' && { revision_reason }),
    ...(!isOpen(row) && { submitted_at, receipt_id }),
  }
}

function take(call: Call) {
  const { row } = opened(call)
  if (!isOpen(row)) fail(410, '이미 제출했거나 취소된 요청입니다. 센터에 문의해 주세요.')
  const { answers, consents, signer_name, signer_relation, signature } = call.body
  const { template_snapshot: form } = row
  // Checked against the same snapshot that `show` sends. Each message is wrapped in a list below:
  // { tel: 'x' } becomes { tel: ['x'] }.
  const wrong = validateFormAnswers(formRequestFields(form), answers)
  // Collects problems with answers, consents and signature together, so the recipient gets them in
  // one response. A part without problems adds no key, and an empty object means the submission is
  // valid.
  const errors = {
    ...(Object.keys(wrong).length && {
      answers: Object.fromEntries(Object.entries(wrong).map(([key, text]) => [key, [text]])),
    }),
    ...(form?.consents?.some(({ id, required }) => required && !consents.includes(id)) && {
      consents: ['필수 동의 항목을 확인해 주세요.'],
    }),
    ...(!isFormSignatureValid(signature) && { signature: ['서명해 주세요.'] }),
  }
  if (Object.keys(errors).length) fail(400, errors)
  // Must run before the answer is built, because `submitted_at` and `receipt_id` are read from the
  // row it updates.
  keepSubmission(row, call.world.now.toISOString(), {
    answers,
    consents,
    signer_name,
    signer_relation,
    signature,
  })
  return { submitted_at: row.submitted_at, receipt_id: row.receipt_id }
}

const routes: Subsystem = (on) => {
  on('GET /documents/forms/settings/', (call) => {
    const manages = canAccess(call, TOOL, 'manage')
    const view = canAccess(call, TOOL, 'view')
    // One right, `manage`, stands behind requesting, reviewing and editing templates.
    return { enabled: true, permissions: { view, request: manages, review: manages, templates: manages } }
  })
  on('GET /documents/forms/templates/', (call) => call.rows(formTemplates).rows)
  on('PATCH /documents/forms/templates/{id}/', (call) => call.rows(formTemplates).change(call.id, call.body))
  on('GET /documents/forms/requests/', list)
  on('POST /documents/forms/requests/', create)
  on('GET /documents/forms/requests/{id}/', (call) => answered(call, requestOf(call)))
  on('POST /documents/forms/requests/{id}/cancel/', cancel)
  on('POST /documents/forms/requests/{id}/revise/', revise)
  on('POST /documents/forms/requests/{id}/link/', link)
  on('GET /documents/forms/requests/{id}/pdf/', document)
  on('GET /documents/forms/requests/{id}/registration/', (call) => {
    // A request without a submission gives undefined `fields`, which JSON leaves out.
    const { submission, revision } = requestOf(call)
    return { fields: submission?.answers, revision }
  })
  on('GET /documents/forms/members/', findMembers)
  on('GET /documents/forms/public/{token}/', show, { open: true })
  on('POST /documents/forms/public/{token}/', take, { open: true })
}
export default routes
