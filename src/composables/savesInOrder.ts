import { computed, ref, shallowRef } from 'vue'
import { failureKind, statusOf, UNCERTAIN_BUT_REPEATABLE } from '@/core/errors'
import { copyOf } from '@/utils/copyOf'
import { isSavedAs } from '@/utils/isSavedAs'
import { SILENT_AGAIN } from './idempotentWrite'

/**
 * Statuses of requests that failed before the server read their body: no response, a gateway's error or a
 * missing session.
 */
const UNREAD = [0, 401, 408, 429, 502, 503, 504]
const isRead = (cause: unknown) => !UNREAD.includes(statusOf(cause))
const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)

/**
 * Saves a record repeatedly while the user keeps editing it. After a request without a response the server may already hold the
 * earlier text; it would refuse the next save as a conflict, or create a second record. So the earlier request is repeated first,
 * with the same idempotency key, and `follow` takes over its response. For servers without such keys the record is loaded with
 * `read` instead, and followed if it holds exactly the sent values.
 */
export function createSavesInOrder<Body extends object, Answer>(options: {
  send: (body: Body) => Promise<Answer>
  /** Takes over the id and revision of the stored record. */
  follow: (stored: Answer, body: Body) => unknown
  /** Loads the current record, or the one that the first save may have created. Only for servers without idempotency keys. */
  read?: (body: Body) => Promise<Answer | undefined>
  /** Compares a stored record with a sent body, if their fields differ. Ignores `revision`. */
  isHeld?: (stored: Answer & object, body: Body) => boolean
  /**
   * Returns the values of a new record that can't be changed later, such as its members. Lock these fields while `isFixed`: after
   * one request without a response. After a second one they are free again, and changing them creates another record.
   */
  lasting?: (body: Body) => unknown
}) {
  const { send, follow, read, isHeld = holdsAll, lasting } = options
  /** Bodies that may have been saved: sent without a clear response, or changed by another write. */
  const unanswered = shallowRef<{ bodies: Body[]; stored?: Answer }>()
  /** Number of consecutive saves without a clear response. */
  const silences = ref(0)
  /** The server has confirmed the new record. */
  const isMade = ref(false)
  return {
    save,
    forget,
    /** Call this when another write, such as a photo upload, may have changed the record's revision. Needs `read`. */
    doubt: (held: Body) =>
      void (unanswered.value = { bodies: [...(unanswered.value?.bodies ?? []), copyOf(held)] }),
    isUnanswered: computed(() => !!unanswered.value),
    isFixed: computed(() => !!lasting && (isMade.value || silences.value === 1)),
    /** Message for a save whose result is unknown. */
    note: () => (lasting && silences.value > 1 && !isMade.value ? SILENT_AGAIN : UNCERTAIN_BUT_REPEATABLE),
  }

  /** Call this when another record is loaded or the edits are discarded. */
  function forget() {
    settle()
    isMade.value = false
  }

  /**
   * `write` returns the body. It may be called twice, because settling an earlier save can change the
   * record's revision.
   */
  async function save(write: () => Body) {
    try {
      return await saveInOrder(write)
    } catch (cause) {
      if (unanswered.value && failureKind(cause) === 'uncertain') silences.value++
      throw cause
    }
  }

  async function saveInOrder(write: () => Body) {
    const found = read ? await lookForEarlier(read, write()) : await repeatEarlier(write())
    if (found) return found
    const body = copyOf(write())
    try {
      const answer = await send(body)
      settle()
      return answer
    } catch (cause) {
      if (failureKind(cause) === 'uncertain') unanswered.value = { bodies: [body] }
      else if (isRead(cause)) settle()
      throw cause
    }
  }

  async function repeatEarlier(next: Body) {
    const earlier = unanswered.value
    const [body] = earlier?.bodies ?? []
    if (!earlier || !body || (!earlier.stored && isSame(body, next))) return
    if (lasting && !isMade.value && !isSame(lasting(body), lasting(next))) return settle()
    try {
      earlier.stored ??= await send(body)
      isMade.value = true
      await follow(earlier.stored, body)
    } catch (cause) {
      // Continue if the server has refused the earlier text: the new one may correct the error.
      if (earlier.stored || !isRead(cause)) throw cause
    }
    unanswered.value = undefined
  }

  /**
   * Checks whether the server has stored an earlier save that got no clear response. Returns the record if it
   * already equals `next`: saving that again would be refused as outdated.
   */
  async function lookForEarlier(look: NonNullable<typeof read>, next: Body) {
    const { bodies } = unanswered.value ?? { bodies: [] }
    if (!bodies.length) return
    const stored = await look(bodies[0]!).catch((cause: unknown) => {
      // Continue if the record is deleted or not accessible: the following save reports it.
      if (!isRead(cause) || failureKind(cause) === 'uncertain') throw cause
    })
    const held = stored ? bodies.find((body) => isHeld(stored, body)) : undefined
    const isDone = held && isSame(held, next)
    if (stored && held && !isDone) await follow(stored, held)
    settle()
    return isDone ? stored : undefined
  }

  function settle() {
    unanswered.value = undefined
    silences.value = 0
  }
}

const holdsAll = (stored: object, body: object) =>
  isSavedAs(stored, { ...body, revision: undefined }, { inOrder: true })
