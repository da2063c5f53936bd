import { toValue, type MaybeRefOrGetter, type Ref } from 'vue'
import { useWrite } from '@/composables/useWrite'

const REPEATABLE = '처리 결과를 확인하지 못했습니다. 다시 눌러도 한 번만 처리됩니다.'

/**
 * The one write of a dialog. After a refusal because of a colleague, or without a clear answer, what the page shows may no
 * longer be what the server has: the page reads anew once the dialog has gone.
 */
export function useToolAction(
  options: {
    failure?: string
    /** In place of the promise that a second press does nothing twice, which holds only where writes carry a key. */
    uncertain?: MaybeRefOrGetter<string | undefined>
    busy?: Ref<boolean>
  } = {},
) {
  const write = useWrite(options.failure ?? '처리하지 못했습니다. 다시 시도해 주세요.', {
    busy: options.busy,
    uncertain: () => toValue(options.uncertain) ?? REPEATABLE,
  })
  let isOutdated = false
  return {
    ...write,
    isOutdated: () => isOutdated,
    /** For a dialog that opens again. */
    begin() {
      write.reset()
      isOutdated = false
    },
    /** For what tells of a colleague's change before the write does, such as a preview. */
    markOutdated: () => void (isOutdated = true),
    async act<Answer>(send: () => Promise<Answer>, done: (answer: Answer) => unknown) {
      const isDone = await write.run(send, done)
      // A later refusal doesn't tell what became of the earlier attempt.
      if (!isDone && ['conflict', 'uncertain'].includes(write.problem.value ?? '')) isOutdated = true
      return isDone
    },
  }
}
