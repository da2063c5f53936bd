import { computed, ref, shallowRef, watch } from 'vue'
import { lessonApplications, type LessonRegistration } from '@/api/lessonApplications'
import { sameKey } from '@/utils/sameKey'
import type { LessonApplicationsState } from './useLessonApplications'

const REVIEWS = {
  reject: {
    title: '신청 반려',
    explanation: '회원에게 안내할 반려 사유를 입력해 주세요. 반려된 신청은 취소 상태로 기록됩니다.',
    label: '반려 사유',
    placeholder: '예: 수강 대상 또는 시간 확인이 필요합니다.',
    submit: '반려 처리',
    missing: '반려 사유를 입력해 주세요.',
    asks: { title: '신청 반려', message: '님의 신청을 반려할까요?', confirmText: '반려' },
    success: '신청을 반려했습니다.',
  },
  approve_cancel: {
    title: '취소 요청 처리',
    explanation:
      '수납·환불 여부를 확인한 뒤 처리 내용을 기록해 주세요. 회원과 보호자도 이 내용을 봅니다. 신청 취소만으로 결제가 취소되거나 환불되지 않습니다.',
    label: '수납 확인 및 취소 처리 내용',
    placeholder: '예: 환불 완료, 환불일과 처리 방법',
    submit: '취소 처리',
    missing: '수납 확인 및 취소 처리 내용을 입력해 주세요.',
    asks: {
      title: '취소 처리 완료',
      message: '님의 수납 확인 내용을 기록하고 신청 취소를 완료할까요?',
      confirmText: '취소 완료',
    },
    success: '신청 취소를 완료했습니다.',
  },
}
type ReviewKind = keyof typeof REVIEWS
export type RegistrationReview = ReturnType<typeof useRegistrationReview>

/** Decisions that need a written reason: turning a sign-up down, and completing a cancellation. */
export function useRegistrationReview(page: LessonApplicationsState) {
  const { center, lessonId, dialogs, askRegistrationConfirm, runRegistrationAction } = page
  const kind = ref<ReviewKind>('approve_cancel')
  const target = shallowRef<LessonRegistration>()
  const text = ref('')
  const isMissing = ref(false)
  const words = computed(() => REVIEWS[kind.value])

  // Close the dialog when the sign-up's status changes: a colleague has decided, or a save without a response has succeeded.
  watch(page.registrations, (rows) => {
    const now = rows.find(({ id }) => sameKey(id, target.value?.id))
    if (dialogs.review && now?.status !== target.value?.status) page.closeDialogs()
  })

  return {
    target,
    text,
    words,
    error: computed(() => (isMissing.value ? words.value.missing : page.errorAt('review'))),
    start,
    submit,
    finishClosing,
  }

  function start(row: LessonRegistration, wanted: ReviewKind) {
    if (!sameKey(target.value?.id, row.id) || kind.value !== wanted) text.value = ''
    kind.value = wanted
    target.value = row
    isMissing.value = false
    page.open('review')
  }

  function submit() {
    const { value: row } = target
    const reason = text.value.trim()
    if (!row || page.busy.value) return
    isMissing.value = !reason
    if (!reason) return
    const { asks, success } = words.value
    const action = kind.value
    askRegistrationConfirm({
      ...asks,
      message: `${page.distinctName(row)} ${asks.message}`,
      type: 'warning',
      task: () =>
        runRegistrationAction(
          async () => {
            await page.checkSignUp(row)
            return lessonApplications.action(center, lessonId, row.id, action, reason)
          },
          success,
          { done: () => (dialogs.review = false) },
        ),
    })
  }

  /** Clears the input after closing. Keeps it if a failed load has closed the dialog. */
  function finishClosing() {
    if (dialogs.review || page.loadError.value) return
    target.value = undefined
    text.value = ''
  }
}
