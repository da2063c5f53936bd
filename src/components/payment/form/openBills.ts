import { listPayssamInvoices, type PayssamInvoice } from '@/api/payssam'
import { readIfPossible } from '@/core/readIfPossible'
import { phoneDigits } from '@/utils/phone'

/** Sent, and neither paid nor taken back. */
const OPEN_STATES: PayssamInvoice['state'][] = ['draft', 'W', 'unknown']
/** The money went back, but the payment still stands in the records: what is told of the paid time isn't true. */
export const isUnsettled = ({ state, posting_status }: PayssamInvoice) =>
  state === 'C' && posting_status === 'review'

interface Payer {
  name?: string
  tel?: string
  /** The phones of others who are called the same. */
  namesakes: string[]
}
export type OpenBill = PayssamInvoice & {
  /** It may be that of somebody with the same name. */
  isDoubtful: boolean
}

/**
 * Among the centre's newest bills those for one of these lessons that somebody can still pay, or has to settle after a cancelled
 * payment. Where bills can't be read there are none.
 */
export async function readOpenBills(center: string, payer: Payer, lessons: string[]): Promise<OpenBill[]> {
  if (!payer.name) return []
  const newest = { page: 1, page_size: 50, ordering: '-created_at' }
  const bills = await readIfPossible((signal) => listPayssamInvoices(center, newest, signal))
  const meant = (bills?.results ?? []).filter(
    (bill) =>
      (OPEN_STATES.includes(bill.state) || isUnsettled(bill)) &&
      bill.member_name === payer.name &&
      // A list may tell no lessons.
      (!bill.lines || bill.lines.some(({ lesson_id }) => lessons.includes(String(lesson_id)))),
  )
  // Bills tell a name and no key: of two who share it the phone decides.
  return meant.flatMap((bill) => {
    const wentTo = (tel = '') => !!tel && phoneDigits(tel) === phoneDigits(bill.phone)
    const isOthers = payer.namesakes.some(wentTo)
    if (isOthers && !wentTo(payer.tel)) return []
    return { ...bill, isDoubtful: payer.namesakes.length > 0 && (isOthers || !wentTo(payer.tel)) }
  })
}
