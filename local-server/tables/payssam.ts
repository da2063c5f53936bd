/*
 * Provides the sample connection and bills of the payment service, and works out what a cancelled
 * bill means for the payments. A bill and its payments are linked by `payssam_invoice_id`, which
 * the payments table sets from `INVOICED`. The bills are built after that from the payment rows,
 * so their lines agree with what was paid. `reviewOf` takes plain rows instead of a call, which
 * lets the sample bills use it while their own table is being made.
 */
import type { PayssamConnection, PayssamInvoice } from '../../src/api/payssam'
import type { Sample } from '../core/sample'
import type { Call } from '../core/server'
import { table } from '../core/store'
import { members } from './members'
import { chainOf, INVOICED, latest, payments, type PaymentRow } from './payments'

/** The music academy sends bills already; the dojang has stopped and can connect again. */
export const payssamConnections = table<PayssamConnection & { id: number }>(
  'payssam connections',
  (make) => {
    // One flag sets `requested`, `enabled`, `active`, the review status and the company name
    // together, so these fields can't contradict each other. `has_history` is true in both cases.
    const isConnected = make.center === 'B2'
    return [
      {
        id: 1,
        available: true,
        can_manage: true,
        requested: isConnected,
        enabled: isConnected,
        review_status: isConnected ? 'O' : '',
        active: isConnected,
        environment: 'sandbox',
        ...(isConnected && { company_name: '소리샘 음악학원' }),
        has_history: true,
      },
    ]
  },
  () => [
    {
      id: 1,
      available: true,
      can_manage: true,
      requested: false,
      enabled: false,
      review_status: '',
      active: false,
      environment: 'sandbox',
      has_history: false,
    },
  ],
)

export interface PayssamInvoiceRow extends PayssamInvoice {
  /** The billed member's key. */
  member: number
  /** Idempotency key of the request that has sent the bill. */
  request_key?: string
}

/**
 * Lesson 3 is billed as a pass of ten visits for 150,000, any other lesson as a period for 120,000
 * with the next payment 30 days ahead.
 */
const line = (make: Sample, lesson_id: number, lesson_title: string): PayssamInvoice['lines'][number] =>
  lesson_id === 3
    ? { lesson_id, lesson_title, amount: 150_000, payment_type: 'count', initial_count: 10 }
    : {
        lesson_id,
        lesson_title,
        amount: 120_000,
        payment_type: 'period',
        applied_start_date: make.day(),
        next_payment_date: make.day(30),
      }

/** Returns payments without those of cancelled bills, which can stay in the records until an employee settles them. */
export function keptPayments(call: Call) {
  // State 'C' alone decides here; `posting_status` does not matter, so a bill still in 'review'
  // already counts as cancelled.
  const cancelled = call.rows(payssamInvoices).rows.filter(({ state }) => state === 'C')
  const wentBack = new Set(cancelled.map(({ id }) => id))
  // Payments without a bill stay. Among the samples, those of bills 4 and 10 are left out, while
  // those of bill 3, in state 'F', remain.
  return call.rows(payments).rows.filter(({ payssam_invoice_id: bill }) => !bill || !wentBack.has(bill))
}

/**
 * Returns the remaining visits of each lesson after the bill's payment is removed. If the lesson has another pass, an employee
 * has to enter them.
 */
export function reviewOf(rows: PaymentRow[], invoice: number) {
  // The bill's own rows must go before `latest` runs. Otherwise the payment to be removed could
  // itself be the newest of its chain and hide the one that takes its place.
  const staying = latest(
    rows.filter(({ payssam_invoice_id }) => payssam_invoice_id !== invoice),
    chainOf,
  )
  return rows
    .filter(({ payssam_invoice_id }) => payssam_invoice_id === invoice)
    .map((row) => {
      // `chainOf` returns a new array each time, so `===` on the arrays would never match. As
      // text, member 31 with lesson 2 becomes '31,2,false' on both sides.
      const last = staying.find((other) => String(chainOf(other)) === String(chainOf(row)))
      // A chain can mix periods and passes, so both types are checked. If a pass is removed and
      // the newest staying payment is a pass with 4 visits, `requires_remaining` is true and
      // `target_remaining` is 4. If nothing stays, they are false and 0.
      return {
        lesson_id: Number(row.lesson_id),
        lesson_title: String(row.lesson_title),
        requires_remaining: row.payment_type === 'count' && last?.payment_type === 'count',
        target_remaining: Number(last?.remaining_count ?? 0),
      }
    })
}

/** Sample bills in every state. The payments of paid ones are in the table of payments. */
export const payssamInvoices = table<PayssamInvoiceRow>('payssam invoices', (make) => {
  const people = new Map(make.rows(members).rows.map((member) => [member.id, member]))
  // Makes one bill from defaults, with `more` replacing single fields. Its lines come from the
  // payments that carry this id, or are one line for lesson 2 if there are none.
  const invoice = (id: number, member: number, more: Partial<PayssamInvoiceRow> = {}): PayssamInvoiceRow => {
    const paid = make.rows(payments).rows.filter((row) => row.payssam_invoice_id === id)
    const lines = paid.length
      ? paid.map(({ lesson_id, lesson_title, amount, payment_type, ...terms }) => ({
          lesson_id: Number(lesson_id),
          lesson_title: String(lesson_title),
          amount: Number(amount),
          payment_type,
          applied_start_date: terms.applied_start_date,
          next_payment_date: terms.next_payment_date,
          initial_count: terms.initial_count,
        }))
      : [line(make, 2, '초등부')]
    // The bill's id is also its age in days. `id % 9` keeps the hour to one digit after the '0':
    // bill 3 is from 03:20, bill 10 from 01:20.
    const created_at = `${make.day(-id)}T0${id % 9}:20:00Z`
    // `amount` stands after `...more` so that the total follows the lines in use. Bill 1 replaces
    // its lines and gets 120,000 + 150,000 + 45,000 = 315,000.
    return {
      id,
      member,
      member_name: people.get(member)?.name ?? '',
      product_name: '수업료',
      state: 'W',
      posting_status: 'pending',
      environment: 'sandbox',
      connection_enabled: true,
      bill_id: `PS2026${String(id).padStart(8, '0')}`,
      phone: '010-2954-8813',
      created_at,
      lines,
      operations: [{ action: 'send', status: 'success', created_at }],
      cancellation_review: null,
      ...more,
      amount: (more.lines ?? lines).reduce((sum, { amount }) => sum + amount, 0),
    }
  }
  // Looks up `INVOICED` in reverse, from bill to member: `payerOf(3)` is 26. An id that is not in
  // it gives NaN, and the bill would have no member name.
  const payerOf = (id: number) =>
    Number(Object.keys(INVOICED).find((member) => INVOICED[Number(member)] === id))
  const paid = { checked_at: `${make.day(-1)}T01:00:00Z`, approval_number: '30412277' }
  const single = { lesson_id: 5, lesson_title: '성인반', amount: 45_000, payment_type: 'one_time' } as const

  // The ids 3, 4, 9 and 10 must stay equal to the values in `INVOICED`, because the payments refer
  // to them. Bill 5 has no payment row, which fits its 'reversed' status.
  return [
    invoice(1, 5, {
      product_name:
        '3월 수업료와 승급 심사비, 여름 캠프 참가비를 함께 보내 드립니다. 문의는 데스크로 해 주세요.',
      lines: [line(make, 2, '초등부'), line(make, 3, '품새반'), single],
      memo: '형제 할인을 적용했습니다.\n다음 달부터는 두 번에 나누어 냅니다.',
    }),
    invoice(2, 6, { state: 'draft', operations: [] }),
    invoice(3, payerOf(3), { ...paid, state: 'F', posting_status: 'posted' }),
    invoice(4, payerOf(4), {
      ...paid,
      state: 'C',
      posting_status: 'review',
      cancellation_review: { revision: 1, rows: reviewOf(make.rows(payments).rows, 4) },
    }),
    invoice(5, 8, { ...paid, state: 'C', posting_status: 'reversed', environment: 'live' }),
    invoice(6, 10, {
      state: 'D',
      operations: [
        { action: 'destroy', status: 'success', created_at: `${make.day(-2)}T03:00:00Z` },
        { action: 'resend', status: 'reconciled', created_at: `${make.day(-3)}T03:00:00Z` },
        { action: 'send', status: 'success', created_at: `${make.day(-6)}T03:00:00Z` },
      ],
    }),
    invoice(7, 11, {
      state: 'unknown',
      issue: '결제선생에서 발송 결과를 받지 못했습니다.',
      operations: [{ action: 'send', status: 'unknown', created_at: `${make.day(-7)}T07:20:00Z` }],
    }),
    invoice(8, 13, {
      state: 'failed',
      issue: '수신번호가 카카오톡에 등록되어 있지 않습니다.',
      operations: [{ action: 'send', status: 'failed', created_at: `${make.day(-8)}T08:20:00Z` }],
    }),
    invoice(9, payerOf(9), { ...paid, state: 'F', posting_status: 'posted', environment: 'live' }),
    invoice(10, payerOf(10), {
      ...paid,
      state: 'C',
      posting_status: 'review',
      cancellation_review: { revision: 1, rows: reviewOf(make.rows(payments).rows, 10) },
    }),
  ]
})
