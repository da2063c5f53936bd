import type { MaybeRefOrGetter, Ref } from 'vue'
import { UNKNOWN } from './settledWrite'
import { useWrite } from './useWrite'
import { isGone } from '@/core/errors'

/** Where the server knows a repetition, whatever is sent. */
export const REPEATABLE = `${UNKNOWN} 다시 눌러도 한 번만 처리됩니다.`
export const UNKEYED = `${UNKNOWN} 이미 처리되었는지 확인한 뒤 다시 시도해 주세요.`

export interface ToolActionOptions {
  failure?: MaybeRefOrGetter<string>
  /** What people read when nobody knows whether it was done. */
  uncertain?: MaybeRefOrGetter<string>
  /** False where the server doesn't know a repetition: then nobody may promise that a second press does nothing twice. */
  isKeyed?: boolean
  /** Names of the fields, where no message is shown at the fields themselves. */
  labels?: Record<string, string>
  busy?: Ref<boolean>
}

/**
 * The one write of a dialog. After a refusal because of a colleague, who may have removed the record, or without a clear answer, what the page shows may no
 * longer be what the server has: the page reads anew once the dialog has gone.
 */
export function useToolAction(options: ToolActionOptions = {}) {
  const { failure = '처리하지 못했습니다. 다시 시도해 주세요.', isKeyed = true, labels, busy } = options
  const write = useWrite(failure, {
    busy,
    labels,
    uncertain: options.uncertain ?? (isKeyed ? REPEATABLE : UNKEYED),
  })
  let isOutdated = false
  return {
    ...write,
    isOutdated: () => isOutdated,
    /** For a dialog that opens again. */
    begin() {
      write.begin()
      isOutdated = false
    },
    /** For what tells of a colleague's change before the write does, such as a preview. */
    markOutdated: () => void (isOutdated = true),
    async act<Answer>(send: () => Promise<Answer>, done: (answer: Answer) => unknown) {
      const isDone = await write.run(async () => {
        try {
          return await send()
        } catch (cause) {
          isOutdated ||= isGone(cause)
          throw cause
        }
      }, done)
      // A later refusal doesn't tell what became of the earlier attempt.
      if (!isDone && ['conflict', 'uncertain'].includes(write.problem.value ?? '')) isOutdated = true
      return isDone
    },
  }
}
