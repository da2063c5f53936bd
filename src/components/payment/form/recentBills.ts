import { listPayssamInvoices, readPayssamConnection, type PayssamInvoice } from '@/api/payssam'
import { failureKind } from '@/core/errors'
import { daysLater, momentOf, todayInSeoul } from '@/utils/dates'
import { phoneDigits } from '@/utils/phone'

/** Sent, and neither paid nor taken back. */
const OPEN_STATES: PayssamInvoice['state'][] = ['draft', 'W', 'unknown']
const PAGE_SIZE = 50
/** Nobody pays by a bill that is older. */
const DAYS = 62

interface RecentBills {
  /** The centre sends bills, or once did. */
  isUsed: boolean
  /** Newest first. */
  bills: PayssamInvoice[]
}

/**
 * The bills of the last two months; of a list that is known already, only the newest page is read again. The server can't be asked
 * for those that wait for their payment. Who may not read bills may still record money.
 */
export async function readRecentBills(
  center: string,
  known?: RecentBills,
  signal?: AbortSignal,
): Promise<RecentBills> {
  try {
    const isUsed = known?.isUsed ?? (await sendsBills(center, signal))
    if (!isUsed) return { isUsed, bills: [] }
    const newest = await readPages(center, known ? 1 : Infinity, signal)
    const ids = new Set(newest.map(({ id }) => id))
    return { isUsed, bills: [...newest, ...(known?.bills ?? []).filter(({ id }) => !ids.has(id))] }
  } catch (cause) {
    if (failureKind(cause) === 'uncertain') throw cause
    return { isUsed: false, bills: [] }
  }
}

async function sendsBills(center: string, signal?: AbortSignal) {
  const { active, has_history } = await readPayssamConnection(center, signal)
  return active || has_history
}

async function readPages(center: string, most: number, signal?: AbortSignal) {
  const oldest = momentOf(daysLater(todayInSeoul(), -DAYS))
  const bills: PayssamInvoice[] = []
  for (let page = 1; page <= most; page++) {
    const params = { page, page_size: PAGE_SIZE, ordering: '-created_at' }
    const { results } = await listPayssamInvoices(center, params, signal)
    bills.push(...results)
    const last = results.at(-1)
    if (results.length < PAGE_SIZE || momentOf(last?.created_at) < oldest) break
  }
  return bills
}

interface Billed {
  name?: string
  tel?: string
  /** The phones of others who are called the same. */
  namesakes: string[]
}
/** The money went back, but the payment still stands in the records: what is told of the paid time isn't true. */
export const isUnsettled = ({ state, posting_status }: PayssamInvoice) =>
  state === 'C' && posting_status === 'review'

/**
 * The bills for one of these lessons that somebody can still pay, or has to settle after a cancelled payment. They tell a name and
 * no key: of two who share it the phone decides, and where that doesn't, `isCertain` is false.
 */
export function openBillsOf({ name, tel, namesakes }: Billed, lessons: string[], bills: PayssamInvoice[]) {
  return bills
    .filter(
      (bill) =>
        (OPEN_STATES.includes(bill.state) || isUnsettled(bill)) &&
        bill.member_name === name &&
        // A list may tell no lessons.
        (!bill.lines || bill.lines.some(({ lesson_id }) => lessons.includes(String(lesson_id)))),
    )
    .map((bill) => {
      const isAnswered = (phone = '') => !!phone && phoneDigits(phone) === phoneDigits(bill.phone)
      return { bill, isOwn: isAnswered(tel), isOther: namesakes.some(isAnswered) }
    })
    .filter(({ isOwn, isOther }) => isOwn || !isOther)
    .map(({ bill, isOwn, isOther }) => ({ bill, isCertain: !namesakes.length || (isOwn && !isOther) }))
}
