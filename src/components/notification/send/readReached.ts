import { listNotificationHistory } from '@/api/messages'
import { logFailure } from '@/core/errors'
import { momentOf } from '@/utils/dates'
import type { NotificationRecipient } from '@/utils/notificationRecipients'
import { phoneDigits } from '@/utils/phone'

/**
 * By which the clocks of this device and of the server may differ, in milliseconds. With more, "the bus comes in ten minutes" of
 * before would pass for the same words of now.
 */
const CLOCKS = 60_000

/** The numbers at which a message has been taken since then, as the history tells; none where it can't be read. */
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
      .filter(({ sent_at, created_at }) => momentOf(sent_at || created_at) >= since - CLOCKS)
      .map(({ phone_number, tel, to }) => phoneDigits(phone_number || tel || to)),
  )
  return recipients.map(({ tel }) => tel).filter((tel) => reached.has(tel))
}
