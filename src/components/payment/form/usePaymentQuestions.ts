import type { PaymentItem } from '@/api/payments'
import { useAsk, type Question } from '@/core/overlay/ask'
import { daysBetween, todayInSeoul, writtenDate } from '@/utils/dates'
import { withParticle } from '@/utils/particles'
import { formatWon } from '@/utils/won'
import { doubtAbout, type Doubt } from '../paidTime'
import { isUnsettled, readOpenBills, type OpenBill } from './openBills'
import type { PaymentEditor } from './usePaymentForm'

const OLDEST_DAYS = 92
/** While a question stands longer than this, the family may pay its open bill: then all is looked up again. */
export const SOON_MS = 10_000

/**
 * All questions before a payment is recorded or a bill is sent. An ordinary payment takes none, and what can't be looked up asks none.
 * `check` answers whether all is filled in.
 */
export function usePaymentQuestions(editor: PaymentEditor, check = editor.check) {
  const { center, id, isInvoice, paid } = editor
  const ask = useAsk()
  /** The question to which people have said yes: nobody is asked the same twice. */
  let agreed = ''
  return { isMeant }

  /** Answers whether the payment is filled in, and wanted as it stands. */
  async function isMeant() {
    const seen = terms().map(({ text }) => text)
    const bills = await lookAgain()
    if (!check()) return false
    for (const slip of isInvoice ? [] : [dayQuestion(), amountQuestion()])
      if (slip && !(await ask(slip))) return false
    return isWanted(seen, bills)
  }

  /** In January many write last year, or the year to come in December: the member would stay on the list of unpaid. */
  function dayQuestion(): Question | undefined {
    const { date } = editor.shown
    const isRecorded = date === editor.start.data?.record?.actual_payment_date?.slice(0, date.length)
    const doubt = isRecorded ? '' : dayDoubt(date)
    if (!doubt) return undefined
    return {
      title: '납부일이 맞나요?',
      message: `${withParticle(writtenDate(date), '은')} ${doubt}`,
      confirmText: '이 날짜로 저장',
      cancelText: '날짜 고치기',
      type: 'warning',
    }
  }

  function dayDoubt(date: string) {
    const days = daysBetween(todayInSeoul(), date) ?? 0
    if (days > 0) return '아직 오지 않은 날입니다.'
    if (days < -OLDEST_DAYS) return '석 달보다 더 지난 날입니다.'
    const lessons = editor.form.items.filter(({ payment_type }) => payment_type !== 'one_time')
    const last = paid.lastPaidOn(lessons.map(({ lesson_id }) => lesson_id))
    if (date >= last) return ''
    return `이 수업의 최근 납부일 ${writtenDate(last)}보다 앞선 날입니다. 수납 목록에는 최근 납부만 표시됩니다.`
  }

  /** A forgotten amount would take the member off the list of unpaid, and out of the month's figures. */
  function amountQuestion(): Question | undefined {
    if (id !== undefined || editor.total) return undefined
    return {
      title: '0원으로 등록할까요?',
      message: '금액을 입력하지 않았습니다. 등록하면 납부한 것으로 표시됩니다.',
      confirmText: '0원으로 등록',
      cancelText: '금액 입력',
      type: 'warning',
    }
  }

  /** Asks about terms that are odd or that nobody has `seen` yet, and about money or bills that may be the same. */
  async function isWanted(seen: string[], bills: OpenBill[]): Promise<boolean> {
    const odd = terms().filter(({ text, doubt }) => doubt || !seen.includes(text))
    const payments = id === undefined ? paid.newsOf(lessonIds(), editor.shown.date) : []
    const question = questionAbout(isInvoice, odd, payments, bills, paid.isUnknown)
    const asked = JSON.stringify([editor.form.member, question])
    if (!question || asked === agreed) return true
    const since = Date.now()
    if (!(await ask(question))) return false
    agreed = asked
    if (Date.now() - since < SOON_MS) return true
    const later = await lookAgain()
    return isWanted(
      terms().map(({ text }) => text),
      later,
    )
  }

  /** Loads what has been paid by now, and returns the open bills for the same lessons. */
  async function lookAgain() {
    const { member, members, form } = editor
    const namesakes = members
      .filter(({ value, label }) => label === member?.label && value !== form.member)
      .map(({ tel }) => tel)
    const payer = { name: member?.label, tel: member?.tel, namesakes }
    const [bills] = await Promise.all([
      id === undefined ? readOpenBills(center, payer, lessonIds()) : [],
      paid.lookAgain(),
    ])
    return bills
  }

  function lessonIds() {
    return editor.form.items.map(({ lesson_id }) => lesson_id)
  }

  /** For which days the lessons are paid, as people read it. */
  function terms() {
    return editor.shown.items
      .filter(({ payment_type }) => payment_type === 'period')
      .map(({ lesson_id, recorded, applied_start_date: start, next_payment_date: next }) => {
        const title = editor.lessons.find(({ value }) => value === lesson_id)?.label
        const known = recorded?.lesson_id === lesson_id ? undefined : paid.termsOf(lesson_id)
        return {
          text: `${title}: 적용 시작일 ${writtenDate(start)}, 다음 납부일 ${writtenDate(next)}`,
          doubt: known && doubtAbout({ start, next }, known, editor.shown.date, todayInSeoul()),
        }
      })
  }
}

type ShownTerm = { text: string; doubt?: Doubt }
const DOUBTS: Record<Doubt, string> = {
  endsBeforePaid: '이미 납부된 기간보다 먼저 끝납니다. 저장하면 다음 납부일이 앞당겨집니다.',
  isOver: '이미 지난 기간입니다. 저장해도 기간 만료로 표시됩니다.',
}
const NOT_CHECKED = '이미 납부한 내역을 확인하지 못했습니다. 그래도 진행할까요?'

function questionAbout(
  isInvoice: boolean,
  terms: ShownTerm[],
  payments: PaymentItem[],
  bills: OpenBill[],
  isUnknown: boolean,
): Question | undefined {
  const termLines = terms.flatMap(({ text, doubt }) => (doubt ? [text, DOUBTS[doubt]] : [text]))
  if (isUnknown) termLines.push(NOT_CHECKED)
  const goOn = isInvoice ? '그래도 보내기' : '그래도 등록'
  if (!payments.length && !bills.length) {
    if (!termLines.length) return undefined
    const message = termLines.join('\n')
    if (!terms.length) return { title: '납부 내역 확인', message, confirmText: goOn, type: 'warning' }
    return {
      title: '적용 기간이 맞나요?',
      message,
      confirmText: isInvoice ? '이 기간으로 보내기' : '이 기간으로 등록',
      cancelText: '기간 고치기',
      type: 'warning',
    }
  }
  const paragraphs = [
    ['같은 수업에 이미 있는 내역입니다.'],
    [
      ...payments.map(
        ({ lesson_title, amount, actual_payment_date: day }) =>
          `${lesson_title}: ${writtenDate(day)} · ${formatWon(amount)} 납부`,
      ),
      ...bills.map(
        (bill) =>
          `${bill.product_name}: ${formatWon(bill.amount)} 청구서 ${isUnsettled(bill) ? '결제 취소' : '결제 대기 중'}`,
      ),
    ],
    bills.some((bill) => !bill.isDoubtful && !isUnsettled(bill)) && [
      '이 청구서로도 계속 결제할 수 있습니다. 쓰지 않을 청구서는 청구 내역에서 파기해 주세요.',
    ],
    bills.some(isUnsettled) && [
      '결제가 취소된 납부가 아직 수납 내역에 있습니다. 청구 내역에서 ‘취소 수납 조정’을 먼저 해 주세요.',
    ],
    bills.some(({ isDoubtful }) => isDoubtful) && [
      '이름이 같은 회원이 있습니다. 누구의 청구서인지 청구 내역에서 수신번호를 확인해 주세요.',
    ],
    terms.length && [`이번 ${isInvoice ? '청구' : '납부'}의 적용 기간은 다음과 같습니다.`, ...termLines],
  ]
  return {
    title: isInvoice
      ? '그래도 청구서를 보낼까요?'
      : payments.length
        ? '한 번 더 등록할까요?'
        : '그래도 등록할까요?',
    message: paragraphs.flatMap((lines) => (lines ? [lines.join('\n')] : [])).join('\n\n'),
    confirmText: goOn,
    type: 'warning',
  }
}
