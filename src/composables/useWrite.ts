import { onScopeDispose, ref, shallowRef, toValue, type MaybeRefOrGetter } from 'vue'
import { failureKind, isCancelled, logFailure, UNCERTAIN_SAVE, type FailureKind } from '@/core/errors'
import { readRefusal } from '@/core/refusal'

/**
 * The one gate of a screen's writes: one at a time, never repeated by itself, never aborted.
 * `failure` is told when the server refuses without a reason, `uncertain` when nobody knows whether the write was carried out.
 * `owner` names what the write belongs to (a record's id): when it has changed, or the screen is gone, the outcome is dropped.
 */
export function useWrite(
  failure: MaybeRefOrGetter<string>,
  {
    owner = () => undefined,
    uncertain = UNCERTAIN_SAVE,
    textOf,
  }: {
    owner?: () => unknown
    uncertain?: MaybeRefOrGetter<string>
    /** How an area reads the server's reason, where it has a way of its own. */
    textOf?: (cause: unknown, failure: string) => string
  } = {},
) {
  const busy = ref(false)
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
      answer = await write()
    } catch (cause) {
      if (!isCancelled(cause)) {
        logFailure(toValue(failure), cause)
        const kind = failureKind(cause)
        const refusal = await readRefusal(cause, toValue(failure))
        if (isCurrent()) {
          problem.value = kind
          const reason = textOf?.(cause, toValue(failure)) ?? refusal.text
          error.value = kind === 'uncertain' ? toValue(uncertain) : reason
          fields.value = refusal.fields
        }
      }
      return false
    } finally {
      busy.value = false
    }
    if (!isCurrent()) return false
    await done?.(answer)
    return true
  }
}
