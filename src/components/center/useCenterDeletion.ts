import { ref, shallowRef } from 'vue'
import { deleteCenter, type CenterMembership } from '@/api/centers'
import { useWrite } from '@/composables/useWrite'
import { NOT_DELETED } from '@/core/errors'
import { useNotifications } from '@/core/overlay/notifications'
import type { CenterSelection } from './useCenterSelection'

/** Deletes a centre after its administrator has entered the account's password. */
export function useCenterDeletion(selection: CenterSelection) {
  const notify = useNotifications()
  const isOpen = ref(false)
  const target = shallowRef<CenterMembership>()
  /** Cleared when the dialog closes. */
  const password = ref('')
  const {
    busy: isDeleting,
    error,
    run,
    reset,
  } = useWrite(NOT_DELETED, {
    owner: selection.isCurrent,
    uncertain: NOT_DELETED,
    // The error message tells the user to check the list of centres: load it again.
    tell: (_text, problem) => void (problem === 'uncertain' && selection.loadCenters()),
  })
  return { isOpen, target, password, isDeleting, error, ask, submit, close, dialogGone }

  function ask(center: CenterMembership) {
    if (isDeleting.value) return
    forget()
    target.value = center
    isOpen.value = true
  }

  async function submit() {
    const code = target.value?.center_code
    if (!code || !password.value || !selection.isCurrent()) return
    await run(
      () => deleteCenter(code, password.value),
      async () => {
        notify.success('삭제 완료')
        await selection.loadCenters()
        if (selection.isCurrent()) isOpen.value = false
      },
    )
  }

  function close() {
    if (!isDeleting.value) isOpen.value = false
  }

  function dialogGone() {
    if (!isOpen.value) forget()
  }

  function forget() {
    target.value = undefined
    password.value = ''
    reset()
  }
}
