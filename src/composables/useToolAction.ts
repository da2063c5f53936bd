import type { MaybeRefOrGetter, Ref } from 'vue'
import { UNKNOWN } from './idempotentWrite'
import { useWrite } from './useWrite'
import { isGone } from '@/core/errors'

/** Message for an unknown result if the server carries out a repeated request only once. */
export const REPEATABLE = `${UNKNOWN} 다시 눌러도 한 번만 처리됩니다.`
export const UNKEYED = `${UNKNOWN} 이미 처리되었는지 확인한 뒤 다시 시도해 주세요.`

export interface ToolActionOptions {
  failure?: MaybeRefOrGetter<string>
  /** Message if it is unknown whether the write was carried out. */
  uncertain?: MaybeRefOrGetter<string>
  /** `false`: the server doesn't recognise repeated requests, so the message must not promise that pressing again is safe. */
  isIdempotent?: boolean
  busy?: Ref<boolean>
}

/**
 * Sends the request of a dialog. `isOutdated` returns whether the page must load its data again once the dialog has closed,
 * because a colleague has changed or removed the record, or because the request may have succeeded.
 */
export function useToolAction(options: ToolActionOptions = {}) {
  const { failure = '처리하지 못했습니다. 다시 시도해 주세요.', isIdempotent = true, busy } = options
  const write = useWrite(failure, {
    busy,
    uncertain: options.uncertain ?? (isIdempotent ? REPEATABLE : UNKEYED),
  })
  let isOutdated = false
  return {
    ...write,
    isOutdated: () => isOutdated,
    /** Call this when the dialog opens again. */
    begin() {
      write.begin()
      isOutdated = false
    },
    /** Call this if something else than the write, such as a preview, has reported a colleague's change. */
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
      // Never reset this after a refusal: an earlier request may have succeeded.
      if (!isDone && ['conflict', 'uncertain'].includes(write.problem.value ?? '')) isOutdated = true
      return isDone
    },
  }
}
