import type { PaymentItem } from '@/api/payments'
import type { Question } from '@/core/overlay/ask'
import { writtenDate } from '@/utils/dates'
import { formatWon } from '@/utils/won'
import { isUnsettled, type openBillsOf } from './recentBills'

const STILL_PAYABLE = '이 청구서로도 계속 결제할 수 있습니다. 쓰지 않을 청구서는 청구 내역에서 파기해 주세요.'
const TO_BE_SETTLED =
  '결제가 취소된 납부가 아직 수납 내역에 있습니다. 청구 내역에서 ‘취소 수납 조정’을 먼저 해 주세요.'
const PERHAPS_OF_NAMESAKE =
  '이름이 같은 회원이 있습니다. 누구의 청구서인지 청구 내역에서 수신번호를 확인해 주세요.'

interface Found {
  isInvoice: boolean
  /** Payments for the same lessons that people may not know of. */
  news: PaymentItem[]
  bills: ReturnType<typeof openBillsOf>
  /** Terms that stand in the form now, and didn't when its button was pressed. */
  terms: string[]
}

/** What is asked before a payment or a bill goes out; nothing when all is as people saw it. */
export function paidQuestion({ isInvoice, news, bills, terms }: Found): Question | undefined {
  if (!news.length && !bills.length)
    return terms.length
      ? {
          title: '적용 기간이 맞나요?',
          message: textOf([['이미 납부된 기간을 확인해 적용 기간을 정했습니다.'], terms]),
          confirmText: isInvoice ? '이 기간으로 보내기' : '이 기간으로 등록',
          cancelText: '기간 고치기',
          type: 'warning',
        }
      : undefined
  const isCertain = (one: Found['bills'][number]) => one.isCertain
  return {
    title: isInvoice ? '그래도 청구서를 보낼까요?' : '한 번 더 등록할까요?',
    message: textOf([
      ['같은 수업에 이미 있는 내역입니다.'],
      [
        ...news.map(
          ({ lesson_title, amount, actual_payment_date: day }) =>
            `${lesson_title}: ${writtenDate(day)} · ${formatWon(amount)} 납부`,
        ),
        ...bills.map(
          ({ bill }) =>
            `${bill.product_name}: ${formatWon(bill.amount)} 청구서 ${isUnsettled(bill) ? '결제 취소' : '결제 대기 중'}`,
        ),
      ],
      bills.some((one) => isCertain(one) && !isUnsettled(one.bill)) ? [STILL_PAYABLE] : [],
      bills.some(({ bill }) => isUnsettled(bill)) ? [TO_BE_SETTLED] : [],
      bills.every(isCertain) ? [] : [PERHAPS_OF_NAMESAKE],
      terms.length ? [`이번 ${isInvoice ? '청구' : '납부'}의 적용 기간은 다음과 같습니다.`, ...terms] : [],
    ]),
    confirmText: isInvoice ? '그래도 보내기' : '그래도 등록',
    type: 'warning',
  }
}

const textOf = (paragraphs: string[][]) =>
  paragraphs
    .filter(({ length }) => length)
    .map((lines) => lines.join('\n'))
    .join('\n\n')
