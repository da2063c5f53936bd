import { useMemberTitleText } from '@/core/center/memberTitle'
import { useStaffAccess } from '@/core/center/staffAccess'
import { useAsk } from '@/core/overlay/ask'
import { dayOf, daysBetween, todayInSeoul, writtenDate } from '@/utils/dates'
import { withParticle } from '@/utils/particles'
import { formatWon } from '@/utils/won'
import { visitsText, type Doubt } from '../paidTime'
import { isUnsettled, readOpenBills, type OpenBill } from './openBills'
import { termText } from './usePaidTime'
import type { PaymentEditor } from './usePaymentForm'

const OLDEST_DAYS = 92
/** If a question stays open longer than this, everything is checked again: the family may have paid its open bill. */
export const SOON_MS = 10_000
const DOUBTS: Record<Doubt, string> = {
  endsBeforePaid: '이미 납부된 기간보다 먼저 끝납니다. 저장하면 다음 납부일이 앞당겨집니다.',
  endsBeforePayment: '납부일보다 먼저 끝나는 기간입니다.',
  isOver: '이미 지난 기간입니다. 저장해도 기간 만료로 표시됩니다.',
  shortensPass: '남은 횟수의 유효기간도 이번에 입력한 날로 앞당겨집니다.',
  revivesPass: '유효기간이 지난 횟수도 다시 쓸 수 있게 됩니다.',
}

/**
 * Asks one question about everything that looks wrong in a payment or bill, and none if nothing does. `check` returns
 * whether all fields are filled in.
 */
export function usePaymentQuestions(editor: PaymentEditor, check = editor.check) {
  const { center, id, isInvoice, paid } = editor
  const ask = useAsk()
  const access = useStaffAccess(center)
  const memberText = useMemberTitleText()
  /** The question that the user has confirmed: it isn't asked again. */
  let agreed = ''
  return { isMeant }

  /**
   * Returns whether the payment is complete and the user has confirmed everything that looks wrong. `seen`: the terms shown when the
   * user pressed the button.
   */
  async function isMeant(seen = terms()): Promise<boolean> {
    const [bills] = await Promise.all([readBills(), paid.recheck()])
    if (!check()) return false
    const odd = terms().filter((term) => term.includes('\n') || !seen.includes(term))
    const doubts = [...(isInvoice ? [] : slips()), ...repetitions(bills), ...odd].filter(Boolean)
    const asked = JSON.stringify([editor.form.member, doubts])
    if (!doubts.length || asked === agreed) return true
    const since = Date.now()
    const isWanted = await ask({
      title: isInvoice ? '이대로 보낼까요?' : '이대로 저장할까요?',
      message: doubts.join('\n\n'),
      confirmText: isInvoice ? '그래도 보내기' : '그래도 저장',
      type: 'warning',
    })
    if (isWanted) agreed = asked
    return isWanted && (Date.now() - since < SOON_MS || isMeant(seen))
  }

  function slips() {
    const isPart = ['members', 'lessons'].some((key) => access.scope(key) === 'assigned')
    return [
      // Saving replaces all items of the payment, including those that this employee can't see.
      id !== undefined &&
        isPart &&
        '담당하지 않는 수업의 항목은 여기 보이지 않을 수 있고, 저장하면 없어집니다. 다른 수업도 함께 납부했다면 모든 수업을 관리하는 직원에게 수정을 요청해 주세요.',
      dayDoubt(),
      // A forgotten amount would take the member off the list of unpaid, and out of the month's figures.
      id === undefined && !editor.total && '금액을 입력하지 않았습니다. 등록하면 납부한 것으로 표시됩니다.',
    ]
  }

  /**
   * Returns a warning about an unlikely payment day, such as one with last year's date typed in January: the member
   * would stay on the list of unpaid.
   */
  function dayDoubt() {
    const { date, items } = editor.shown
    if (date === dayOf(editor.start.data?.record?.actual_payment_date)) return ''
    const day = `납부일 ${withParticle(writtenDate(date), '은')}`
    const days = daysBetween(todayInSeoul(), date) ?? 0
    if (days > 0) return `${day} 아직 오지 않은 날입니다.`
    if (days < -OLDEST_DAYS) return `${day} 석 달보다 더 지난 날입니다.`
    const last = items
      .map((item) => (item.payment_type === 'one_time' ? '' : dayOf(item.paid.last?.actual_payment_date)))
      .reduce((latest, one) => (one > latest ? one : latest), '')
    if (date >= last) return ''
    return `${day} 이 수업의 최근 납부일 ${writtenDate(last)}보다 앞선 날입니다. 수납 목록에는 최근 납부만 표시됩니다.`
  }

  /** Returns warnings about payments and bills that already exist for the same lessons. */
  function repetitions(bills: OpenBill[]) {
    const payments = id === undefined ? paid.newsOf(editor.shown.items, editor.shown.date) : []
    const lines = [
      ...payments.map(
        ({ lesson_title, amount, actual_payment_date: day }) =>
          `${lesson_title}: ${writtenDate(day)} · ${formatWon(amount)} 납부`,
      ),
      ...bills.map(
        (bill) =>
          `${bill.product_name}: ${formatWon(bill.amount)} 청구서 ${isUnsettled(bill) ? '결제 취소' : '결제 대기 중'}`,
      ),
    ]
    return [
      lines.length && ['같은 수업에 이미 있는 내역입니다.', ...lines].join('\n'),
      bills.some((bill) => !bill.isDoubtful && !isUnsettled(bill)) &&
        '이 청구서로도 계속 결제할 수 있습니다. 쓰지 않을 청구서는 청구 내역에서 파기해 주세요.',
      bills.some(isUnsettled) &&
        '결제가 취소된 납부가 아직 수납 내역에 있습니다. 청구 내역에서 ‘취소 수납 조정’을 먼저 해 주세요.',
      bills.some(({ isDoubtful }) => isDoubtful) &&
        memberText('이름이 같은 회원이 있습니다. 누구의 청구서인지 청구 내역에서 수신번호를 확인해 주세요.'),
      paid.isUnknown && '이미 납부한 내역을 확인하지 못했습니다.',
    ]
  }

  async function readBills() {
    const { member, members, form } = editor
    if (id !== undefined) return []
    const namesakes = members
      .filter(({ value, label }) => label === member?.label && value !== form.member)
      .map(({ tel }) => tel)
    const payer = { name: member?.label, tel: member?.tel, namesakes }
    return readOpenBills(
      center,
      payer,
      form.items.map(({ lesson_id }) => lesson_id),
    )
  }

  /** Returns the paid days or visits of each lesson as text. If they look wrong, a second line says why. */
  function terms() {
    return editor.shown.items.flatMap((item) => {
      const { lesson_id, payment_type, paid: known, recorded } = item
      const doubt = recorded?.lesson_id === lesson_id ? undefined : known.doubt
      if (payment_type !== 'period' && !doubt) return []
      const title = editor.lessons.find(({ value }) => value === lesson_id)?.label
      const text = `${title}: ${payment_type === 'period' ? termText(item) : visitsText(known.visits)}`
      return doubt ? `${text}\n${DOUBTS[doubt]}` : text
    })
  }
}
