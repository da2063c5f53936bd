import { computed, ref } from 'vue'
import { createSettledWrite } from '@/composables/settledWrite'
import { useWrite } from '@/composables/useWrite'

const FAILED = '요청을 처리하지 못했습니다. 다시 시도해 주세요.'
type Send = (body: any) => Promise<unknown>

/**
 * How the reservation dialogs write: a corrected booking would be a second one, so the fields wait until a lost answer is settled.
 * After a conflict nothing is sent until the dialog has read the present state and taken `hasConflict` back.
 */
export function useReservationWrite({
  isOpen,
  tellOutdated,
}: {
  isOpen: () => boolean
  /** What the page shows may no longer be true. */
  tellOutdated: () => void
}) {
  const hasConflict = ref(false)
  const { isUnsettled, attempt } = createSettledWrite(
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
    /** For the fields. */
    isLocked: computed(() => busy.value || isUnsettled.value),
    /** `send` gets the body with the key by which the server knows a repetition. */
    save: <Body extends object>(
      body: Body,
      send: (body: Body & { operation_id: string }) => Promise<unknown>,
      done: () => unknown,
    ) => run(() => attempt(() => ({ body, send })), done),
  }
}
