/*
 * Lists members in active use whose newest payment has lately run out or has no visits left.
 * `latest` first reduces the payments to one row per chain of `chainOf`, so a renewed payment
 * hides the expired one before it. `reasonOf` then judges that row, and rows without a reason are
 * dropped.
 */
import type { PaymentTarget } from '../../src/api/payments'
import { daysBetween } from '../../src/utils/dates'
import type { Call } from '../core/server'
import { members } from './members'
import { chainOf, latest, payments, type PaymentRow } from './payments'

/**
 * Counted in days: `isRecent` compares it with the result of `since`.
 */
const WEEKS_SHOWN = 14

/** Returns the reason why a member's last payment needs attention, if it has expired recently. */
function reasonOf({ payment_type, remaining_count, ...row }: PaymentRow, today: string) {
  // A missing date gives -1, which `isRecent` rejects like a date in the future.
  const since = (day?: string | null) => (day ? (daysBetween(day, today) ?? -1) : -1)
  // A payment due today gives 0 and is not listed yet; days 1 to 14 are, day 15 is not.
  const isRecent = (days: number) => days > 0 && days <= WEEKS_SHOWN
  if (payment_type === 'period') {
    const days = since(row.next_payment_date)
    return isRecent(days)
      ? { overdue_kind: 'period', badge: '납부일 지남', reason_text: `다음 납부일 ${days}일 경과` }
      : undefined
  }
  if (payment_type !== 'count') return undefined
  // The date is checked before the visits: a pass that expired three days ago with 0 visits left
  // is reported as 'count_expired', not as 'count_exhausted'.
  const days = since(row.count_validity_date)
  if (isRecent(days))
    return { overdue_kind: 'count_expired', badge: '기간 만료', reason_text: `유효기간 ${days}일 경과` }
  // No `reason_text`: the client itself shows that no visits are left.
  return remaining_count === 0 ? { overdue_kind: 'count_exhausted', badge: '횟수 소진' } : undefined
}

/** Returns payments that need attention. Like older data, each row also contains the member's fields. */
export function paymentTargets(call: Call): PaymentTarget[] {
  const people = new Map(call.rows(members).rows.map((member) => [member.id, member]))
  return latest(call.rows(payments).rows, chainOf).flatMap((row): PaymentTarget[] => {
    const member = people.get(row.member)
    const reason = reasonOf(row, call.world.today)
    // An unknown member has no status, so this also skips payments whose member is not in the
    // table.
    if (!reason || member?.status !== '이용중') return []
    const { id, name, photo_url, tel, tel_relation, member_id } = member
    const person = { name, photo_url, tel, tel_relation, member_id }
    // Rows come in two shapes: id 9 has a nested `member`, while id 8, divisible by 4, has the
    // member's fields at the top level and the key as `member_pk`.
    return [
      {
        id: row.id,
        payment_detail_id: row.id,
        ...(row.id % 4 ? { member: { id, ...person } } : { member_pk: id, ...person }),
        lesson_id: row.lesson_id ?? undefined,
        lesson_title: row.lesson_title,
        payment_type: row.payment_type,
        remaining_count: row.remaining_count,
        next_payment_date: row.next_payment_date,
        count_validity_date: row.count_validity_date,
        ...reason,
      },
    ]
  })
}
