import { dayTime, isPaidSince } from '@/api/paymentOrder'
import { isFinished, readLesson, type Lesson } from '@/api/lessons'
import { isFormer, readMember, type Member, type MemberKey, type MemberStatus } from '@/api/members'
import { listMemberPayments, type PaymentItem } from '@/api/payments'
import { dayOf, todayInSeoul } from '@/utils/dates'
import { joined } from '@/utils/joined'
import { settleInPool } from '@/utils/pool'
import { paidTime } from './paidTime'

/** A row in a list of due payments: a member who is asked to pay for a lesson. */
export interface PaymentDue {
  /** Id of the list's row. */
  id: number | string
  payment_detail_id: number | string
  /** The member's key. */
  member?: MemberKey
  /** The name, with the member number if others have the same name. */
  member_name: string
  lesson_id?: number | null
  lesson_title: string
  next_payment_date?: string | null
  count_validity_date?: string | null
  remaining_count?: number | null
  member_status?: MemberStatus
  /** The member's last day at the centre. */
  end_day?: string | null
  /**
   * The status by which the user has filtered the list. Members who have it were chosen on purpose, so there is no warning about
   * them.
   */
  shownStatus?: MemberStatus
}
/** A row with the current data from the server. Without `present`, it couldn't be checked. */
export type PresentDue = PaymentDue & {
  present?: { payments: PaymentItem[]; member?: Member }
  lesson?: Lesson
}

/** Ends before `useRecheck` gives up, so that whatever has been loaded by then still counts. */
const PATIENCE_MS = 2_500

/**
 * Options of `recheck` for checking rows before members are asked to pay. The list may have been open for hours, and still
 * contains members who have moved to another lesson.
 */
export const paymentDueCheck = (center: string) => ({
  read: (rows: readonly PaymentDue[]) => readCurrent(center, rows),
  keyOf: ({ id }: PaymentDue) => id,
  distinctName: ({ member_name, lesson_title }: PaymentDue) => joined(member_name, lesson_title),
  blockedFor: whyNever,
  warningFor: whyNot,
  /** Returns why the member isn't asked for this payment, or ''. */
  whyOut: (row: PresentDue) => whyNever(row) || whyNot(row) || '',
  unknown: '최근 납부 내역을 확인하지 못해 목록에 표시된 대로 요청했습니다.',
  unit: '건',
})

async function readCurrent(center: string, rows: readonly PresentDue[]): Promise<PresentDue[]> {
  const signal = AbortSignal.timeout(PATIENCE_MS)
  // A member who is due for two lessons has two rows.
  const people = [...new Set(rows.flatMap(({ member }) => member ?? []))]
  // If a member is checked once more, the lesson is known already.
  const lessons = [...new Set(rows.flatMap(({ lesson, lesson_id }) => (lesson ? [] : (lesson_id ?? []))))]
  const [lessonsNow, peopleNow] = await Promise.all([
    settleInPool(lessons, (id) => readLesson(center, id, signal)),
    settleInPool(people, async (member) => {
      // Preparing hundreds of requests only to abort them would block the page.
      signal.throwIfAborted()
      const [payments, record] = await Promise.all([
        listMemberPayments(center, member, signal),
        readMember(center, member, signal).catch(() => undefined),
      ])
      return { payments, member: record }
    }),
  ])
  if (peopleNow[0] && peopleNow.every(({ status }) => status === 'rejected'))
    throw (peopleNow[0] as PromiseRejectedResult).reason
  return rows.map((row) => ({
    ...row,
    present: valueOf(peopleNow[people.indexOf(row.member!)]),
    lesson: row.lesson ?? valueOf(lessonsNow[lessons.indexOf(row.lesson_id!)]),
  }))
}
const valueOf = <Value>(answer?: PromiseSettledResult<Value>) =>
  answer?.status === 'fulfilled' ? answer.value : undefined

function whyNever({ present, payment_detail_id }: PresentDue) {
  const { payments = [] } = present ?? {}
  const isPaid = isPaidSince(payments, payment_detail_id) || isPaidByAnother(payments, payment_detail_id)
  return isPaid && '이미 납부'
}

/**
 * Returns whether another payment covers today. The list shows the payment that came last, which may be for a month missed
 * earlier.
 */
function isPaidByAnother(payments: PaymentItem[], id: PaymentDue['payment_detail_id']) {
  const item = payments.find((one) => String(one.id) === String(id))
  const { isPaidToday, until } = paidTime(payments, { lesson_id: item?.lesson_id })
  return isPaidToday && until > dayOf(item?.next_payment_date)
}

function whyNot({ present, lesson, lesson_id, lesson_title, shownStatus, ...row }: PresentDue) {
  const { member, payments = [] } = present ?? {}
  const dueOn = dayOf(row.next_payment_date) || todayInSeoul()
  const leaving = whyLeaving(member ?? { status: row.member_status, end_day: row.end_day }, dueOn)
  if (leaving && shownStatus !== '이용종료') return leaving
  if (lesson && (lesson.end_day ? lesson.end_day < dueOn : isFinished(lesson))) return '종료한 수업'
  const instead = member && attendsInstead(member, lesson_id, lesson_title)
  if (instead) return `지금은 다른 수업(${instead})`
  if (member?.status === '일시중지' && row.member_status === '이용중') return '일시중지'
  const item = payments.find(({ id }) => String(id) === String(row.payment_detail_id))
  if (item && isContinued(item, payments)) return '이름이 같은 다른 수업에 납부'
  return item && changeOf(item, row)
}

/** Returns why a leaving member isn't asked. Members who stay at least until the payment is due still pay. */
function whyLeaving(member: Pick<Member, 'end_day'> & { status?: MemberStatus }, dueOn: string) {
  if (isFormer(member)) return '이용종료'
  const [today, lastDay] = [todayInSeoul(), dayOf(member.end_day)]
  return lastDay >= today && (lastDay === today || lastDay < dueOn) && '이용종료 예정'
}

/**
 * Returns how the payment was corrected since the list was loaded: it may no longer be due. Fewer remaining visits are no
 * correction, because the member has used them.
 */
function changeOf(item: PaymentItem, row: Omit<PaymentDue, 'lesson_title'>) {
  const isMoved = (day: 'next_payment_date' | 'count_validity_date') =>
    row[day] !== undefined && dayOf(item[day]) !== dayOf(row[day])
  if (isMoved('next_payment_date')) return '그사이 다음 납부일 변경'
  if (isMoved('count_validity_date')) return '그사이 유효기간 변경'
  return Number(item.remaining_count) > Number(row.remaining_count) && '그사이 잔여 횟수 변경'
}

/**
 * Returns whether the member has moved on to another lesson with the same title, usually the next term's, and pays for that one.
 * Lessons paid for earlier than this one don't count: the member attends both.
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

/**
 * Names the lessons that a member attends instead of this one. Empty if the member attends it, or if the record has no lessons.
 * Titles are compared only if the record has no lesson ids: next term's lesson may have the same title.
 */
export function attendsInstead({ lesson_schedules, lesson_titles }: Member, lesson: unknown, title: string) {
  const titles = lesson_titles ?? lesson_schedules?.map(({ lesson_title }) => lesson_title) ?? []
  const isAttended = lesson_schedules?.length
    ? lesson_schedules.some(({ lesson_id }) => String(lesson_id) === String(lesson))
    : titles.includes(title)
  return !lesson || isAttended ? '' : titles.join(', ')
}
