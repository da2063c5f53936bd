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
  /** Returns what the write belongs to (a record's id). If this has changed, or the screen is gone, the outcome is dropped. */
  owner?: () => unknown
  /**
   * Message if it is unknown whether the write was carried out: where to check, or that it can be repeated. `false` for requests
   * that change nothing, such as downloads: the server's reason is shown then.
   */
  uncertain?: MaybeRefOrGetter<string> | false
  /** Names of the fields in the message, if errors aren't shown beside the fields. */
  labels?: Record<string, string>
  /** Shows a failure outside of the screen, for example in a toast. Can also load the current state. */
  tell?: (text: string, problem: FailureKind) => unknown
}

const notes = new WeakMap<object, string>()
/**
 * Attaches a note to a failure that says what the user can do next. Screens show it instead of their own `uncertain` message, or
 * after the reason of a refusal.
 */
export function withNote(cause: unknown, note: string) {
  if (note && typeof cause === 'object' && cause) notes.set(cause, note)
  return cause
}

/** Number of successful writes whose `done` is still running. */
let followUps = 0
/**
 * Whether a screen is only busy with what follows a successful write, such as opening the next page. Leaving it loses nothing.
 */
export const isLeadingOn = () => followUps > 0

/**
 * Sends a screen's writes: one at a time, never repeated automatically, never aborted. Stays busy until `done` has ended, for
 * example until another page is open or the list is loaded again. `failure` is shown if the server refuses without a reason.
 */
export function useWrite(failure: MaybeRefOrGetter<string>, options: WriteOptions = {}) {
  const { busy = ref(false), owner = () => undefined, uncertain = UNCERTAIN_SAVE, labels, tell } = options
  const error = ref('')
  /** Error messages of the server, by field. */
  const fields = shallowRef<Record<string, string>>({})
  const problem = ref<FailureKind>()
  let opening: Opening = { isOver: false }
  /** Messages of the last failure. Notices that show them are removed when the next attempt succeeds. */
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
    /** Call this when a dialog opens again: its next request doesn't count as a repetition, even if the content is the same. */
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

  /** Returns whether the write succeeded while its owner was still on screen. */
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
      // If the page is covered until somebody signs in, wait: nobody would see the result or the next page.
      return { answer: await sendFrom(opening, write).finally(whenUncovered) }
    } catch (cause) {
      if (!isCancelled(cause)) await take(cause, isCurrent)
      return undefined
    }
  }

  /** Runs `done`. The write counts as successful even if that fails, for example because the next page can't be loaded. */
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
