/*
 * Keeps a centre's bills at the payment service and moves each through its states. A bill starts
 * as 'W' with its lines and total copied in; changeInvoice then acts on it, while the outside page
 * plays the guardian who pays or the service that cancels. Paying creates payments through
 * receive, and cancelling finds them again by payssam_invoice_id. If a cancelled bill needs
 * remaining counts, its payments stay until resolve_cancel brings them with the right revision.
 * The connection row decides whether bills can be created at all.
 */
import { formatPhoneNumber } from '../../src/utils/phone'
import { fail } from '../core/errors'
import { outsidePage } from '../core/outsidePage'
import type { Call, Subsystem } from '../core/server'
import { members } from '../tables/members'
import { lessons } from '../tables/lessons'
import { latest, payments, receive, recordChange, chainOf } from '../tables/payments'
import { payssamConnections, payssamInvoices, reviewOf, type PayssamInvoiceRow } from '../tables/payssam'

const shown = ({ member, request_key, ...invoice }: PayssamInvoiceRow) => invoice

function listInvoices(call: Call) {
  const { rows } = call.rows(payssamInvoices)
  const key = call.query.get('request_key')
  // A lookup by request_key answers with a bare results list and no page data. A key without a
  // bill gives an empty list, not an error.
  if (key) return { results: rows.filter(({ request_key }) => request_key === key).map(shown) }
  return call.rows(payssamInvoices).page(call.query, { view: shown })
}

function createInvoice(call: Call) {
  const { lesson_items, phone, product_name, memo, request_key } = call.body
  const member = call.rows(members).get(call.body.member)
  const { environment, active } = call.rows(payssamConnections).get(1)
  // This comes before bills.add, so a centre whose connection isn't active gets no bill row.
  if (!active) fail(400, '결제선생 연동을 확인해 주세요.')
  const created_at = call.world.now.toISOString()
  // Each line takes a copy of the lesson's title, so renaming the lesson later doesn't change the
  // bill.
  const lines = lesson_items.map(({ lesson_id, ...item }: PayssamInvoiceRow['lines'][number]) => {
    const { title: lesson_title } = call.rows(lessons).get(lesson_id)
    return { ...item, lesson_id, lesson_title }
  })
  const bills = call.rows(payssamInvoices)
  // The amount is the sum of the lines: 120000 and 30000 give 150000, and no lines give 0. The
  // bill number counts the rows before this one is added, so with 11 bills in the table it ends in
  // 0012.
  const { id } = bills.add({
    member: member.id,
    member_name: member.name,
    amount: lines.reduce((sum: number, { amount }: { amount: number }) => sum + amount, 0),
    product_name,
    state: 'W',
    posting_status: 'pending',
    environment,
    connection_enabled: true,
    // Guardians quote this number when they ask about a bill, so it is unique.
    bill_id: `PS${call.world.today.replaceAll('-', '')}${String(bills.rows.length + 1).padStart(4, '0')}`,
    phone: formatPhoneNumber(phone),
    memo,
    created_at,
    lines,
    operations: [{ action: 'send', status: 'success', created_at }],
    cancellation_review: null,
    request_key,
  })
  return { id }
}

/** Records the payment of a bill that a guardian has paid. */
function post(call: Call, invoice: PayssamInvoiceRow) {
  // Only a waiting bill is paid. As the state becomes 'F' below, a second call can't record the
  // payment twice.
  if (invoice.state !== 'W') return
  const receipt = {
    member: invoice.member,
    payment_method: 'card',
    actual_payment_date: call.world.today,
    memo: invoice.memo,
    payssam_invoice_id: invoice.id,
  }
  // The title was copied for the bill only, so it is dropped before the lines become payment
  // items.
  receive(
    call,
    receipt,
    invoice.lines.map(({ lesson_title, ...item }) => ({ ...item, alert_type: 'none' })),
  )
  const checked_at = call.world.now.toISOString()
  Object.assign(invoice, { state: 'F', posting_status: 'posted', approval_number: '30418821', checked_at })
}

/** Cancels a bill and deletes its payment. If it paid for visits, employees may first have to enter how many are left. */
function cancel(call: Call, invoice: PayssamInvoiceRow) {
  // The state isn't checked here. Both callers do it first: changeInvoice through STATE_FOR, and
  // showBills by testing for 'F'.
  invoice.state = 'C'
  // The review is read while the payments still exist, because takeBack removes them.
  const review = reviewOf(call.rows(payments).rows, invoice.id)
  const needsReview = review.some(({ requires_remaining }) => requires_remaining)
  invoice.posting_status = needsReview ? 'review' : 'reversed'
  // The client must send this revision back with resolve_cancel. Until then the payments stay in
  // the table.
  invoice.cancellation_review = needsReview ? { revision: 1, rows: review } : null
  if (!needsReview) takeBack(call, invoice)
}

function takeBack(call: Call, invoice: PayssamInvoiceRow) {
  const table = call.rows(payments)
  // A bill with several lines can have several payments. Each one is removed and leaves its own
  // change record.
  for (const row of table.rows.filter(({ payssam_invoice_id }) => payssam_invoice_id === invoice.id)) {
    table.remove(row.id)
    recordChange(call, row, 'deleted', 'deleted', null, '결제선생 결제 취소')
  }
}

function resolve(call: Call, invoice: PayssamInvoiceRow) {
  const { revision, note, remaining_counts } = call.body
  // Without an open review the left side is undefined, so a request that sends a revision fails
  // here too. That stops a second resolve after the first has cleared the review.
  if (invoice.cancellation_review?.revision !== revision)
    fail(409, '다른 곳에서 수납 내역이 변경되었습니다. 다시 확인해 주세요.')
  // The cancelled payments must go first. Otherwise the search below could pick one of them
  // instead of the payment that remains.
  takeBack(call, invoice)
  for (const [lesson, count] of Object.entries(remaining_counts)) {
    // Object.entries gives lesson ids as text, so the row's id is turned into text as well.
    const passes = call
      .rows(payments)
      .rows.filter((row) => row.member === invoice.member && String(row.lesson_id) === lesson)
    const [row] = latest(passes, chainOf)
    if (!row) continue
    // The change is recorded before the assignment because it needs the old count.
    recordChange(call, row, 'remaining_count', row.remaining_count, count, `잔여 보정: ${note}`)
    row.remaining_count = Number(count)
  }
  Object.assign(invoice, { posting_status: 'reversed', cancellation_review: null })
}

/** State that a bill must have for each action. */
const STATE_FOR: Record<string, string> = { send: 'draft', resend: 'W', destroy: 'W', cancel: 'F' }

function changeInvoice(call: Call) {
  const invoice = call.rows(payssamInvoices).get(call.id)
  const { action } = call.body
  // Actions that STATE_FOR doesn't list, such as refresh, compare the state with itself and pass.
  // A cancel on a bill in 'W' compares 'F' with 'W' and fails.
  if ((STATE_FOR[action] ?? invoice.state) !== invoice.state)
    fail(409, '그사이 청구서 상태가 바뀌었습니다. 현재 상태를 확인해 주세요.')
  const now = call.world.now.toISOString()
  if (action === 'refresh') {
    invoice.checked_at = now
    if (invoice.state === 'unknown') Object.assign(invoice, { state: 'W', issue: null })
    return shown(invoice)
  }
  // The other actions are put at the front of operations, so the newest comes first. Resolving a
  // cancellation adds no entry.
  if (action === 'resolve_cancel') resolve(call, invoice)
  else invoice.operations.unshift({ action, status: 'success', created_at: now })
  if (action === 'send') invoice.state = 'W'
  if (action === 'destroy') invoice.state = 'D'
  if (action === 'cancel') cancel(call, invoice)
  return shown(invoice)
}

/** Returns the request with a centre. The payment service's own requests name none. */
const inCenter = (call: Call, center: string): Call =>
  Object.defineProperty(Object.create(call), 'center', { value: center })

/** A page on which a developer pays bills as a guardian, or cancels payments as the service. */
function showBills(outside: Call) {
  // The derived call overrides the centre and inherits the rest of the request, so the helpers
  // below work as they do for the app's own requests.
  const call = inCenter(outside, outside.query.get('center')!)
  const { rows } = call.rows(payssamInvoices)
  const chosen = rows.find(({ id }) => String(id) === call.query.get('bill'))
  // The link carries only the centre and the bill, so the bill's present state picks the action.
  if (chosen?.state === 'W') post(call, chosen)
  else if (chosen?.state === 'F') cancel(call, chosen)
  // The links are built after the action, so a bill that was paid just now is already offered for
  // cancelling.
  const links = rows
    .filter(({ state }) => ['W', 'F'].includes(state))
    .map(({ id, state, member_name, amount }) => [
      `${member_name} ${amount.toLocaleString()}원 ${state === 'W' ? '결제하기' : '결제 취소'}`,
      `?${new URLSearchParams({ center: call.center, bill: String(id) })}`,
    ])
  return outsidePage('결제선생 청구서', '받은 청구서를 결제하거나 취소합니다.', Object.fromEntries(links))
}

export default ((on) => {
  on('GET /payment/payssam/balance/', ({ center }) => ({
    balance: 15_300,
    charge_url: `https://payssam.invalid/point/?center=${encodeURIComponent(center)}`,
  }))
  on('GET /payment/payssam/connection/', (call) => call.rows(payssamConnections).get(1))
  on('POST /payment/payssam/connection/', (call) => {
    const connection = call.rows(payssamConnections).get(1)
    const { action } = call.body
    if (action === 'disconnect') Object.assign(connection, { enabled: false, active: false })
    if (action !== 'apply') return connection
    // Applying doesn't touch active. The business page sets that with the review result, and
    // createInvoice depends on it.
    Object.assign(connection, { requested: true, enabled: true, review_status: 'W' })
    const address = `/api/payssam/business/?center=${encodeURIComponent(call.center)}`
    return { url: new URL(address, call.http.req.url).href }
  })
  on('GET /payment/payssam/invoices/', listInvoices)
  on('POST /payment/payssam/invoices/', createInvoice)
  on('GET /payment/payssam/invoices/{id}/', (call) => shown(call.rows(payssamInvoices).get(call.id)))
  on('POST /payment/payssam/invoices/{id}/', changeInvoice)

  on('GET /payssam/bills/', showBills, { open: true })

  on(
    'GET /payssam/business/',
    ({ world, query }) => {
      const center = query.get('center')!
      const connection = world.rows(payssamConnections, center).get(1)
      const review_status = query.get('review')
      // Without a review parameter the page only shows the status. With one, active is worked out
      // anew: 'O' turns it on, and a later 'S' turns it off again.
      if (review_status)
        Object.assign(connection, {
          review_status,
          active: review_status === 'O',
          company_name: '한빛 태권도',
        })
      const to = (review: string) => `?${new URLSearchParams({ center, review })}`
      return outsidePage('결제선생 사업장', `심사 상태: ${connection.review_status}`, {
        '심사 요청': to('P'),
        '보완 요청 받기': to('S'),
        '심사 승인': to('O'),
        '보낸 청구서': `/api/payssam/bills/?${new URLSearchParams({ center })}`,
        '창 닫기': 'javascript:close()',
      })
    },
    { open: true },
  )
}) satisfies Subsystem
