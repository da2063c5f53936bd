import { latestPaymentIds } from '@/api/paymentOrder'
import { listMemberPayments, type PaymentItem } from '@/api/payments'
import { listPayssamInvoices, readPayssamConnection, type PayssamInvoice } from '@/api/payssam'
import { readBeforeWrite } from '@/composables/recordEdits'
import { useLoad } from '@/composables/useLoad'
import { useAsk } from '@/core/overlay/ask'
import { dayOf, daysLater, momentOf, todayInSeoul, writtenDate } from '@/utils/dates'
import { formatWon } from '@/utils/won'

const NOT_CHECKED = '최근 납부 내역을 확인하지 못해 저장하지 않았습니다. 다시 시도해 주세요.'
/** Sent, and neither paid nor taken back. */
const OPEN_STATES: PayssamInvoice['state'][] = ['draft', 'W', 'unknown']
const RECENT_BILLS = 50
/** A colleague may have taken the same money just before the form was opened. */
const JUST_NOW_MS = 3_600_000
const STILL_PAYABLE = [
  '',
  '이 청구서로도 계속 결제할 수 있습니다. 쓰지 않을 청구서는 청구 내역에서 파기해 주세요.',
]

interface NewPayment {
  member: string
  memberName?: string
  lessons: string[]
  isInvoice: boolean
}

/**
 * What the member of a new payment has paid already: until when, and, before anything is sent, what has come in the last hour and
 * since the form was opened. Two people at one desk would take the same money twice.
 */
export function usePaidBefore(center: string, member: () => string) {
  const openedAt = Date.now()
  const ask = useAsk()
  /** Payments that were asked about: they stay news, although the form knows them by now. */
  const asked = new Set<number>()
  const before = useLoad({
    key: member,
    read: (id, signal) => listMemberPayments(center, id, signal),
    failure: '납부 내역을 불러오지 못했습니다.',
  })
  const service = useLoad({
    key: () => member() && center,
    read: readPayssamConnection,
    failure: '결제선생 연동 상태를 불러오지 못했습니다.',
  })
  return { payments: before.data, unpaidFrom, paidText, lastPaidOn, mayCome }

  function lastTerm(lesson: string) {
    const items = before.data.value ?? []
    const latest = latestPaymentIds(items)
    return items.find(
      ({ id, lesson_id, payment_type }) =>
        String(lesson_id) === lesson && payment_type === 'period' && latest.has(Number(id)),
    )
  }

  /** The first day of a lesson that isn't paid yet; empty where nobody has paid for a time. */
  function unpaidFrom(lesson: string) {
    return dayOf(lastTerm(lesson)?.next_payment_date)
  }

  /** Also how much was paid: the other half of a month's fee must not pay for the next month. */
  function paidText(lesson: string) {
    const day = unpaidFrom(lesson)
    if (!day) return ''
    const { actual_payment_date: paidOn, amount } = lastTerm(lesson)!
    const text = `${writtenDate(daysLater(day, -1))}까지 납부되어 있습니다. (${writtenDate(dayOf(paidOn))} ${formatWon(amount)})`
    return day > todayInSeoul() ? `${text} 그 기간의 남은 금액은 ‘일회성’으로 등록해 주세요.` : text
  }

  /** The day of the last payment that lets somebody attend the lesson. */
  function lastPaidOn(lesson: string) {
    const days = (before.data.value ?? [])
      .filter(({ lesson_id, payment_type }) => String(lesson_id) === lesson && payment_type !== 'one_time')
      .map(({ actual_payment_date }) => dayOf(actual_payment_date))
    return days.sort().at(-1) ?? ''
  }

  /** Answers whether nothing stands in the way, or somebody wants it all the same. */
  async function mayCome(payment: NewPayment) {
    const [items, bills] = await readBeforeWrite(
      Promise.all([listMemberPayments(center, payment.member), listOpenBills(payment)]),
      NOT_CHECKED,
    )
    const news = items.filter((item) => isNew(item) && payment.lessons.includes(String(item.lesson_id)))
    const lines = [
      ...news.map(
        ({ lesson_title, amount, actual_payment_date: day }) =>
          `${lesson_title}: ${writtenDate(day)} ${formatWon(amount)} 납부`,
      ),
      ...bills.map(({ product_name, amount }) => `${product_name}: ${formatWon(amount)} 청구서 결제 대기 중`),
    ]
    if (!lines.length) return true
    for (const { id } of news) asked.add(id)
    const isMeant = await ask({
      title: payment.isInvoice ? '그래도 청구서를 보낼까요?' : '한 번 더 등록할까요?',
      message: [
        '같은 수업에 이미 있는 내역입니다.',
        '',
        ...lines,
        ...(bills.length ? STILL_PAYABLE : []),
      ].join('\n'),
      confirmText: payment.isInvoice ? '그래도 보내기' : '그래도 등록',
      type: 'warning',
    })
    // Whoever goes back to the form reads there until when it is paid by now.
    if (!isMeant) before.data.value = items
    return isMeant
  }

  /** The clocks of server and device may differ: what was there at the first look is known either way. */
  function isNew({ id, payment_record_created_at }: PaymentItem) {
    const known = before.data.value
    return (
      asked.has(id) ||
      (known && !known.some((item) => item.id === id)) ||
      momentOf(payment_record_created_at) > openedAt - JUST_NOW_MS
    )
  }

  /** Bills name their member and lessons, and have no keys of them. */
  async function listOpenBills({ memberName, lessons }: NewPayment) {
    if (!service.data.value?.has_history) return []
    const { results } = await listPayssamInvoices(center, { page: 1, page_size: RECENT_BILLS })
    return results.filter(
      ({ state, member_name, lines }) =>
        OPEN_STATES.includes(state) &&
        member_name === memberName &&
        lines.some(({ lesson_id }) => lessons.includes(String(lesson_id))),
    )
  }
}
