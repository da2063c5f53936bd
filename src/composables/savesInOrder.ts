import { computed, ref, shallowRef } from 'vue'
import { failureKind, statusOf, UNCERTAIN_BUT_REPEATABLE } from '@/core/errors'
import { copyOf } from '@/utils/copyOf'
import { isSavedAs } from '@/utils/isSavedAs'
import { SILENT_AGAIN } from './settledWrite'

/** No answer, or one of a gateway or for want of a session: the server hasn't looked at the body. */
const UNREAD = [0, 401, 408, 429, 502, 503, 504]
const isRead = (cause: unknown) => !UNREAD.includes(statusOf(cause))
const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)

/**
 * Saves one record again and again, while people write on. After a lost answer the server may hold their earlier words, and would
 * refuse the new ones as somebody else's change, or make a second record. So the earlier ones are sent once more first, under the
 * same key: the server knows the repetition, and its answer is what the new words `follow`. Where it knows no keys, the record is
 * `read` instead, and followed if it holds exactly what was sent.
 */
export function createSavesInOrder<Body extends object, Answer>(options: {
  send: (body: Body) => Promise<Answer>
  /** Takes over the identity and the revision of what turned out to be stored. */
  follow: (stored: Answer, body: Body) => unknown
  /** Where the server knows no keys: the record as it is by now, or the one that a first save may have made. */
  read?: (body: Body) => Promise<Answer | undefined>
  /** Where the record has other fields than what is sent; its `revision` tells nothing. */
  isHeld?: (stored: Answer & object, body: Body) => boolean
  /**
   * Of a new record: what can't be changed once it exists, such as whom it is for. These fields are locked while `isFixed`: after
   * a lost answer. After a second one they are free again, and what people change there makes another record.
   */
  lasting?: (body: Body) => unknown
}) {
  const { send, follow, read, isHeld = holdsAll, lasting } = options
  /** Perhaps stored: sent without a clear answer, or touched by another write. */
  const unanswered = shallowRef<{ bodies: Body[]; stored?: Answer }>()
  /** Attempts in a row without a clear answer. */
  const silences = ref(0)
  /** An answer has told of the new record. */
  const isMade = ref(false)
  return {
    save,
    forget,
    /** With `read`: another write, such as that of a photo, may have given a new revision to what the server has. */
    doubt: (held: Body) =>
      void (unanswered.value = { bodies: [...(unanswered.value?.bodies ?? []), copyOf(held)] }),
    isUnanswered: computed(() => !!unanswered.value),
    isFixed: computed(() => !!lasting && (isMade.value || silences.value === 1)),
    /** What people read when nobody knows whether it was saved. */
    note: () => (lasting && silences.value > 1 && !isMade.value ? SILENT_AGAIN : UNCERTAIN_BUT_REPEATABLE),
  }

  /** Another record is in the form, or its words were given up. */
  function forget() {
    settle()
    isMade.value = false
  }

  /** `write` is asked anew for the body once the earlier one is settled. */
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
      // The earlier words were refused: the new ones may correct just that, and go by themselves.
      if (earlier.stored || !isRead(cause)) throw cause
    }
    unanswered.value = undefined
  }

  /** Answers the record if it holds already what is to be saved: the server would refuse the same once more. */
  async function lookForEarlier(look: NonNullable<typeof read>, next: Body) {
    const { bodies } = unanswered.value ?? { bodies: [] }
    if (!bodies.length) return
    const stored = await look(bodies[0]!).catch((cause: unknown) => {
      // That the record is gone, or closed to this user, is told by the save that follows.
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
