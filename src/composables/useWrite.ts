import { onScopeDispose, ref, shallowRef, toValue, type MaybeRefOrGetter, type Ref } from 'vue'
import { failureKind, isCancelled, logFailure, UNCERTAIN_SAVE, type FailureKind } from '@/core/errors'
import { readRefusal } from '@/core/refusal'
import { whenUncovered } from '@/core/session/sessionPause'
import { ClientError } from '@/utils/clientError'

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

/**
 * The one gate of a screen's writes: one at a time, never repeated by itself, never aborted.
 * `failure` is what people read when the server refuses without a reason of its own.
 */
export function useWrite(failure: MaybeRefOrGetter<string>, options: WriteOptions = {}) {
  const { busy = ref(false), owner = () => undefined, uncertain = UNCERTAIN_SAVE, labels, tell } = options
  const error = ref('')
  /** What the server objects to, by field. */
  const fields = shallowRef<Record<string, string>>({})
  const problem = ref<FailureKind>()
  let onScreen = true
  onScopeDispose(() => (onScreen = false))

  return { busy, error, fields, problem, run, reset }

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
    let answer: Answer
    try {
      // Nobody sees how it ended while the page lies covered, or where that leads.
      answer = await write().finally(whenUncovered)
    } catch (cause) {
      if (!isCancelled(cause)) await take(cause, isCurrent)
      return false
    } finally {
      busy.value = false
    }
    if (!isCurrent()) return false
    await done?.(answer)
    return true
  }

  async function take(cause: unknown, isCurrent: () => boolean) {
    const sentence = toValue(failure)
    if (!(cause instanceof ClientError)) logFailure(sentence, cause)
    const refusal = await readRefusal(cause, sentence, labels)
    if (!isCurrent()) return
    const kind = failureKind(cause)
    problem.value = kind
    error.value = kind === 'uncertain' && uncertain !== false ? toValue(uncertain) : refusal.text
    fields.value = refusal.fields
    await tell?.(error.value, kind)
  }
}
