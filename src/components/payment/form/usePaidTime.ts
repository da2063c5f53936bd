import { computed } from 'vue'
import { readMember } from '@/api/members'
import { inPaymentOrder } from '@/api/paymentOrder'
import { listMemberPayments, type PaymentItem } from '@/api/payments'
import { useLoad } from '@/composables/useLoad'
import { useSecondReading } from '@/composables/useSecondReading'
import { readIfPossible } from '@/core/readIfPossible'
import { dayOf, daysLater, momentOf, todayInSeoul, writtenDate } from '@/utils/dates'
import { withParticle } from '@/utils/particles'
import { formatWon } from '@/utils/won'
import { attends } from '../paymentDue'
import { owedFrom, paidTerms, paidUntil } from '../paidTime'

/** A colleague may have taken the same money just before the form was opened. */
const JUST_NOW_MS = 3_600_000

interface Paid {
  items: PaymentItem[]
  /** The payments that were there at the first look: all others are news. Undefined if none could be read yet. */
  first?: number[]
}

/**
 * What the member has paid already. It is read when the member is chosen, and once more before anything is saved. `changed` is the key of
 * the payment that the form changes, which is left out.
 */
export function usePaidTime(center: string, member: () => string, changed?: string) {
  const openedAt = Date.now()
  const reading = useSecondReading({
    key: member,
    read: async (id, signal): Promise<Paid> => withFirst(await listMemberPayments(center, id, signal)),
    failure: '납부 내역을 불러오지 못했습니다.',
  })
  const payments = computed(() =>
    reading.data.value?.items.filter((item) => !changed || String(item.payment_record_id) !== changed),
  )
  /** Of each lesson that is paid for some more days, the payments that reach to the last one. */
  const stillPaid = computed(() =>
    (payments.value ?? []).filter((item) => isLast(item) && dayOf(item.next_payment_date) > todayInSeoul()),
  )
  /** Whether the member still attends them; who may not read members isn't told. */
  const record = useLoad({
    key: () => !!stillPaid.value.length && member(),
    read: (id, signal) => readMember(center, id, signal),
    failure: '',
  })
  const { loading, error, reload } = reading
  const isUnknown = computed(() => !!reading.data.value && !reading.data.value.first)
  return { loading, error, reload, lookAgain, isUnknown, termsOf, textOf, leftText, lastPaidOn, newsOf }

  function withFirst(items: PaymentItem[]): Paid {
    return { items, first: reading.data.value?.first ?? items.map(({ id }) => id) }
  }

  /** Loads the payments again before saving. If that fails, those that are known count. */
  async function lookAgain() {
    const id = member()
    if (!id) return
    const items = await readIfPossible((signal) => listMemberPayments(center, id, signal))
    if (items) reading.data.value = withFirst(items)
    else reading.data.value ??= { items: [] }
  }

  /** Undefined as long as nobody knows. */
  function termsOf(lesson: unknown) {
    return payments.value && paidTerms(payments.value, lesson)
  }

  function isLast({ payment_type, lesson_id, next_payment_date }: PaymentItem) {
    return payment_type === 'period' && dayOf(next_payment_date) === paidUntil(termsOf(lesson_id)!)
  }

  /** Until when a lesson is paid, and with how much: the other half of a month's fee must not pay for the next month. */
  function textOf(lesson: string, day: string) {
    const items = inPaymentOrder(payments.value ?? []).filter(({ lesson_id }) => String(lesson_id) === lesson)
    const last = items.findIndex(isLast)
    if (last < 0) return ''
    const amounts = items
      .slice(last)
      .filter(({ payment_type }) => payment_type !== 'count')
      .map(
        ({ payment_type, actual_payment_date: paidOn, amount }) =>
          `${writtenDate(dayOf(paidOn))} ${payment_type === 'one_time' ? '일회성 ' : ''}${formatWon(amount)}`,
      )
    const terms = termsOf(lesson)!
    const owed = owedFrom(terms, day)
    const text = `${untilText(items[last]!)}까지 납부되어 있습니다. (${amounts.join(', ')})`
    if (owed) return `${text} ${writtenDate(owed)}부터 밀린 수업료라면 적용 시작일을 그날로 고쳐 주세요.`
    return paidUntil(terms) > day ? `${text} 그 기간의 남은 금액은 ‘일회성’으로 등록해 주세요.` : text
  }

  /**
   * Who changes lessons has often paid for the old one, as has who goes on in the next term's lesson of the same name: what of it
   * counts for the new one is for people to decide.
   */
  function leftText(chosen: { id: number; title: string }[]) {
    const whyLeft = ({ lesson_id, lesson_title = '' }: PaymentItem) => {
      // Its own line tells until when a chosen lesson is paid.
      if (chosen.some(({ id }) => String(id) === String(lesson_id))) return ''
      const person = record.data.value
      if (person && !attends(person, lesson_id, lesson_title)) return '지금은 다니지 않는'
      return chosen.some(({ title }) => title === lesson_title) && '이름이 같은 다른'
    }
    const lines = stillPaid.value.map((item) => {
      const [why, lesson] = [whyLeft(item), withParticle(item.lesson_title ?? '수업', '이')]
      return why && `${why} ${lesson} ${untilText(item)}까지 납부되어 있습니다. (${formatWon(item.amount)})`
    })
    return lines.filter(Boolean).join('\n')
  }

  /** The day of the last payment that lets somebody attend one of the lessons. */
  function lastPaidOn(lessons: string[]) {
    return (payments.value ?? [])
      .filter(
        ({ lesson_id, payment_type }) => lessons.includes(String(lesson_id)) && payment_type !== 'one_time',
      )
      .map(({ actual_payment_date }) => dayOf(actual_payment_date))
      .reduce((last, day) => (day > last ? day : last), '')
  }

  /** Payments for the same lessons that may be this one, entered by a colleague: of the same day, or recorded only now. */
  function newsOf(lessons: string[], day: string) {
    const { first = [] } = reading.data.value ?? {}
    return (payments.value ?? []).filter(
      (item) =>
        lessons.includes(String(item.lesson_id)) &&
        (dayOf(item.actual_payment_date) === day ||
          !first.includes(item.id) ||
          momentOf(item.payment_record_created_at) > openedAt - JUST_NOW_MS),
    )
  }
}

/** The last day that an item pays for. */
const untilText = ({ next_payment_date }: PaymentItem) => writtenDate(daysLater(dayOf(next_payment_date), -1))
