import { listPayssamInvoices, type PayssamInvoice } from '@/api/payssam'
import { readIfPossible } from '@/core/readIfPossible'
import { phoneDigits } from '@/utils/phone'

/** States of bills that can still be paid. */
const OPEN_STATES: PayssamInvoice['state'][] = ['draft', 'W', 'unknown']
/**
 * Returns whether the payment was cancelled, but the remaining visits haven't been entered yet. Until then the lesson counts as
 * paid for longer than it is.
 */
export const isUnsettled = ({ state, posting_status }: PayssamInvoice) =>
  state === 'C' && posting_status === 'review'

interface Payer {
  name?: string
  tel?: string
  /** Phone numbers of other members with the same name. */
  namesakes: string[]
}
export type OpenBill = PayssamInvoice & {
  /** The bill may belong to another member with the same name. */
  isDoubtful: boolean
}

/**
 * Returns the newest bills for these lessons that can still be paid, or for which `isUnsettled` is true. Returns none if
 * bills can't be loaded.
 */
export async function readOpenBills(center: string, payer: Payer, lessons: string[]): Promise<OpenBill[]> {
  if (!payer.name) return []
  const newest = { page: 1, page_size: 100, ordering: '-created_at' }
  const bills = await readIfPossible((signal) => listPayssamInvoices(center, newest, signal))
  const meant = (bills?.results ?? []).filter(
    (bill) =>
      (OPEN_STATES.includes(bill.state) || isUnsettled(bill)) &&
      bill.member_name === payer.name &&
      // Keep bills for which the server sends no lessons.
      (!bill.lines || bill.lines.some(({ lesson_id }) => lessons.includes(String(lesson_id)))),
  )
  // Bills have the member's name, but no id: the phone number distinguishes namesakes.
  return meant.flatMap((bill) => {
    const wentTo = (tel = '') => !!tel && phoneDigits(tel) === phoneDigits(bill.phone)
    const isOthers = payer.namesakes.some(wentTo)
    if (isOthers && !wentTo(payer.tel)) return []
    return { ...bill, isDoubtful: payer.namesakes.length > 0 && (isOthers || !wentTo(payer.tel)) }
  })
}
