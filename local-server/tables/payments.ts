import type {
  PaymentAuditLogEntry,
  PaymentItem,
  PaymentItemValues,
  PaymentType,
} from '../../src/api/payments'
import { found } from '../core/errors'
import type { Sample } from '../core/sample'
import type { Call } from '../core/server'
import { table } from '../core/store'
import { accounts } from './accounts'
import { lessons } from './lessons'
import { members, type MemberRecord } from './members'

export interface PaymentRow extends PaymentItem {
  /** The member's key. */
  member: number
  payment_record_id: number
  /** The memo of the whole payment, which may have several items. */
  record_memo?: string | null
  /** The bill with which the payment was made. */
  payssam_invoice_id?: number
}

/**
 * Sample histories as type, lesson and days since the payment: none, changed types, used passes, single payments only, a long
 * history.
 */
const HISTORIES: [PaymentType, number, number][][] = [
  [],
  [
    ['period', 2, 12],
    ['period', 2, 42],
    ['count', 2, 73],
    ['period', 4, 12],
    ['one_time', 5, 12],
  ],
  [
    ['count', 3, 20],
    ['count', 1, 20],
    ['count', 3, 90],
    ['one_time', 4, 90],
  ],
  [
    ['one_time', 5, 8],
    ['one_time', 4, 200],
  ],
  Array.from({ length: 26 }, (_, month) => ['period', 2, 5 + month * 30]),
]
/**
 * Situations of members with an id from 16 on: `since` adds days to the age of their payments, and `left`
 * sets their remaining visits. So some payments are due soon or today, and others are overdue.
 */
const SITUATIONS = [
  { since: 0 },
  { since: 13, left: 3 },
  { since: 18, left: 0 },
  { since: 19, left: 1 },
  { since: 75, left: 10 },
] as const
const situationOf = (member: number): { since: number; left?: number } =>
  SITUATIONS[member < 16 ? 0 : Math.floor(member / 5) % SITUATIONS.length]!

const TERMS = {
  period: (make: Sample, ago: number) => ({
    applied_start_date: make.day(-ago),
    next_payment_date: make.day(30 - ago),
    alert_type: 'sms' as const,
    alert_before_days: 3,
  }),
  count: (make: Sample, ago: number, left = ago % 30 ? 10 : 4) => ({
    initial_count: 10,
    remaining_count: left,
    count_validity_date: ago % 30 ? make.day(90 - ago) : null,
    alert_type: 'kakao' as const,
    alert_before_days: 3,
    alert_when_remaining_count: 3,
  }),
  one_time: () => ({ alert_type: 'none' as const }),
}
/**
 * Returns a member's payments. They are for lessons that the member attends, except for the first members, whose payments tests
 * use.
 */
function historyOf({ id, lesson_schedules }: MemberRecord) {
  const history = HISTORIES[id % HISTORIES.length]!
  const attended = lesson_schedules.map(({ lesson_id }) => Number(lesson_id))
  if (id < 16 || !attended.length) return history
  const paid = [...new Set(history.map(([, lesson]) => lesson))]
  const others = attended.filter((lesson) => !paid.includes(lesson))
  const places = new Map(paid.map((lesson) => [lesson, attended.includes(lesson) ? lesson : others.shift()]))
  return history.flatMap(([type, lesson, days]): typeof history => {
    const place = type === 'one_time' ? lesson : places.get(lesson)
    return place ? [[type, place, days]] : []
  })
}
/** Members whose last payment came by an invoice. */
export const INVOICED: Record<number, number> = { 26: 3, 31: 4, 32: 10, 41: 9 }

export const payments = table<PaymentRow>('payments', (make) => {
  const titles = new Map(make.rows(lessons).rows.map(({ id, title }) => [id, title]))
  return make
    .rows(members)
    .rows.flatMap((member) =>
      historyOf(member).map((entry, _index, [newest]) => ({
        member,
        entry,
        isNewest: entry[2] === newest![2],
      })),
    )
    .map(({ member, entry: [payment_type, lesson_id, days], isNewest }, at) => {
      const { since, left } = situationOf(member.id)
      const ago = days + since
      return {
        id: at + 1,
        member: member.id,
        member_name: member.name,
        payment_type,
        lesson_id,
        lesson_title: titles.get(lesson_id),
        amount: make.pick([120_000, 150_000, 1_350_000]),
        actual_payment_date: make.day(-ago),
        payment_method: ['card', 'transfer', 'cash', 'etc', '지역화폐', null][(member.id + ago) % 6],
        payment_record_id: 1000 + member.id * 1000 - ago,
        payment_record_created_at: `${make.day(-ago)}T06:20:00Z`,
        record_memo: ago % 4 ? null : '할머니가 데스크에서 결제하셨습니다.',
        memo: '',
        ...TERMS[payment_type](make, ago, isNewest ? left : undefined),
        ...(isNewest && INVOICED[member.id] && { payssam_invoice_id: INVOICED[member.id] }),
      }
    })
})

const timeOf = (row: PaymentRow) =>
  [row.actual_payment_date?.slice(0, 10), row.payment_record_created_at].join()
const orderOf = (row: PaymentRow) => [timeOf(row), String(row.id).padStart(9, '0')].join()
export const newestFirst = (rows: PaymentRow[]) =>
  rows.toSorted((one, other) => timeOf(other).localeCompare(timeOf(one)))
/** Groups payments by what `chainOf` returns, such as member and lesson, and returns the latest of each group. */
export function latest(rows: PaymentRow[], chainOf: (row: PaymentRow) => unknown[]) {
  const last = new Map<string, PaymentRow>()
  for (const row of rows) {
    const chain = chainOf(row).join()
    const known = last.get(chain)
    if (!known || orderOf(row) > orderOf(known)) last.set(chain, row)
  }
  return [...last.values()]
}
/** Groups payments by member and lesson. One-time payments are a group of their own: they pay for no period or visits. */
export const chainOf = (row: PaymentRow) => [row.member, row.lesson_id, row.payment_type === 'one_time']

export const BY_BILL = '결제선생 청구서로 받은 납부입니다. 청구 내역에서 처리해 주세요.'
/** Returns a payment item as its own page receives it. */
export function shownItem(call: Call, row: PaymentRow) {
  const chain = String(chainOf(row))
  const rows = call.rows(payments).rows.filter((other) => String(chainOf(other)) === chain)
  const isLatest = latest(rows, chainOf)[0] === row
  return {
    ...row,
    can_edit_latest: isLatest && !row.payssam_invoice_id,
    can_delete_latest: isLatest && !row.payssam_invoice_id,
    latest_block_reason: row.payssam_invoice_id
      ? BY_BILL
      : isLatest
        ? ''
        : '이 수업에 더 최근의 납부가 있습니다.',
  }
}

/**
 * Returns a member's last payment for a number of visits to a lesson. It holds all remaining visits, also
 * those of earlier payments.
 */
export const lastPass = (call: Call, member: unknown, lesson: unknown) =>
  latest(
    call
      .rows(payments)
      .rows.filter(
        (row) =>
          row.payment_type === 'count' &&
          String(row.member) === String(member) &&
          String(row.lesson_id) === String(lesson),
      ),
    chainOf,
  )[0]
export const remainingCount = (call: Call, member: unknown, lesson: unknown) =>
  lastPass(call, member, lesson)?.remaining_count ?? 0

interface Receipt {
  member: unknown
  payment_method?: string | null
  actual_payment_date?: string | null
  memo?: string | null
  payssam_invoice_id?: number
}
/** Adds a payment with an item for each lesson. */
export function receive(call: Call, receipt: Receipt, items: Partial<PaymentItemValues>[]) {
  const records = call.rows(payments).rows.map(({ payment_record_id }) => payment_record_id)
  const payment_record_id = Math.max(1000, ...records) + 1
  const payment_record_created_at = call.world.now.toISOString()
  for (const item of items) addItem(call, { payment_record_id, payment_record_created_at }, receipt, item)
  return payment_record_id
}
/** Adds an item to a payment. New visits are added to the remaining ones. */
export function addItem(
  call: Call,
  record: Pick<PaymentRow, 'payment_record_id' | 'payment_record_created_at'>,
  receipt: Receipt,
  item: Partial<PaymentItemValues>,
) {
  const row = call.rows(payments).add({
    memo: '',
    ...record,
    ...rowValues(call, receipt, item),
    ...(item.payment_type === 'count' && {
      remaining_count:
        item.final_remaining_count ??
        remainingCount(call, receipt.member, item.lesson_id) + (item.initial_count ?? 0),
    }),
  } as PaymentRow)
  recordChange(call, row, 'created', null, 'created')
}
/**
 * Returns a row's values from a payment and one of its items. If the lesson was deleted, its title is taken from the row `before`
 * the change.
 */
export function rowValues(
  call: Call,
  { member, memo, ...receipt }: Receipt,
  { adjust_reason, final_remaining_count, ...item }: Partial<PaymentItemValues>,
  before?: PaymentRow,
) {
  const lesson = call.rows(lessons).rows.find(({ id }) => id === item.lesson_id)
  return {
    ...receipt,
    ...item,
    record_memo: memo,
    member: Number(member),
    member_name: call.rows(members).get(member).name,
    lesson_title: lesson?.title ?? found(before).lesson_title,
  }
}

/** One change of every kind that looks different on screen. */
export const paymentChanges = table<PaymentAuditLogEntry & { id: number }>('payment changes', (make) => {
  const rows = make.rows(payments).rows
  const CHANGES: [string, PaymentAuditLogEntry['old_value'], PaymentAuditLogEntry['new_value'], string?][] = [
    ['created', null, 'created'],
    ['amount', 150_000, '120000', '형제 할인을 적용했습니다.'],
    ['remaining_count', 4, 6, '잔여 보정: 휴관일에 차감된 횟수를 돌려드렸습니다.\n9월 3일과 5일 수업입니다.'],
    ['alert_type', 'none', 'kakao'],
    ['next_payment_date', make.day(-2), make.day(5)],
    ['payment_type', 'period', 'count'],
    ['is_paid', 'False', 'True'],
    ['payment_method', 'cash', 'card'],
    ['memo', null, '01029548813으로 영수증을 보냈습니다.'],
    ['count_validity_date', 'None', make.day(60)],
    ['deleted', 'deleted', null, '두 번 등록된 납부입니다.'],
  ]
  return CHANGES.map(([changed_field, old_value, new_value, note], at) => ({
    id: at + 1,
    member_name: rows[at * 3]?.member_name,
    changed_field,
    old_value,
    new_value,
    note,
    changed_by_name: at % 3 ? '이직원' : '김대표',
    changed_at: `${make.day(-at)}T0${at % 9}:12:30Z`,
  }))
})
type Value = PaymentAuditLogEntry['old_value']
export const recordChange = (
  call: Call,
  { member_name }: PaymentRow,
  changed_field: string,
  old_value: unknown,
  new_value: unknown,
  note = '',
) =>
  call.rows(paymentChanges).add({
    member_name,
    changed_field,
    old_value: old_value as Value,
    new_value: new_value as Value,
    note,
    // `undefined` if an outside service reports the payment: nobody is signed in then.
    changed_by_name: call.world.rows(accounts).rows.find(({ id }) => id === call.user)?.user_name,
    changed_at: call.world.now.toISOString(),
  })
