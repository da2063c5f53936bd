/*
 * Turns payment rows into two summaries: one month set against the one before, and the chart data
 * of the last twelve months. Both functions work on the rows and the `today` string that the
 * caller passes in, and select rows by comparing ISO days as text. Money is summed over rows, but
 * payments are counted by `payment_record_id`, because one payment can have several items.
 */
import type { PaymentStatistics } from '../../src/api/payments'
import { daysLater } from '../../src/utils/dates'
import { coveredMonths, monthlyReport } from '../core/months'
import type { PaymentRow } from './payments'

const METHODS: Record<string, string> = { cash: '현금', card: '카드', transfer: '계좌이체', etc: '기타' }
const TYPES = { period: '기간제', count: '횟수제', one_time: '일회성' }

const sum = (rows: PaymentRow[]) => rows.reduce((total, { amount }) => total + Number(amount ?? 0), 0)
/**
 * A payment with three items has three rows with the same `payment_record_id`, and the set counts
 * it once.
 */
const records = (rows: PaymentRow[]) => new Set(rows.map(({ payment_record_id }) => payment_record_id)).size
/**
 * A row without a date gets '', which sorts before every real day, so the range filters below
 * leave it out.
 */
const dayOf = (row: PaymentRow) => row.actual_payment_date?.slice(0, 10) ?? ''

/** Returns the payments of a month, compared with the previous one. */
export function paymentReport(all: PaymentRow[], today: string, month: string) {
  const count = (from: string, to: string) => {
    const rows = all.filter((row) => dayOf(row) >= from && dayOf(row) <= to)
    return { total: sum(rows), count: records(rows) }
  }
  const report = monthlyReport(today, month, count)
  const { previous_start, previous_end } = report.period
  report.summary.previous_total = count(previous_start, previous_end).total
  return report
}

/** Returns the payments of the last twelve months. */
export function paymentStatistics(all: PaymentRow[], today: string): PaymentStatistics {
  const { months, period } = coveredMonths(today)
  const between = (from: string, to: string) => all.filter((row) => dayOf(row) >= from && dayOf(row) <= to)
  const rows = between(period.trend_start, today)
  // Index 0 is thirteen days ago and index 13 is today, so the chart ends with today.
  const days = Array.from({ length: 14 }, (_, index) => daysLater(today, index - 13))

  // Groups rows by a label and reduces each group to a number. `filter(Boolean)` drops the empty
  // label, so rows without a lesson title or payment method get no bar.
  const count = (valueOf: (row: PaymentRow) => string, value: (rows: PaymentRow[]) => number) =>
    [...new Set(rows.map(valueOf))]
      .filter(Boolean)
      .map((name) => [name, value(rows.filter((row) => valueOf(row) === name))] as const)
  const byLesson = count((row) => row.lesson_title ?? '', sum)
    .sort(([, one], [, other]) => other - one)
    .slice(0, 8)
  // A known key becomes its label, an unknown method such as '지역화폐' is shown as stored, and null
  // becomes '' and is dropped.
  const byMethod = count((row) => METHODS[row.payment_method ?? ''] ?? row.payment_method ?? '', records)
  // Counts rows here, not payments: two period items in one payment add two.
  const byType = count(
    (row) => TYPES[row.payment_type],
    (group) => group.length,
  )

  const previousStart = `${months.at(-2)}-01`
  const previousLast = daysLater(period.month_start, -1)
  // Puts today's day into the previous month. On 2025-03-31 this gives '2025-02-31', a day that
  // does not exist; it sorts after '2025-02-28', so the next line takes that last day instead.
  const sameDay = `${months.at(-2)}${today.slice(7)}`
  const previousEnd = sameDay > previousLast ? previousLast : sameDay
  const [current, previous] = [between(period.month_start, today), between(previousStart, previousEnd)]
  return {
    month_labels: months,
    month_totals: months.map((month) => sum(rows.filter((row) => dayOf(row).startsWith(month)))),
    daily_labels: days.map((day) => day.slice(5)),
    daily_counts: days.map((day) => records(rows.filter((row) => dayOf(row) === day))),
    lesson_labels: byLesson.map(([name]) => name),
    lesson_values: byLesson.map(([, value]) => value),
    method_labels: byMethod.map(([name]) => name),
    method_values: byMethod.map(([, value]) => value),
    type_labels: byType.map(([name]) => name),
    type_values: byType.map(([, value]) => value),
    record_count: records(rows),
    unique_member_count: new Set(rows.map(({ member }) => member)).size,
    average_payment_amount: rows.length ? sum(rows) / records(rows) : 0,
    period_start: period.trend_start,
    period_end: today,
    comparison: {
      current_total: sum(current),
      current_count: records(current),
      previous_total: sum(previous),
      previous_count: records(previous),
      current_start: period.month_start,
      current_end: today,
      previous_start: previousStart,
      previous_end: previousEnd,
    },
  }
}
