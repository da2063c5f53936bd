import { inPaymentOrder } from '@/api/paymentOrder'
import { suggestNextPaymentDate, type PaymentItem } from '@/api/payments'
import { dayOf, daysLater } from '@/utils/dates'

/** Days for which a lesson is paid. `next` is the first day after them, on which the next payment is due. */
export interface Term {
  start: string
  next: string
}

/**
 * The terms for which a lesson is paid, the earliest first. All that is said or suggested about paid time is worked out from this list.
 * So the order in which the money came doesn't matter: a paid month stays paid when a missing month before it is paid later. Visits and
 * single payments pay for no days.
 */
export function paidTerms(payments: PaymentItem[], lesson: unknown): Term[] {
  const terms: Term[] = []
  for (const item of inPaymentOrder(payments)) {
    const [start, next] = [dayOf(item.applied_start_date), dayOf(item.next_payment_date)]
    const isForDays = item.payment_type === 'period' && start < next
    if (!isForDays || String(item.lesson_id) !== String(lesson)) continue
    // A later payment that begins within an earlier term corrects its end. Otherwise a mistyped year would count as paid for ever.
    for (const term of terms) if (term.start < start && start < term.next) term.next = start
    terms.push({ start, next })
  }
  return terms.sort((one, other) => one.start.localeCompare(other.start))
}

const latest = (...days: string[]) => days.sort().at(-1) ?? ''

/** The first day after all that is paid; empty if nothing ever was. */
export const paidUntil = (paid: Term[]) => latest(...paid.map(({ next }) => next))

export const isPaidOn = (paid: Term[], day: string) =>
  paid.some(({ start, next }) => start <= day && day < next)

/** A gap that ended longer ago was a pause. */
const OWED_DAYS = 92
/**
 * The first day for which money may be owed: that of a whole month that is missing between two terms, else the first unpaid day before
 * `day`. Empty if there is none. Some days between two terms don't count: the member has only paid late.
 */
export function owedFrom(paid: Term[], day: string): string {
  let unpaid = paid[0]?.next ?? day
  for (const { start, next } of paid) {
    if (start >= suggestNextPaymentDate(unpaid) && start > daysLater(day, -OWED_DAYS)) return unpaid
    unpaid = latest(unpaid, next)
  }
  return unpaid < day ? unpaid : ''
}

/**
 * Where a payment's term begins: after all that is paid, but not before `day`, on which the money came. The first one begins today.
 */
export const startAfter = (paid: Term[], day: string, today: string) =>
  paid.length ? latest(paidUntil(paid), day) : today

/**
 * The day of the next payment after a month that begins on `start`. If the following month is paid already, because this one was missing,
 * that is the day after it. Who pays on the 31st does so again after a February.
 */
export function dueAfter(paid: Term[], start: string): string {
  let due = suggestNextPaymentDate(start, paid.find(({ next }) => next === start)?.start)
  for (const term of paid) if (start < term.start && term.start <= due) due = latest(due, term.next)
  return due
}

/** Why a new term may be a slip: people are asked about it. */
export type Doubt = 'endsBeforePaid' | 'isOver'
export function doubtAbout(
  { start, next }: Term,
  paid: Term[],
  day: string,
  today: string,
): Doubt | undefined {
  // The form itself says that these days are overdue.
  if (start === owedFrom(paid, day)) return undefined
  if (next < paidUntil(paid)) return 'endsBeforePaid'
  return next < today ? 'isOver' : undefined
}
