import { computed, shallowRef } from 'vue'
import { failureKind, statusOf } from '@/core/errors'
import { copyOf } from '@/utils/copyOf'
import { isSavedAs } from '@/utils/isSavedAs'

/** Told by whoever stands before the server, or for want of a session: nobody has looked at the body. */
const UNREAD = [0, 401, 408, 429, 502, 503, 504]
const isRead = (cause: unknown) => !UNREAD.includes(statusOf(cause))
const isSame = (one: object, other: object) => JSON.stringify(one) === JSON.stringify(other)

/**
 * Saves one record again and again. Whoever writes on after a lost answer would be refused because of their own words, or make
 * the record a second time. So these go first, once more and under the same key: the server takes them for the repetition that
 * they are, and its answer is what the new words `follow`. Where it knows no keys, the record is `read` instead, and followed
 * if it holds exactly what was sent.
 */
export function createSavesInOrder<Body extends object, Answer>(options: {
  send: (body: Body) => Promise<Answer>
  /** Takes over the identity and the revision of what turned out to be stored. */
  follow: (stored: Answer, body: Body) => unknown
  /** Where the server knows no keys: the record as it is by now, or the one that a first save may have made. */
  read?: (body: Body) => Promise<Answer | undefined>
  /** Where the record has other fields than what is sent; its `revision` tells nothing. */
  isHeld?: (stored: Answer & object, body: Body) => boolean
}) {
  const { send, follow, read, isHeld = holdsAll } = options
  /** Perhaps stored: sent without a clear answer, or touched by another write. */
  const unanswered = shallowRef<{ bodies: Body[]; stored?: Answer }>()
  return {
    save,
    /** Another record is in the form, or its words were given up. */
    forget,
    /** With `read`: another write, such as that of a photo, may have given a new revision to what the server has. */
    doubt: (held: Body) =>
      void (unanswered.value = { bodies: [...(unanswered.value?.bodies ?? []), copyOf(held)] }),
    isUnanswered: computed(() => !!unanswered.value),
  }

  /** `write` is asked anew for the body once the earlier one is settled. */
  async function save(write: () => Body) {
    const found = read ? await lookForEarlier(read, write()) : await repeatEarlier(write())
    if (found) return found
    const body = copyOf(write())
    try {
      const answer = await send(body)
      forget()
      return answer
    } catch (cause) {
      if (failureKind(cause) === 'uncertain') unanswered.value = { bodies: [body] }
      else if (isRead(cause)) forget()
      throw cause
    }
  }

  async function repeatEarlier(next: Body) {
    const earlier = unanswered.value
    const [body] = earlier?.bodies ?? []
    if (!earlier || !body || (!earlier.stored && isSame(body, next))) return
    try {
      earlier.stored ??= await send(body)
      await follow(earlier.stored, body)
    } catch (cause) {
      // The server may stumble over just what has been corrected meanwhile.
      if (earlier.stored || !isRead(cause)) throw cause
    }
    forget()
  }

  /** Answers with the record where nothing is left to save: the server would refuse the same once more. */
  async function lookForEarlier(look: NonNullable<typeof read>, next: Body) {
    const { bodies } = unanswered.value ?? { bodies: [] }
    if (!bodies.length) return
    const stored = await look(bodies[0]!).catch((cause: unknown) => {
      // A record that is gone, or closed to this user, is the next save's to tell.
      if (!isRead(cause) || failureKind(cause) === 'uncertain') throw cause
    })
    const held = stored ? bodies.find((body) => isHeld(stored, body)) : undefined
    const isDone = held && isSame(held, next)
    if (stored && held && !isDone) await follow(stored, held)
    forget()
    return isDone ? stored : undefined
  }

  function forget() {
    unanswered.value = undefined
  }
}

const holdsAll = (stored: object, body: object) =>
  isSavedAs(stored, { ...body, revision: undefined }, { inOrder: true })
