/*
 * Lets the components below a provider share one confirm dialog before a typed score is cleared.
 * The provider returns a render function for that dialog, while descendants ask through the
 * injected function and await true or false.
 */
import { h, inject, onScopeDispose, provide, ref, type InjectionKey } from 'vue'
import BaseConfirmDialog from '@/components/common/BaseConfirmDialog.vue'
import type { GradeScoreStatus } from '../records'
import { clearingQuestion } from '../scoreEntry'

type Ask = (status: GradeScoreStatus) => Promise<boolean>
const KEY: InjectionKey<Ask> = Symbol('score-question')

/** The one question of all cells below, before a typed score is cleared. */
export function provideScoreQuestion(isLocked: () => boolean) {
  const isOpen = ref(false)
  const message = ref('')
  let settle = (_clears: boolean) => {}
  let wasAsked = false
  onScopeDispose(() => settle(false))
  provide(KEY, (status) => {
    // Answers a question that is still pending with false, so its caller does not wait forever
    // once `settle` is replaced.
    settle(false)
    message.value = clearingQuestion(status)
    isOpen.value = wasAsked = true
    return new Promise((resolve) => (settle = resolve))
  })
  // After the first question the dialog stays mounted, and only `modelValue` opens and closes it.
  return () =>
    (isOpen.value || wasAsked) &&
    h(BaseConfirmDialog, {
      modelValue: isOpen.value,
      title: '입력한 점수 지우기',
      message: message.value,
      confirmText: '지우고 변경',
      type: 'error',
      busy: isLocked(),
      onConfirm: () => settle(true),
      onCancel: () => settle(false),
      'onUpdate:modelValue': (open: boolean) => (isOpen.value = open),
    })
}

export const useScoreQuestion = () => inject(KEY)!
