import { failureKind } from '@/core/errors'

/** Server times are in whole seconds, so a difference can be off by this much. */
const ROUNDING_MS = 2_000
/** A request may reach the server this long after the client has given up on it. */
const LATE_MS = 10_000

/**
 * Submits signed documents, such as a guardian's form or a contract. A signed version is never resent
 * automatically, because a consent may have been withdrawn since. After a request without a response, the
 * document is loaded first, and the current version is sent only if no signature has arrived.
 */
export function createSignedWrite<Answer>(
  /** Loads the signed document. Returns `undefined` if nobody has signed it yet. */
  find: () => Promise<Answer | undefined>,
  /**
   * Returns how many milliseconds ago the document was signed, or NaN if unknown. Needed if several people can sign it: only a
   * signature that arrived during one of our requests counts as our own. Calculate it from server times, because the device's
   * clock may be wrong.
   */
  ageOf?: (answer: Answer) => number,
) {
  /**
   * Signed versions sent without a clear response. Uses `Date.now()`, because `performance.now()` stops while
   * a phone sleeps.
   */
  let sent: { text: string; from: number; until: number }[] = []
  return {
    sign,
    /** Call this when another document is shown. */
    forget: () => void (sent = []),
  }

  /**
   * Submits the document and returns the signed one. `body` is the signed content, without the password that `send` adds. In the
   * result, `isEarlier` means that the server has a version without the latest changes; `isOwn` is `false` if somebody else may
   * have signed.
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
      // An earlier request, or another person's, may have arrived first: the server then refuses this one.
      else if (sent.length || ageOf) {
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
