import { computed } from 'vue'
import { readMember } from '@/api/members'
import { latestPaymentIds } from '@/api/paymentOrder'
import { listMemberPayments, type PaymentItem } from '@/api/payments'
import { readBeforeWrite } from '@/composables/recordEdits'
import { useLoad } from '@/composables/useLoad'
import { useSecondReading } from '@/composables/useSecondReading'
import { useAsk } from '@/core/overlay/ask'
import { dayOf, daysLater, momentOf, todayInSeoul, writtenDate } from '@/utils/dates'
import { withParticle } from '@/utils/particles'
import { formatWon } from '@/utils/won'
import { attends } from '../paymentDue'
import type { PaidTerm } from './paymentForm'
import { paidQuestion } from './paidQuestion'
import { openBillsOf, readRecentBills } from './recentBills'

const NOT_CHECKED = '최근 납부 내역을 확인하지 못해 저장하지 않았습니다. 다시 시도해 주세요.'
/** A colleague may have taken the same money just before the form was opened. */
const JUST_NOW_MS = 3_600_000
/** Under a question that stands longer, a family may pay its open bill. */
export const SOON_MS = 10_000

interface NewPayment {
  member: string
  name?: string
  tel?: string
  /** The phones of others with the same name. */
  namesakes: string[]
  lessons: string[]
  isInvoice: boolean
}

/**
 * What the member of a new payment has paid already: until when, and, before anything is sent, what has come in the last hour and
 * since the form was opened. Two people at one desk would take the same money twice.
 */
export function usePaidBefore(
  center: string,
  member: () => string,
  chosen: () => { id: string; title?: string }[],
) {
  const openedAt = Date.now()
  const ask = useAsk()
  /** By member, what the first reading found: all else is news, also when the form knows it by now. */
  const first = new Map<string, Set<number>>()
  /** The question to which people have said yes: nobody is asked the same twice. */
  let agreed = ''
  const before = useSecondReading({
    key: member,
    read: readPayments,
    failure: '납부 내역을 불러오지 못했습니다.',
  })
  const bills = useSecondReading({
    key: () => member() && center,
    read: (_center, signal) => readRecentBills(center, undefined, signal),
    failure: '결제선생 청구 내역을 불러오지 못했습니다.',
  })
  /** Of the member who is chosen now; undefined until that is known. */
  const payments = computed(() =>
    before.data.value?.member === member() ? before.data.value.items : undefined,
  )
  /** Of each lesson the last payment, where that was for a time. */
  const lastPeriods = computed(() => {
    const items = payments.value ?? []
    const latest = latestPaymentIds(items)
    return items.filter(({ id, payment_type }) => payment_type === 'period' && latest.has(Number(id)))
  })
  /** Lessons that are paid for some more days. */
  const stillPaid = computed(() =>
    lastPeriods.value.filter(({ next_payment_date: next }) => dayOf(next) > todayInSeoul()),
  )
  /** Whether the member still attends them; who may not read members isn't told. */
  const record = useLoad({
    key: () => !!stillPaid.value.length && member(),
    read: (id, signal) => readMember(center, id, signal),
    failure: '',
  })
  const { loading, error, reload } = before
  return {
    payments,
    loading,
    error,
    reload,
    know,
    termOf,
    paidText,
    leftText: computed(leftText),
    lastPaidOn,
    mayCome,
  }

  async function readPayments(id: string, signal?: AbortSignal) {
    const items = await listMemberPayments(center, id, signal)
    if (!first.has(id)) first.set(id, new Set(items.map((item) => item.id)))
    return { member: id, items }
  }

  /** Nothing is saved on a guess: what is late or has failed is read now. */
  async function know() {
    if (payments.value) return
    before.data.value = await readBeforeWrite(readPayments(member()), NOT_CHECKED)
  }

  function lastPeriod(lesson: string) {
    return lastPeriods.value.find(({ lesson_id }) => String(lesson_id) === lesson)
  }

  /** Until when a lesson is paid for; undefined as long as nobody knows. */
  function termOf(lesson: string): PaidTerm | undefined {
    if (lesson && member() && !payments.value) return undefined
    const last = lastPeriod(lesson)
    return { began: dayOf(last?.applied_start_date), unpaidFrom: dayOf(last?.next_payment_date) }
  }

  /** Also how much was paid: the other half of a month's fee must pay neither for the next month nor for this one again. */
  function paidText(lesson: string) {
    const last = lastPeriod(lesson)
    const day = dayOf(last?.next_payment_date)
    if (!day) return ''
    const paidOn = ({ actual_payment_date, amount }: PaymentItem, type = '') =>
      `${writtenDate(dayOf(actual_payment_date))} ${type}${formatWon(amount)}`
    const since = payments.value!.filter(
      ({ lesson_id, payment_type, actual_payment_date }) =>
        payment_type === 'one_time' &&
        String(lesson_id) === lesson &&
        dayOf(actual_payment_date) >= dayOf(last!.actual_payment_date),
    )
    const amounts = [paidOn(last!), ...since.map((item) => paidOn(item, '일회성 '))].join(', ')
    const text = `${writtenDate(daysLater(day, -1))}까지 납부되어 있습니다. (${amounts})`
    const today = todayInSeoul()
    if (day > today) return `${text} 그 기간의 남은 금액은 ‘일회성’으로 등록해 주세요.`
    // The form suggests a start of today: the days before it would never be paid.
    return day < today
      ? `${text} ${writtenDate(day)}부터 밀린 수업료라면 적용 시작일을 그날로 고쳐 주세요.`
      : text
  }

  /**
   * Who changes lessons has often paid for the old one, as has who goes on in the next term's lesson of the same name: what of it
   * counts for the new one is for people to decide.
   */
  function leftText() {
    return stillPaid.value
      .flatMap((item) => {
        const why = whyLeft(item)
        if (!why) return []
        const { lesson_title, next_payment_date: next, amount } = item
        const until = writtenDate(daysLater(dayOf(next), -1))
        return `${why} ${withParticle(lesson_title ?? '수업', '이')} ${until}까지 납부되어 있습니다. (${formatWon(amount)})`
      })
      .join('\n')
  }

  function whyLeft({ lesson_id, lesson_title = '' }: PaymentItem) {
    const person = record.data.value
    if (person && !attends(person, lesson_id, lesson_title)) return '지금은 다니지 않는'
    const lessons = chosen()
    const isNamesake = lessons.some(({ id, title }) => title === lesson_title && id !== String(lesson_id))
    return isNamesake && !lessons.some(({ id }) => id === String(lesson_id)) && '이름이 같은 다른'
  }

  /** The day of the last payment that lets somebody attend the lesson. */
  function lastPaidOn(lesson: string) {
    const days = (payments.value ?? [])
      .filter(({ lesson_id, payment_type }) => String(lesson_id) === lesson && payment_type !== 'one_time')
      .map(({ actual_payment_date }) => dayOf(actual_payment_date))
    return days.sort().at(-1) ?? ''
  }

  /**
   * Answers whether nothing stands in the way, or somebody wants it all the same. `movedTerms` tells, by what is known now, which
   * terms are no longer those that people saw when they pressed the button.
   */
  async function mayCome(payment: NewPayment, movedTerms: () => string[]) {
    while (true) {
      const question = await look(payment, movedTerms)
      const asked = JSON.stringify([payment.member, question])
      if (!question || asked === agreed) return true
      const since = Date.now()
      if (!(await ask(question))) return false
      agreed = asked
      if (Date.now() - since < SOON_MS) return true
    }
  }

  async function look(payment: NewPayment, movedTerms: () => string[]) {
    const [paid, recent] = await readBeforeWrite(
      Promise.all([readPayments(payment.member), readRecentBills(center, bills.data.value)]),
      NOT_CHECKED,
    )
    before.data.value = paid
    bills.data.value = recent
    return paidQuestion({
      isInvoice: payment.isInvoice,
      news: paid.items.filter((item) => isNew(item, payment)),
      bills: openBillsOf(payment, payment.lessons, recent.bills),
      terms: movedTerms(),
    })
  }

  /** The clocks of server and device may differ: what was there at the first look is known either way. */
  function isNew(item: PaymentItem, { member: id, lessons }: NewPayment) {
    return (
      lessons.includes(String(item.lesson_id)) &&
      (!first.get(id)!.has(item.id) || momentOf(item.payment_record_created_at) > openedAt - JUST_NOW_MS)
    )
  }
}
