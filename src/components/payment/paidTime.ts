import { inPaymentOrder } from '@/api/paymentOrder'
import {
  moveNextPaymentDate,
  suggestNextPaymentDate,
  type PaymentItem,
  type PaymentType,
} from '@/api/payments'
import { dayOf, daysBetween, daysLater, todayInSeoul } from '@/utils/dates'

/** Days for which a lesson is paid. `next` is the first day after them, on which the next payment is due. */
interface Term {
  start: string
  next: string
}
/** A new payment for a lesson. Missing values are suggested. */
interface NewPayment {
  lesson_id: unknown
  payment_type?: PaymentType
  applied_start_date?: string
  next_payment_date?: string
  count_validity_date?: string
  /** The dates of a stored payment, which may be moved to this lesson from another one. */
  recorded?: { applied_start_date?: string; next_payment_date?: string }
}

/** A reason to ask whether a new payment is right. */
export type Doubt = 'endsBeforePaid' | 'endsBeforePayment' | 'isOver' | 'shortensPass' | 'revivesPass'

/**
 * Returns what a member has paid for a lesson, and what the next payment for it should be for. `day`: date on which the new
 * payment was received. `id`: id of a stored payment; of two on the same day, the higher one came later. The order in which the
 * earlier payments came doesn't matter: a paid month stays paid when a missing month before it is paid later.
 */
export function paidTime(
  payments: PaymentItem[],
  payment: NewPayment,
  { today = todayInSeoul(), day = today, id }: { today?: string; day?: string; id?: string } = {},
) {
  const items = inPaymentOrder(payments).filter(
    ({ lesson_id, payment_type }) =>
      String(lesson_id) === String(payment.lesson_id) && payment_type !== 'one_time',
  )
  const terms = paidTerms(items)
  const until = latest(...terms.map(({ next }) => next))
  const pass = items.findLast(({ payment_type }) => payment_type === 'count')
  // Nothing is owed for days before the last pass: the member has used its visits instead.
  const owed = owedFrom(paidTerms(pass ? items.slice(items.indexOf(pass)) : items), day)
  const { applied_start_date: first = '', next_payment_date: end = '' } = payment.recorded ?? {}
  const moved = first && movedStart(terms, { start: first, next: end }, day)
  const start = payment.applied_start_date ?? (moved || latest(until, day))
  const last = items.at(-1)
  const lastDay = dayOf(last?.actual_payment_date)
  const isEarlierRecord = Number(id) < Number(last?.payment_record_id)
  const isLatest = day > lastDay || (day === lastDay && !isEarlierRecord)
  const next = payment.next_payment_date ?? (keptEnd() || dueAfter(terms, start, isLatest))
  // If no type is given, a payment with a start date is for a period; any other has the type of the last payment.
  const usualKind = payment.applied_start_date === undefined ? last?.payment_type : undefined
  const kind = payment.payment_type ?? usualKind ?? 'period'
  const visits = { left: Number(pass?.remaining_count ?? 0), until: dayOf(pass?.count_validity_date) }
  return {
    /** The first day after all paid ones; empty if nothing was paid for a period. */
    until,
    isPaidToday: terms.some((term) => term.start <= today && today < term.next),
    /** The first day for which money may be owed; empty if there is none. */
    owedFrom: owed,
    /** Visits left, and the last day to use them; empty without a limit. */
    visits,
    last,
    kind,
    start,
    next,
    doubt: kind === 'count' ? passDoubt() : kind === 'period' ? termDoubt() : undefined,
  }

  /** Returns the end of a stored payment, or '' if it is for one month. Three months stay three, also if they begin on another day. */
  function keptEnd() {
    if (!first || !start || end === suggestNextPaymentDate(first)) return ''
    return moveNextPaymentDate(end, first, start)
  }

  function termDoubt(): Doubt | undefined {
    // Don't ask about a term that begins on the first unpaid day or follows the paid ones, even if it is recorded weeks later.
    if ([owed, until || day, moved].includes(start)) return undefined
    // The next payment date follows from the latest payment. One that was forgotten before it doesn't change it.
    if (!isLatest) return next < day ? 'endsBeforePayment' : undefined
    if (next < until) return 'endsBeforePaid'
    return next < today ? 'isOver' : undefined
  }

  /** Returns a warning if a new pass changes the last day for the visits left of earlier passes. */
  function passDoubt(): Doubt | undefined {
    if (visits.left <= 0) return undefined
    if (visits.until && visits.until < today) return 'revivesPass'
    const { count_validity_date: valid } = payment
    return valid && (!visits.until || valid < visits.until) ? 'shortensPass' : undefined
  }
}

/** Describes the visits left of earlier passes: "기존 잔여 20회(2027-06-30까지)". */
export const visitsText = ({ left, until }: ReturnType<typeof paidTime>['visits']) =>
  `기존 잔여 ${left}회${left && until ? `(${until}까지)` : ''}`

/** Visits of a pass that are used already. Below 0 if the visits left of an earlier pass were added to it. */
export const usedVisits = ({ initial_count, remaining_count }: Partial<PaymentItem>) =>
  Number(initial_count ?? 0) - Number(remaining_count ?? initial_count ?? 0)
export const tooFewVisits = (used: number) => `${used}회보다 적으면 잔여횟수가 모자랍니다.`

/** Returns the paid terms, the earliest first. */
function paidTerms(items: PaymentItem[]): Term[] {
  const terms: Term[] = []
  for (const { payment_type, applied_start_date, next_payment_date } of items) {
    const [start, next] = [dayOf(applied_start_date), dayOf(next_payment_date)]
    if (payment_type !== 'period' || start >= next) continue
    // A later payment that begins within an earlier term corrects its end. Otherwise a mistyped year would count as paid for ever.
    for (const term of terms) if (term.start < start && start < term.next) term.next = start
    terms.push({ start, next })
  }
  return terms.sort((one, other) => one.start.localeCompare(other.start))
}

const latest = (...days: string[]) => days.sort().at(-1) ?? ''

/** Fewer unpaid days than these aren't a missing month: the member has only paid late. */
const MISSING_DAYS = 21
/** Unpaid days between two payments count as a pause, not as a debt, if they ended more than this many days ago. */
const OWED_DAYS = 92

/**
 * Returns the first unpaid day: in a gap between two payments if one is long enough, else after the last payment. Empty if
 * nothing is unpaid before `day`.
 */
function owedFrom(paid: Term[], day: string) {
  let unpaid = paid[0]?.next ?? day
  for (const { start, next } of paid) {
    if (start >= daysLater(unpaid, MISSING_DAYS) && start > daysLater(day, -OWED_DAYS)) return unpaid
    unpaid = latest(unpaid, next)
  }
  return unpaid < day ? unpaid : ''
}

/**
 * Returns the day on which the next payment is due after a month that begins on `start`. If that month was missing, and the
 * following ones are already paid, returns the day after those: the list of due payments goes by the latest payment. A member who
 * pays on the 31st does so again after February. Returns '' while the start is empty.
 */
function dueAfter(paid: Term[], start: string, isLatest: boolean) {
  const due = suggestNextPaymentDate(start, paid.find(({ next }) => next === start)?.start)
  if (!due) return ''
  const isMissing =
    isLatest && paid.every((term) => term.next <= start || term.start >= daysLater(start, MISSING_DAYS))
  return isMissing ? firstUnpaid(paid, due) : due
}

/**
 * Returns the first day that a stored payment pays for after it is moved to another lesson. It keeps its own days, or pays for the
 * next unpaid ones if they are paid there. If days before them would be left out, it pays for the first unpaid ones since `day`,
 * when the money came.
 */
function movedStart(paid: Term[], { start: first, next: end }: Term, day: string) {
  const until = paid.findLast(({ start }) => start <= day)?.next ?? ''
  // Days left out before `first` would be free. Accept two, or up to 20 if the member returns after a pause and has paid early.
  const isReturn = until <= daysLater(day, -MISSING_DAYS)
  const leavesOut = until && first >= daysLater(latest(until, day), isReturn ? MISSING_DAYS : 3)
  // All months must fit in before the next paid days. The last one may overlap them by ten days, as after an early payment.
  const room = Math.max(MISSING_DAYS, (daysBetween(first, end) ?? 0) - 10)
  return firstUnpaid(paid, leavesOut ? day : first, room)
}

/** Returns the first day since `day` on which at least `room` unpaid days begin. */
function firstUnpaid(paid: Term[], day: string, room = MISSING_DAYS) {
  let unpaid = day
  for (const { start, next } of paid) if (start < daysLater(unpaid, room)) unpaid = latest(unpaid, next)
  return unpaid
}
