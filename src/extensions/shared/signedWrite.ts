import { failureKind } from '@/core/errors'

/** Servers give times in whole seconds, so a difference may be wrong by so much. */
const ROUNDING_MS = 2_000
/** A request may still arrive so long after the client has given it up. */
const LATE_MS = 10_000

/**
 * For what people sign: a guardian's form, a contract. What was signed once is never sent again by itself, since a consent may have
 * been taken back meanwhile. After a lost answer the document is read first, and only where it still waits for a signature does the
 * present one go.
 */
export function createSignedWrite<Answer>(
  /** The document as it was handed in, by whichever attempt; undefined while it waits. */
  find: () => Promise<Answer | undefined>,
  /**
   * Where several people can sign the same: how long ago that was, in milliseconds and by the server's own times; the device's clock
   * may be wrong. NaN where it can't be told. Then only what came while an attempt was under way is taken for it.
   */
  ageOf?: (answer: Answer) => number,
) {
  /** Signed, and sent without a clear answer. `performance.now()` would stand still while a phone sleeps. */
  let sent: { text: string; from: number; until: number }[] = []
  return {
    sign,
    /** Another document is on screen. */
    forget: () => void (sent = []),
  }

  /**
   * `body` is what is signed, without the password that goes along. `isEarlier`: the server holds an earlier version; what was
   * changed since is not in it. `isOwn` is false where somebody else may have signed.
   */
  async function sign(body: object, send: () => Promise<Answer>) {
    const earlier = sent.length ? await find() : undefined
    if (earlier) return told(earlier, body)
    const from = Date.now()
    try {
      return { answer: await send(), isEarlier: false, isOwn: true }
    } catch (cause) {
      if (failureKind(cause) === 'uncertain')
        sent.push({ text: JSON.stringify(body), from, until: Date.now() })
      // The earlier one may have arrived just now: then the server refuses every other, for ever.
      else if (sent.length) {
        const late = await find().catch(() => undefined)
        if (late) return told(late, body)
      }
      throw cause
    }
  }

  function told(answer: Answer, body: object) {
    const signedAt = Date.now() - (ageOf?.(answer) ?? NaN)
    const own = ageOf
      ? sent.filter(({ from, until }) => signedAt > from - ROUNDING_MS && signedAt < until + LATE_MS)
      : sent
    const text = JSON.stringify(body)
    return { answer, isEarlier: own.some((one) => one.text !== text), isOwn: own.length > 0 }
  }
}
