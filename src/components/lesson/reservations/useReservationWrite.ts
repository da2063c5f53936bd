import { ref } from 'vue'
import { useWrite } from '@/composables/useWrite'
import { createOperationIdStamp } from '@/utils/requestIdentity'

const FAILED = '요청을 처리하지 못했습니다. 다시 시도해 주세요.'
const UNCERTAIN =
  '처리 결과를 확인하지 못했습니다. 같은 내용으로 다시 눌러 주세요. 이미 처리되었어도 두 번 반영되지 않습니다.'

/**
 * How the reservation dialogs write. `stamp` makes a repetition of the same input the same operation. After a conflict
 * nothing is sent until the dialog has read the present state and taken `hasConflict` back.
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
  const { busy, error, problem, run, reset } = useWrite(FAILED, {
    owner: isOpen,
    uncertain: UNCERTAIN,
    tell(_text, kind) {
      if (kind === 'conflict') hasConflict.value = true
      if (kind === 'conflict' || kind === 'uncertain') tellOutdated()
    },
  })
  return { busy, error, problem, hasConflict, run, reset, stamp: createOperationIdStamp() }
}
