/*
 * Keeps lesson payments and their remaining visits, lists what is current or overdue, and notifies
 * members. A receipt has no row of its own: its items are payment rows that share a
 * `payment_record_id` and repeat the receipt's fields. Changing a receipt splits into changing,
 * removing or adding single items, and the routes for one item use the same functions, so visits
 * and the change log are handled alike. Removing a pass can hand visits back to the previous one.
 * The lists show only the latest payment of a series, since older ones are superseded.
 */
import { cardNumber } from '../../src/api/cardNumber'
import type { AlertAnswer, DelinquentEntry, PaymentListRow } from '../../src/api/payments'
import { daysBetween } from '../../src/utils/dates'
import { fail, found } from '../core/errors'
import type { Call, Subsystem } from '../core/server'
import { Table } from '../core/store'
import { settingsOf } from '../tables/centerSettings'
import { deliver, pushTo } from '../tables/messages'
import { members, type MemberRecord } from '../tables/members'
import {
  addItem,
  BY_BILL,
  chainOf,
  lastPass,
  latest,
  newestFirst,
  paymentChanges,
  payments,
  receive,
  recordChange,
  remainingCount,
  rowValues,
  shownItem,
  type PaymentRow,
} from '../tables/payments'
import { paymentTargets } from '../tables/paymentTargets'
import { paymentReport, paymentStatistics } from '../tables/paymentStatistics'
import { keptPayments, payssamInvoices } from '../tables/payssam'

const STATUSES: Record<string, string> = { active: '이용중', paused: '일시중지', ended: '이용종료' }

/**
 * Fails as not found when no row has this record number, so callers can rely on a first item.
 */
const itemsOf = (call: Call, record: unknown) => {
  const items = call.rows(payments).rows.filter((row) => String(row.payment_record_id) === String(record))
  found(items[0])
  return items
}

function readRecord(call: Call) {
  const items = itemsOf(call, call.id)
  // The shared fields are the same on each item, so the first one speaks for the receipt.
  const { member, payment_method, actual_payment_date, record_memo } = items[0]!
  const payment_details = items.map((row) => shownItem(call, row))
  return { member, payment_method, actual_payment_date, memo: record_memo ?? null, payment_details }
}

/** Changes a payment to match the sent items. Items are matched by their lesson; missing ones are removed. */
function changeRecord(call: Call) {
  const { lesson_items, ...receipt } = call.body
  const before = itemsOf(call, call.id)
  // A single item that belongs to an invoice blocks the change of the whole receipt.
  if (before.some(({ payssam_invoice_id }) => payssam_invoice_id)) fail(409, BY_BILL)
  const { payment_record_id, payment_record_created_at } = before[0]!
  // With stored lessons 1 and 2 and sent lessons 2 and 3, lesson 1 is removed here; below, 2 is
  // changed and 3 is added under the same record number and creation time. `before` is a separate
  // array, so removing rows doesn't upset the loops.
  for (const row of before)
    if (!lesson_items.some(({ lesson_id }: PaymentRow) => lesson_id === row.lesson_id)) removeItem(call, row)
  for (const item of lesson_items) {
    const row = before.find(({ lesson_id }) => lesson_id === item.lesson_id)
    if (row) {
      const values = rowValues(call, receipt, item, row)
      changeItem(call, row, values, item.final_remaining_count, item.adjust_reason)
    } else addItem(call, { payment_record_id, payment_record_created_at }, receipt, item)
  }
}

/**
 * Fields whose changes are logged. `remaining_count` is missing because `changeItem` logs it
 * separately, and only when it was corrected by hand.
 */
const LOGGED = ['amount', 'payment_type', 'payment_method', 'memo', 'applied_start_date', 'next_payment_date']
LOGGED.push('initial_count', 'count_validity_date', 'alert_type', 'alert_before_days')

function changeItem(
  call: Call,
  row: PaymentRow,
  values: Partial<PaymentRow>,
  corrected?: number | null,
  note = '',
) {
  // A copy is needed because the row is overwritten before the old and new values are compared for
  // the log.
  const before: Record<string, unknown> = { ...row }
  // Only the difference in bought visits is applied, so used visits stay used: a pass raised from
  // 10 to 12 with 7 left has 9 left afterwards.
  const bought = Number(values.initial_count ?? 0) - Number(row.initial_count ?? 0)
  // An item that was changed to a pass has no remaining visits yet: add the new ones to those of the
  // previous pass.
  const left = row.remaining_count ?? remainingCount(call, row.member, row.lesson_id)
  // A corrected number replaces the calculated one, even if it is 0. Without an `initial_count` in
  // the values the item doesn't count visits, and the remainder becomes null.
  const remaining_count = values.initial_count == null ? null : (corrected ?? left + bought)
  Object.assign(row, values, { remaining_count })
  for (const [field, value] of Object.entries(values))
    if (LOGGED.includes(field) && (value || null) !== (before[field] || null))
      recordChange(call, row, field, before[field], value)
  if (corrected != null && corrected !== before.remaining_count)
    recordChange(call, row, 'remaining_count', before.remaining_count, corrected, `잔여 보정: ${note}`)
}

function removeItem(call: Call, row: PaymentRow) {
  // This is what would remain without the payment. With 12 left on a pass of 10, 2 came from
  // before and are handed back. With 7 left of 10 the result is -3: visits were used, so deleting
  // is refused. Items without visits give 0 and pass.
  const left = Number(row.remaining_count ?? 0) - Number(row.initial_count ?? 0)
  if (left < 0) fail(409, '이미 사용한 횟수가 있어 삭제할 수 없습니다.')
  // Has to be found out before the removal, as `lastPass` then no longer sees this row. Deleting
  // an older pass must not change the visits of the current one.
  const wasLast = lastPass(call, row.member, row.lesson_id) === row
  call.rows(payments).remove(row.id)
  // The previous pass gets the remaining visits, without those that the deleted payment has added.
  const before = wasLast && lastPass(call, row.member, row.lesson_id)
  if (before) before.remaining_count = left
  recordChange(call, row, 'deleted', 'deleted', null)
}

const membersByKey = (call: Call) => new Map(call.rows(members).rows.map((member) => [member.id, member]))

/** Returns the last payment of one type for each member and lesson, without former members. */
function listRows(call: Call) {
  const type = call.query.get('payment_type') || 'period'
  const people = membersByKey(call)
  const states = new Map(call.rows(payssamInvoices).rows.map(({ id, state }) => [id, state]))
  // The type is filtered before the latest row is chosen, so a member who has both a period
  // payment and a pass for one lesson appears in each list. A payment whose member no longer
  // exists stays, as its status is undefined.
  const rows = call
    .rows(payments)
    .rows.filter((row) => row.payment_type === type && people.get(row.member)?.status !== '이용종료')
  const shown = latest(rows, ({ member, lesson_id }) => [member, lesson_id]).map((row) =>
    listRow(row, people.get(row.member), states.get(row.payssam_invoice_id ?? 0)),
  )
  return new Table(shown).page(call.query, { search: ['member_name', 'member_id', 'lesson_title'] })
}
/**
 * Without a member, the name stored on the payment is used and the other personal fields stay
 * undefined.
 */
function listRow(row: PaymentRow, member?: MemberRecord, payssam_state?: string) {
  return {
    id: row.id,
    member_pk: row.member,
    member_id: member?.member_id ?? cardNumber(''),
    member_name: member?.name ?? row.member_name,
    member_status: member?.status,
    member_tel: member?.tel,
    member_photo_url: member?.photo_url,
    lesson_id: row.lesson_id,
    lesson_title: row.lesson_title,
    payment_detail_id: row.id,
    payment_record_id: row.payment_record_id,
    payment_type: row.payment_type,
    total_amount: row.amount,
    actual_payment_date: row.actual_payment_date,
    applied_start_date: row.applied_start_date,
    next_payment_date: row.next_payment_date,
    count_validity_date: row.count_validity_date,
    initial_count: row.initial_count,
    remaining_count: row.remaining_count,
    payssam_invoice_id: row.payssam_invoice_id,
    payssam_state,
  } satisfies PaymentListRow & { id: number }
}

/** Returns members whose last payment has expired, and members with at most three visits left. */
function listDelinquent(call: Call) {
  const { today } = call.world
  const people = membersByKey(call)
  const status = call.query.get('member_status') || 'active'
  // Accepting undefined keeps payments whose member is missing from the table.
  const isWanted = ({ member }: PaymentRow) =>
    [STATUSES[status], undefined].includes(people.get(member)?.status)
  // A date equal to today gives 0 and isn't over yet; a missing date never is.
  const isOver = (day?: string | null) => !!day && (daysBetween(today, day) ?? 0) < 0
  // Low and expired exclude each other: a pass with 2 visits is low while it is valid and expired
  // once its date has passed.
  const isLow = (row: PaymentRow) =>
    row.payment_type === 'count' &&
    !isOver(row.count_validity_date) &&
    [1, 2, 3].includes(Number(row.remaining_count))
  // A missing remainder counts as 1, so such a pass can expire only by its date.
  const isExpired = (row: PaymentRow) =>
    row.payment_type === 'count'
      ? isOver(row.count_validity_date) || Number(row.remaining_count ?? 1) <= 0
      : row.payment_type === 'period' && isOver(row.next_payment_date)

  // Choosing the latest row must come before the filters; otherwise an old expired payment would
  // show up although a newer one has replaced it.
  const due = latest(call.rows(payments).rows, chainOf)
    .filter((row) => status === 'all' || isWanted(row))
    .filter((row) => isLow(row) || isExpired(row))
  const type = call.query.get('payment_type') || 'period'
  const shown = due
    .filter((row) => row.payment_type === type)
    .map((row) => {
      const { total_amount, ...values } = listRow(row, people.get(row.member))
      const end_day = people.get(row.member)?.end_day
      const entry = { ...values, end_day, amount: total_amount, photo_url: values.member_photo_url }
      return entry satisfies DelinquentEntry
    })
  const page = new Table(shown).page(call.query, { search: ['member_name', 'member_id', 'lesson_title'] })
  // Counted before the type filter, search and paging, so the number is the same whichever list is
  // open.
  return { ...page, low_count: due.filter(isLow).length }
}

/** Notifies a member of a payment. Returns whether the message was sent, or the reason why not. */
function tell(call: Call, { member: key, lesson_title }: PaymentRow, words: string): AlertAnswer {
  const { name, tel, payment_alert_type } = call.rows(members).get(key)
  // The member's own choice comes first; the center's setting applies only if there is none.
  const send_type = payment_alert_type || settingsOf(call.world, call.center).payment_alert_type
  const message = `${lesson_title} ${words}`
  const skipped = (why: string) => ({ success: false, skipped: true, message: why })
  if (send_type === 'none') return skipped('납부 알림을 보내지 않도록 설정되어 있습니다.')
  // Push is handled before the phone number is checked, so a member without one can still be
  // reached this way.
  if (send_type === 'push') {
    pushTo(call, key, 'payment', message)
    return { success: true }
  }
  if (!tel) return skipped('등록된 연락처가 없어 알림을 보내지 않았습니다.')
  const { success, problem } = deliver(call.world, call.center, {
    send_type,
    alert_type: 'payment',
    member_name: name,
    phone_number: tel,
    message,
  })
  return { success, ...(problem && { message: problem }) }
}

const routes: Subsystem = (on) => {
  on('GET /payment/details/by-member/{id}/', (call) =>
    newestFirst(call.rows(payments).rows.filter(({ member }) => String(member) === call.id)),
  )
  on('GET /payment/details/{id}/', (call) => shownItem(call, call.rows(payments).get(call.id)))
  on('PATCH /payment/details/{id}/', (call) => changeItem(call, call.rows(payments).get(call.id), call.body))
  on('DELETE /payment/details/{id}/', (call) => removeItem(call, call.rows(payments).get(call.id)))

  on('GET /payment/records/', listRows)
  on('POST /payment/records/create/', (call) => {
    const { lesson_items, ...receipt } = call.body
    return { id: receive(call, receipt, lesson_items) }
  })
  on('GET /payment/records/{id}/', readRecord)
  on('PUT /payment/records/{id}/', changeRecord)
  on('GET /payment/latest-count-remaining/', (call) => ({
    remaining_count: remainingCount(call, call.query.get('member_id'), call.query.get('lesson_id')),
  }))

  on('GET /payment/delinquent/', listDelinquent)
  on('GET /payment/dashboard/', (call) => {
    const rows = keptPayments(call)
    const month = call.query.get('report_month')
    if (month) return paymentReport(rows, call.world.today, month)
    const statistics = paymentStatistics(rows, call.world.today)
    // The targets are included unless the request explicitly turns them off with 0.
    return call.query.get('include_targets') === '0'
      ? statistics
      : { ...statistics, payment_targets: paymentTargets(call) }
  })
  on('GET /payment/audit-logs/', (call) => ({ results: call.rows(paymentChanges).rows }))

  on('POST /notification/send-warning/', (call) => {
    const item = call.rows(payments).get(call.body.payment_detail_id)
    return tell(call, item, '수업료 납부를 부탁드립니다.')
  })
  on('POST /notification/send-payment-complete/', (call) => {
    // A receipt with several items causes one message, which names the lesson of the first item.
    const [item] = itemsOf(call, call.body.payment_record_id)
    // Any reason or problem moves out of the result into `detail`, which is empty when there is
    // none.
    const { message: detail = '', ...result } = tell(call, item!, '수업료가 납부되었습니다.')
    return { result, detail }
  })
}
export default routes
