import { computed, ref } from 'vue'
import { createIdempotentWrite } from '@/composables/idempotentWrite'
import { useWrite } from '@/composables/useWrite'

const FAILED = '요청을 처리하지 못했습니다. 다시 시도해 주세요.'
type Send = (body: any) => Promise<unknown>

/**
 * Saves changes of the reservation dialogs. After a save without a response, the fields stay locked and only the same request
 * can be repeated: a changed one could book twice. After a conflict, the dialog must load the current state and reset
 * `hasConflict` before it saves again.
 */
export function useReservationWrite({
  isOpen,
  tellOutdated,
}: {
  isOpen: () => boolean
  /** Called when the page's data may be outdated. */
  tellOutdated: () => void
}) {
  const hasConflict = ref(false)
  const { isUnsettled, attempt } = createIdempotentWrite(
    ({ body, send }: { body: { revision?: number }; send: Send }, operation_id) =>
      send({ ...body, operation_id }),
    { contentOf: ({ body: { revision: _revision, ...content } }) => content },
  )
  const { busy, error, problem, run, reset } = useWrite(FAILED, {
    owner: isOpen,
    tell(_text, kind) {
      if (kind === 'conflict') hasConflict.value = true
      if (kind === 'conflict' || kind === 'uncertain') tellOutdated()
    },
  })
  return {
    busy,
    error,
    problem,
    hasConflict,
    reset,
    isUnsettled,
    /** Whether the fields are locked. */
    isLocked: computed(() => busy.value || isUnsettled.value),
    /** `send` receives the body with an `operation_id`, by which the server recognises a repeated request. */
    save: <Body extends object>(
      body: Body,
      send: (body: Body & { operation_id: string }) => Promise<unknown>,
      done: () => unknown,
    ) => run(() => attempt(() => ({ body, send })), done),
  }
}
