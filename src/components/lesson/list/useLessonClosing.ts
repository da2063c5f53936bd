/*
 * Asks for confirmation, sends the lesson's new state to the server and then reloads the list.
 * `canClose` decides twice: before the dialog on the row passed in, and after it on the row the
 * shared list holds by then. The write is started only after the second check, so `busy` doesn't
 * cover the time the dialog is open.
 */
import { lessonApplications } from '@/api/lessonApplications'
import { useWrite } from '@/composables/useWrite'
import { useAsk } from '@/core/overlay/ask'
import { useNotifications } from '@/core/overlay/notifications'
import { canClose, type ClosingState } from './lessonTasks'
import type { LessonRow } from './lessonRows'
import type { LessonList } from './useLessonList'

const QUESTIONS = {
  completed: {
    label: '수업 종료',
    type: 'primary',
    question: '수업 전체를 종료할까요? 종료 후에는 수업 정보를 수정할 수 없습니다.',
  },
  cancelled: {
    label: '수업 취소',
    type: 'warning',
    question:
      '수업 전체를 취소할까요? 하루만 쉬는 것이 아니라 모든 날의 수업이 끝나고, 되돌릴 수 없습니다. 기존 신청자 출석 대상이 해제됩니다. 기존 수납·환불은 수납 메뉴에서 확인해 주세요.\n\n눈이나 휴관으로 하루만 쉬는 날은 수업을 그대로 두고, 문자로 알린 뒤 보강을 등록해 주세요.',
  },
} as const
const OUTDATED = '그사이 수업이 변경되었습니다. 목록에서 현재 상태를 확인해 주세요.'

/** Completes or cancels a lesson from the list, after a confirmation. */
export function useLessonClosing(center: string, { lessons, reload }: LessonList) {
  const notify = useNotifications()
  const { busy, run } = useWrite('수업 상태를 변경하지 못했습니다.', {
    uncertain: '수업 상태가 바뀌었는지 확인하지 못했습니다. 목록에서 현재 상태를 확인해 주세요.',
    tell: (text) => notify.error(text),
  })
  const ask = useAsk()
  return { busy, close }

  async function close(lesson: LessonRow, state: ClosingState) {
    // For example, a draft with sign-ups can be cancelled but not completed.
    if (busy.value || !canClose(lesson, state)) return
    const { label, type, question } = QUESTIONS[state]
    const message = `${lesson.title}\n${question}`
    if (!(await ask({ title: label, message, confirmText: label, cancelText: '닫기', type }))) return
    // The list may have been loaded again while the dialog was open.
    const now = lessons.value.find(({ id }) => id === lesson.id)
    // A lesson that has left the list, or has been completed by now, ends here before anything is
    // sent.
    if (!now || !canClose(now, state)) return notify.error(OUTDATED)
    await run(
      () => lessonApplications.state(center, lesson.id, state),
      () => notify.success(`${label} 처리했습니다.`),
    )
    // The row isn't changed locally, so its new state appears through this reload.
    await reload()
  }
}
