import { dayTime, isPaidSince } from '@/api/paymentOrder'
import { isFormer, readMember, type Member, type MemberKey, type MemberStatus } from '@/api/members'
import { listMemberPayments, type PaymentItem } from '@/api/payments'
import { dayOf, todayInSeoul } from '@/utils/dates'
import { joined } from '@/utils/joined'
import { settleInPool } from '@/utils/pool'
import { isPaidOn, paidTerms, paidUntil } from './paidTime'

/** Somebody who is asked to pay for a lesson, as a list has shown it. */
export interface PaymentDue {
  /** Of the list's row. */
  id: number | string
  payment_detail_id: number | string
  /** The member's key. */
  member?: MemberKey
  /** With the number behind it where that is needed. */
  member_name: string
  lesson_id?: number | null
  lesson_title: string
  next_payment_date?: string | null
  count_validity_date?: string | null
  remaining_count?: number | null
  member_status?: MemberStatus
  /** People have chosen to see those who have this state. */
  shownStatus?: MemberStatus
}
/** The same as things stand by now. */
export type PresentDue = PaymentDue & { present?: { payments: PaymentItem[]; member?: Member } }

const MOST_REQUESTS = 20

/**
 * For `lookAgain`, before anybody is asked for money: the list may have been open for hours, and who has changed lessons stays in it
 * for the old one.
 */
export const lookAtDue = (center: string) => ({
  read: (rows: readonly PaymentDue[], signal?: AbortSignal) => readPresent(center, rows, signal),
  keyOf: ({ id }: PaymentDue) => id,
  called: ({ member_name, lesson_title }: PaymentDue) => joined(member_name, lesson_title),
  barred: whyNever,
  misfit: whyNot,
  /** For those who are left out. */
  whyOut: (row: PresentDue) => whyNever(row) || whyNot(row) || '',
  unknown: '최근 납부 내역을 확인하지 못해 목록에 표시된 대로 요청했습니다.',
  unit: '건',
})

async function readPresent(
  center: string,
  rows: readonly PaymentDue[],
  signal?: AbortSignal,
): Promise<PresentDue[]> {
  // Who is due for two lessons stands there twice.
  const people = [...new Set(rows.flatMap(({ member }) => member ?? []))]
  if (people.length > MOST_REQUESTS) return [...rows]
  const hasTwoEach = people.length * 2 <= MOST_REQUESTS
  const answers = await settleInPool(people, async (member) => {
    const [payments, record] = await Promise.all([
      listMemberPayments(center, member, signal),
      hasTwoEach ? readMember(center, member, signal).catch(() => undefined) : undefined,
    ])
    return { payments, member: record }
  })
  if (answers[0] && answers.every(({ status }) => status === 'rejected'))
    throw (answers[0] as PromiseRejectedResult).reason
  return rows.map((row) => {
    const answer = answers[people.indexOf(row.member!)]
    return answer?.status === 'fulfilled' ? { ...row, present: answer.value } : row
  })
}

function whyNever({ present, payment_detail_id }: PresentDue) {
  const { payments = [] } = present ?? {}
  const isPaid = isPaidSince(payments, payment_detail_id) || isPaidByAnother(payments, payment_detail_id)
  return isPaid && '이미 납부'
}

/** Such as by the running month's payment, when the missing month before it was paid last. */
function isPaidByAnother(payments: PaymentItem[], id: PaymentDue['payment_detail_id']) {
  const item = payments.find((one) => String(one.id) === String(id))
  const paid = paidTerms(payments, item?.lesson_id)
  return isPaidOn(paid, todayInSeoul()) && paidUntil(paid) > dayOf(item?.next_payment_date)
}

function whyNot({ present, lesson_id, lesson_title, shownStatus, ...row }: PresentDue) {
  const { member, payments = [] } = present ?? {}
  if (member && isFormer(member) && shownStatus !== '이용종료') return '이용종료'
  if (member && !attends(member, lesson_id, lesson_title)) return '지금은 다니지 않는 수업'
  if (member?.status === '일시중지' && row.member_status === '이용중') return '일시중지'
  const item = payments.find(({ id }) => String(id) === String(row.payment_detail_id))
  if (item && isContinued(item, payments)) return '이름이 같은 다른 수업에 납부'
  return item && changeOf(item, row)
}

/** What somebody has corrected meanwhile, so that perhaps nothing is due any more; visits that were used since change nothing. */
function changeOf(item: PaymentItem, row: Omit<PaymentDue, 'lesson_title'>) {
  const isMoved = (day: 'next_payment_date' | 'count_validity_date') =>
    row[day] !== undefined && dayOf(item[day]) !== dayOf(row[day])
  if (isMoved('next_payment_date')) return '그사이 다음 납부일 변경'
  if (isMoved('count_validity_date')) return '그사이 유효기간 변경'
  return Number(item.remaining_count) > Number(row.remaining_count) && '그사이 잔여 횟수 변경'
}

/**
 * The next term's lesson mostly has the same name, and whoever goes on pays for that one. A lesson of this name that was paid for
 * no later than this one is another that the member goes to, such as on other days.
 */
function isContinued(item: PaymentItem, payments: PaymentItem[]) {
  const began = ({ applied_start_date, actual_payment_date }: PaymentItem) =>
    dayTime(applied_start_date || actual_payment_date)
  const namesakes = payments.filter(
    ({ lesson_id, lesson_title, payment_type }) =>
      lesson_title &&
      lesson_title === item.lesson_title &&
      String(lesson_id) !== String(item.lesson_id) &&
      payment_type !== 'one_time',
  )
  const besides = new Set(
    namesakes.filter((other) => began(other) <= began(item)).map(({ lesson_id }) => lesson_id),
  )
  return namesakes.some(({ lesson_id }) => !besides.has(lesson_id))
}

/** A record without any lessons says nothing against it. Titles count only without keys: the next term may have the same. */
export function attends({ lesson_schedules, lesson_titles }: Member, lesson: unknown, title: string) {
  if (!lesson) return true
  if (lesson_schedules?.length)
    return lesson_schedules.some(({ lesson_id }) => String(lesson_id) === String(lesson))
  return !lesson_titles?.length || lesson_titles.includes(title)
}
