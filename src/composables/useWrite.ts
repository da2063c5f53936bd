import { onScopeDispose, ref } from 'vue'
import { failureKind, failureText, isCancelled, UNCERTAIN_SAVE, type FailureKind } from '@/core/errors'

/**
 * The one gate of a screen's writes: one at a time, never repeated by itself, never aborted.
 * `owner` names what the write belongs to (a record's id): when it has changed, or the screen is gone, the outcome is dropped.
 */
export function useWrite(
  failure: string,
  { owner = () => undefined, uncertain = UNCERTAIN_SAVE }: { owner?: () => unknown; uncertain?: string } = {},
) {
  const busy = ref(false)
  const error = ref('')
  const problem = ref<FailureKind>()
  let onScreen = true
  onScopeDispose(() => (onScreen = false))

  return { busy, error, problem, run, reset }

  function reset() {
    error.value = ''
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
        const kind = failureKind(cause)
        const text = kind === 'uncertain' ? uncertain : await failureText(cause, failure)
        if (isCurrent()) [problem.value, error.value] = [kind, text]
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
