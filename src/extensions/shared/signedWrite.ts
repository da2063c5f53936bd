import { failureKind } from '@/core/errors'

/**
 * For what people sign: a guardian's form, a contract. What was signed once is never sent again by itself, since a consent may have
 * been taken back meanwhile. After a lost answer the document is read first, and only where it still waits for a signature does the
 * present one go.
 */
export function createSignedWrite<Answer>(
  /** The document as it was handed in, by whichever attempt; undefined while it waits. */
  find: () => Promise<Answer | undefined>,
) {
  /** Signed, and sent without a clear answer. */
  let sent: string[] = []
  return {
    sign,
    /** Another document is on screen. */
    forget: () => void (sent = []),
  }

  /**
   * `body` is what is signed, without the password that goes along. `isEarlier`: the server holds an earlier version; what was
   * changed since is not in it.
   */
  async function sign(body: object, send: () => Promise<Answer>) {
    const earlier = sent.length ? await find() : undefined
    if (earlier) return told(earlier, body)
    try {
      return { answer: await send(), isEarlier: false }
    } catch (cause) {
      if (failureKind(cause) === 'uncertain') sent.push(JSON.stringify(body))
      // The earlier one may have arrived just now: then the server refuses every other, for ever.
      else if (sent.length) {
        const late = await find().catch(() => undefined)
        if (late) return told(late, body)
      }
      throw cause
    }
  }

  function told(answer: Answer, body: object) {
    const text = JSON.stringify(body)
    return { answer, isEarlier: sent.some((one) => one !== text) }
  }
}
