import { computed, ref, shallowRef } from 'vue'
import { failureKind, statusOf, UNCERTAIN_BUT_REPEATABLE } from '@/core/errors'
import { copyOf } from '@/utils/copyOf'
import { isSavedAs } from '@/utils/isSavedAs'
import { SILENT_AGAIN } from './settledWrite'

/** Told by whoever stands before the server, or for want of a session: nobody has looked at the body. */
const UNREAD = [0, 401, 408, 429, 502, 503, 504]
const isRead = (cause: unknown) => !UNREAD.includes(statusOf(cause))
const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)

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
  /**
   * Of a new record: what nobody can change once it stands, such as whom it is for. Its fields wait while `isFixed`. Whoever has
   * tried the same twice in vain is free again, and what they change there makes another record.
   */
  lasting?: (body: Body) => unknown
}) {
  const { send, follow, read, isHeld = holdsAll, lasting } = options
  /** Perhaps stored: sent without a clear answer, or touched by another write. */
  const unanswered = shallowRef<{ bodies: Body[]; stored?: Answer }>()
  /** Attempts in a row that left nobody the wiser. */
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
      // The server may stumble over just what has been corrected meanwhile.
      if (earlier.stored || !isRead(cause)) throw cause
    }
    unanswered.value = undefined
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
