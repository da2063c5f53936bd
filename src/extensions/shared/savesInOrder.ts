import { computed, shallowRef } from 'vue'
import { failureKind, statusOf } from '@/core/errors'
import { copyOf } from '@/utils/copyOf'

/** Told by whoever stands before the server, or for want of a session: nobody has looked at the body. */
const UNREAD = [0, 401, 408, 429, 502, 503, 504]
const isRead = (cause: unknown) => !UNREAD.includes(statusOf(cause))
const isSame = (one: object, other: object) => JSON.stringify(one) === JSON.stringify(other)

/**
 * Saves one record again and again. Whoever writes on after a lost answer would be refused because of their own words, or make
 * the record a second time. So these go first, once more and under the same key: the server takes them for the repetition that
 * they are, and its answer is what the new words `follow`.
 */
export function createSavesInOrder<Body extends object, Answer>(options: {
  send: (body: Body) => Promise<Answer>
  /** Takes over the identity and the revision of what turned out to be stored. */
  follow: (stored: Answer, body: Body) => unknown
}) {
  const { send, follow } = options
  /** Sent without a clear answer: perhaps it was stored. */
  const unanswered = shallowRef<{ body: Body; stored?: Answer }>()
  return {
    save,
    /** Another record is in the form, or its words were given up. */
    forget,
    isUnanswered: computed(() => !!unanswered.value),
  }

  /** `write` is asked anew for the body once the earlier one is settled. */
  async function save(write: () => Body) {
    const earlier = unanswered.value
    if (earlier && (earlier.stored || !isSame(earlier.body, write()))) await settle(earlier)
    const body = copyOf(write())
    try {
      const answer = await send(body)
      forget()
      return answer
    } catch (cause) {
      if (failureKind(cause) === 'uncertain') unanswered.value = { body }
      else if (isRead(cause)) forget()
      throw cause
    }
  }

  async function settle(earlier: { body: Body; stored?: Answer }) {
    try {
      earlier.stored ??= await send(earlier.body)
      await follow(earlier.stored, earlier.body)
    } catch (cause) {
      // The server may stumble over just what has been corrected meanwhile.
      if (earlier.stored || !isRead(cause)) throw cause
    }
    forget()
  }

  function forget() {
    unanswered.value = undefined
  }
}
