import { listNotificationHistory } from '@/api/messages'
import { logFailure } from '@/core/errors'
import { timestampOf } from '@/utils/dates'
import type { NotificationRecipient } from '@/utils/notificationRecipients'
import { phoneDigits } from '@/utils/phone'

/**
 * Possible difference between the clocks of this device and the server, in milliseconds. If it were larger, an earlier message
 * with the same text, such as "the bus comes in ten minutes", would be taken for this one.
 */
const CLOCKS = 60_000

/**
 * Returns the phone numbers that have received this text since `since`, according to the history. Returns none if it can't be
 * loaded.
 */
export async function readReached(
  center: string,
  recipients: readonly NotificationRecipient[],
  text: string,
  since: number,
) {
  const history = await listNotificationHistory(center).catch((cause) => {
    logFailure('message history', cause)
    return []
  })
  const reached = new Set(
    history
      .filter(({ is_success, message }) => is_success === true && message?.trim() === text.trim())
      .filter(({ sent_at, created_at }) => timestampOf(sent_at || created_at) >= since - CLOCKS)
      .map(({ phone_number, tel, to }) => phoneDigits(phone_number || tel || to)),
  )
  return recipients.map(({ tel }) => tel).filter((tel) => reached.has(tel))
}
