import { computed, ref } from 'vue'
import { isFormer, readMember } from '@/api/members'
import { inPaymentOrder } from '@/api/paymentOrder'
import { listMemberPayments, type PaymentItem } from '@/api/payments'
import { useLoad } from '@/composables/useLoad'
import { useRelatedLoad } from '@/composables/useRelatedLoad'
import { useMemberTitleText } from '@/core/center/memberTitle'
import { readIfPossible } from '@/core/readIfPossible'
import { dayOf, daysBetween, daysLater, timestampOf, todayInSeoul, writtenDate } from '@/utils/dates'
import { withParticle } from '@/utils/particles'
import { formatWon, parseWonAmount } from '@/utils/won'
import { attendsInstead } from '../paymentDue'
import { paidTime } from '../paidTime'
import type { ShownItem } from './paymentForm'

/** A payment recorded this recently may be a colleague's entry of the same money. */
const JUST_NOW_MS = 3_600_000
/** A payment more than this many days before the due day is probably the rest of the last fee. */
const EARLY_DAYS = 14

/**
 * Loads what the member has already paid: when the member is chosen, and again before saving. `changed` is the id of
 * the payment being edited, which is left out.
 */
export function usePaidTime(center: string, member: () => string, changed?: string) {
  const openedAt = Date.now()
  const memberText = useMemberTitleText()
  const reading = useRelatedLoad({
    key: member,
    read: (id, signal) => listMemberPayments(center, id, signal),
    failure: '납부 내역을 불러오지 못했습니다.',
  })
  /** The member's earlier payments. Undefined until they are loaded. */
  const payments = computed(() =>
    reading.data.value?.filter((item) => !changed || String(item.payment_record_id) !== changed),
  )
  /** The member's record, which lists the lessons that the member attends now. Undefined without the right to read members. */
  const record = useLoad({
    key: () => !!payments.value?.length && member(),
    read: (id, signal) => readMember(center, id, signal),
    failure: '',
  })
  const { loading, error, reload } = reading
  /** True if a payment is being saved although the earlier ones couldn't be loaded. */
  const isUnknown = ref(false)
  return { loading, error, reload, recheck, isUnknown, payments, textOf, leftText, newsOf }

  /** Loads the earlier payments again before saving. If that fails, the ones on screen are used. */
  async function recheck() {
    const id = member()
    if (!id) return
    const items = await readIfPossible((signal) => listMemberPayments(center, id, signal))
    isUnknown.value = !items && (isUnknown.value || !reading.data.value)
    reading.data.value = items ?? reading.data.value ?? []
    // Clear the error, which also ends the automatic retries: they would load the payment being saved and list it as an earlier one.
    error.value = ''
  }

  /** The text below an item's lesson: what is paid already, and what this payment is for. */
  function textOf(item: ShownItem, title: string, day: string) {
    const present =
      item.paid.last && record.data.value && attendsInstead(record.data.value, item.lesson_id, title)
    return [
      present && `지금은 이 수업이 아니라 ${present}에 다닙니다.`,
      item.payment_type === 'period' && paidText(item, day),
      item.applied_start_date && `이번 납부: ${termText(item)}`,
    ]
      .filter(Boolean)
      .join('\n')
  }

  /**
   * Returns until when the lesson is paid, and the amounts received, so that the rest of a month's fee isn't recorded as a payment
   * for the next month.
   */
  function paidText({ lesson_id, paid }: ShownItem, day: string) {
    const items = inPaymentOrder(payments.value ?? []).filter((item) => String(item.lesson_id) === lesson_id)
    const last = items.findIndex(isLast)
    if (last < 0 || !paid.until) return ''
    const amounts = items
      .slice(last)
      .filter(({ payment_type }) => payment_type !== 'count')
      .map(
        ({ payment_type, actual_payment_date: paidOn, amount }) =>
          `${writtenDate(dayOf(paidOn))} ${payment_type === 'one_time' ? '일회성 ' : ''}${formatWon(amount)}`,
      )
    const text = `${untilText(items[last]!)}까지 납부되어 있습니다. (${amounts.join(', ')})`
    if (paid.owedFrom)
      return `${text} ${writtenDate(paid.owedFrom)}부터 밀린 수업료라면 적용 시작일을 그날로 고쳐 주세요.`
    const isEarly = (daysBetween(day, paid.until) ?? 0) <= EARLY_DAYS
    return isEarly ? text : `${text} 그 기간의 남은 금액은 ‘일회성’으로 등록해 주세요.`
  }

  /** Returns whether no other payment for the lesson covers later days. */
  function isLast({ payment_type, lesson_id, next_payment_date }: PaymentItem) {
    return (
      payment_type === 'period' && dayOf(next_payment_date) === paidTime(payments.value!, { lesson_id }).until
    )
  }

  /**
   * Says if the member is marked as former, and names other lessons that are still paid: those that the member has left, and those
   * with the name of a chosen one, such as last term's. Staff decide whether that money counts.
   */
  function leftText(chosen: { id: number; title: string }[]) {
    const today = todayInSeoul()
    const former =
      record.data.value &&
      isFormer(record.data.value) &&
      memberText('이용종료된 회원입니다. 다시 다니면 이용중으로 바꿔야 수납 목록과 출석 명단에 나옵니다.')
    const lines = (payments.value ?? []).map((item) => {
      const { lesson_id, lesson_title = '', next_payment_date: next, amount } = item
      // Skip chosen lessons: the text below each of them already says until when it is paid.
      if (chosen.some(({ id }) => String(id) === String(lesson_id))) return ''
      if (!isLast(item) || dayOf(next) <= today) return ''
      const hasLeft = record.data.value && attendsInstead(record.data.value, lesson_id, lesson_title)
      const isNamesake = chosen.some(({ title }) => title === lesson_title)
      const why = hasLeft ? '지금은 다니지 않는' : isNamesake && '이름이 같은 다른'
      const lesson = withParticle(lesson_title || '수업', '이')
      return why && `${why} ${lesson} ${untilText(item)}까지 납부되어 있습니다. (${formatWon(amount)})`
    })
    return [former, ...lines].filter(Boolean).join('\n')
  }

  /** Returns payments that may be this one, entered by a colleague: they have the same payment day, or were recorded just now. */
  function newsOf(items: ShownItem[], day: string) {
    // The rest of a fee, a uniform and an exam are often paid as single payments on the same day: only an equal amount is suspicious.
    const kindOf = ({ payment_type, amount }: Pick<PaymentItem, 'payment_type' | 'amount'>) =>
      payment_type === 'one_time' && parseWonAmount(amount)
    return (payments.value ?? []).filter(
      (item) =>
        items.some((one) => one.lesson_id === String(item.lesson_id) && kindOf(one) === kindOf(item)) &&
        (dayOf(item.actual_payment_date) === day ||
          timestampOf(item.payment_record_created_at) > openedAt - JUST_NOW_MS),
    )
  }
}

/** An item's dates with the names of their fields. */
export const termText = ({ applied_start_date: start, next_payment_date: next }: ShownItem) =>
  `적용 시작일 ${writtenDate(start)}, 다음 납부일 ${writtenDate(next)}`

/** The last day that an item pays for. */
const untilText = ({ next_payment_date }: PaymentItem) => writtenDate(daysLater(dayOf(next_payment_date), -1))
