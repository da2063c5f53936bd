import { onScopeDispose, ref, watch } from 'vue'

const isOpen = ref(false)
let answerPending: ((isConfirmed: boolean) => void) | undefined

// Whoever closes the question without an answer has said no.
watch(isOpen, (open) => open || answer(false), { flush: 'sync' })

/** What lists say when a row could not be deleted. */
export const NOT_DELETED = '선택한 항목을 삭제하지 못했습니다. 목록에서 현재 상태를 확인해 주세요.'

/** The one question before something is deleted for good: `if (await open()) …`. It goes with the screen that asks. */
export function useDeleteConfirm() {
  let own: typeof answerPending
  onScopeDispose(() => own && own === answerPending && answer(false), true)
  return { isOpen, open, confirm: () => answer(true), cancel: () => answer(false) }

  function open(): Promise<boolean> {
    answer(false)
    return new Promise((resolve) => {
      own = answerPending = resolve
      isOpen.value = true
    })
  }
}

function answer(isConfirmed: boolean) {
  const pending = answerPending
  answerPending = undefined
  isOpen.value = false
  pending?.(isConfirmed)
}
