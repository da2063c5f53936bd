import { ref, shallowRef } from 'vue'
import { deleteCenter, type CenterMembership } from '@/api/centers'
import { NOT_DELETED } from '@/core/overlay/deleteConfirm'
import { failureKind } from '@/core/errors'
import { useNotifications } from '@/core/overlay/notifications'
import { answerFields } from '@/utils/answerFields'
import type { CenterSelection } from './useCenterSelection'

/** Deletes a centre after its administrator has typed the account's password. */
export function useCenterDeletion(selection: CenterSelection) {
  const notify = useNotifications()
  const isOpen = ref(false)
  const target = shallowRef<CenterMembership>()
  /** Kept no longer than the dialog is in use. */
  const password = ref('')
  const isDeleting = ref(false)
  const error = ref('')
  return { isOpen, target, password, isDeleting, error, ask, submit, close, dialogGone }

  function ask(center: CenterMembership) {
    if (isDeleting.value) return
    forget()
    target.value = center
    isOpen.value = true
  }

  async function submit() {
    const code = target.value?.center_code
    if (!code || !password.value || isDeleting.value || !selection.isCurrent()) return
    isDeleting.value = true
    error.value = ''
    try {
      await deleteCenter(code, password.value)
      if (!selection.isCurrent()) return
      notify.success('삭제 완료')
      await selection.loadCenters()
      if (selection.isCurrent()) isOpen.value = false
    } catch (cause) {
      if (!selection.isCurrent()) return
      const { detail, error: reason } = answerFields(cause)
      error.value = [detail, reason, NOT_DELETED].find((text) => text && typeof text === 'string') as string
      // The sentence sends people to the list, which then has to be true.
      if (failureKind(cause) === 'uncertain') void selection.loadCenters()
    } finally {
      isDeleting.value = false
    }
  }

  function close() {
    if (!isDeleting.value) isOpen.value = false
  }

  function dialogGone() {
    if (!isOpen.value) forget()
  }

  function forget() {
    target.value = undefined
    password.value = error.value = ''
  }
}
