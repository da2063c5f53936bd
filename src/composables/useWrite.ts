import { onScopeDispose, ref, shallowRef, toValue, type MaybeRefOrGetter, type Ref } from 'vue'
import { failureKind, isCancelled, logFailure, UNCERTAIN_SAVE, type FailureKind } from '@/core/errors'
import { withdrawNotices } from '@/core/overlay/notifications'
import { readRefusal } from '@/core/refusal'
import { whenUncovered } from '@/core/session/sessionPause'
import { ClientError } from '@/utils/clientError'
import { sendFrom, type Opening } from '@/utils/requestIdentity'

interface WriteOptions {
  /** One flag for several writes of which only one may run at a time. */
  busy?: Ref<boolean>
  /** Names what the write belongs to (a record's id): when it has changed, or the screen is gone, the outcome is dropped. */
  owner?: () => unknown
  /**
   * What people read when nobody knows whether the write was carried out: where they can look, or that they may repeat it.
   * False for what changes nothing, such as a download: then a server in trouble can still say why.
   */
  uncertain?: MaybeRefOrGetter<string> | false
  /** Names of the fields, where no message is shown at the fields themselves. */
  labels?: Record<string, string>
  /** For a failure that is no part of the screen, such as a toast; also the place to look how things stand now. */
  tell?: (text: string, problem: FailureKind) => unknown
}

const notes = new WeakMap<object, string>()
/**
 * For a piece that knows better than the screen what people may do after its failure: every screen says this in place of its own
 * `uncertain`, and behind a refusal's reason.
 */
export function withNote(cause: unknown, note: string) {
  if (note && typeof cause === 'object' && cause) notes.set(cause, note)
  return cause
}

/** Writes that have succeeded, and whose screens lead on or read anew. */
let followUps = 0
/** For guards against leaving: nothing is lost any more by what follows a write, although its screen is still busy. */
export const isLeadingOn = () => followUps > 0

/**
 * The one gate of a screen's writes: one at a time, never repeated by itself, never aborted. It stays closed until `done` has
 * ended: what the answer leads to, such as another page or the list read anew.
 * `failure` is what people read when the server refuses without a reason of its own.
 */
export function useWrite(failure: MaybeRefOrGetter<string>, options: WriteOptions = {}) {
  const { busy = ref(false), owner = () => undefined, uncertain = UNCERTAIN_SAVE, labels, tell } = options
  const error = ref('')
  /** What the server objects to, by field. */
  const fields = shallowRef<Record<string, string>>({})
  const problem = ref<FailureKind>()
  let opening: Opening = { isOver: false }
  /** What people have read of the last failure, perhaps in a notice that still stands when the next attempt succeeds. */
  let told: string[] = []
  let onScreen = true
  onScopeDispose(() => {
    onScreen = false
    opening.isOver = true
  })

  return {
    busy,
    error,
    fields,
    problem,
    run,
    reset,
    /** For a dialog that opens again: what it sends now repeats nothing, even if it reads the same. */
    begin() {
      reset()
      opening.isOver = true
      opening = { isOver: false }
    },
  }

  function reset() {
    error.value = ''
    fields.value = {}
    problem.value = undefined
  }

  /** Answers whether the write succeeded while its owner was still on screen. */
  async function run<Answer>(write: () => Promise<Answer>, done?: (answer: Answer) => unknown) {
    if (busy.value) return false
    const started = owner()
    const isCurrent = () => onScreen && owner() === started
    busy.value = true
    reset()
    try {
      const outcome = await send(write, isCurrent)
      if (outcome) withdrawNotices(told)
      if (!outcome || !isCurrent()) return false
      await follow(() => done?.(outcome.answer))
      return true
    } finally {
      busy.value = false
    }
  }

  async function send<Answer>(write: () => Promise<Answer>, isCurrent: () => boolean) {
    try {
      // While the page lies covered the answer waits: neither the outcome nor the next page would be seen.
      return { answer: await sendFrom(opening, write).finally(whenUncovered) }
    } catch (cause) {
      if (!isCancelled(cause)) await take(cause, isCurrent)
      return undefined
    }
  }

  /** What was saved is saved, also when the next page can't be fetched. */
  async function follow(done: () => unknown) {
    followUps++
    try {
      await done()
    } catch (cause) {
      logFailure('저장한 뒤', cause)
    } finally {
      followUps--
    }
  }

  async function take(cause: unknown, isCurrent: () => boolean) {
    const sentence = toValue(failure)
    if (!(cause instanceof ClientError)) logFailure(sentence, cause)
    const refusal = await readRefusal(cause, sentence, labels)
    if (!isCurrent()) return
    const kind = failureKind(cause)
    problem.value = kind
    const note = notes.get(cause as object)
    const isOpen = kind === 'uncertain' && uncertain !== false
    const text = isOpen ? (note ?? toValue(uncertain)) : [refusal.text, note].filter(Boolean).join(' ')
    error.value = text
    fields.value = refusal.fields
    told = [text, sentence]
    await tell?.(text, kind)
  }
}
