import { defineStore } from 'pinia'
import { currentAccount } from '@/core/session/authSession'

/** How long a message counts as just sent, in milliseconds. */
const LATELY = 10 * 60_000

interface SentMessage {
  center: string
  text: string
  /** Time of a scheduled message, as the form holds it; empty for one that was sent at once. */
  reservedAt: string
  tels: readonly string[]
}

/** Messages that this window has just sent, so that nobody repeats them by mistake. */
export const useSentMessages = defineStore('sentMessages', () => {
  let sent: (SentMessage & { account: string; at: number })[] = []

  function add(message: SentMessage) {
    sent.push({ ...message, account: currentAccount(), at: Date.now() })
  }

  function list(center: string) {
    sent = sent.filter(({ at }) => Date.now() - at < LATELY)
    return sent.filter((one) => one.center === center && one.account === currentAccount())
  }

  return {
    add,
    /** Returns the phone numbers that have just been sent the same text, or for which it is scheduled at the same time. */
    reached: ({ center, text, reservedAt }: Omit<SentMessage, 'tels'>) =>
      new Set(
        list(center)
          .filter((one) => one.text === text && one.reservedAt === reservedAt)
          .flatMap(({ tels }) => tels),
      ),
    /** Returns the latest text that was sent immediately, not scheduled. */
    latest: (center: string) => list(center).findLast(({ reservedAt }) => !reservedAt)?.text,
  }
})
