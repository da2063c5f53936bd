import {
  lessonApplications,
  type LessonRegistration,
  type RegistrationAction,
} from '@/api/lessonApplications'
import { sameKey } from '@/utils/sameKey'
import type { LessonApplicationsState } from './useLessonApplications'
import type { RegistrationState } from './useRegistration'
import { admissionNotes } from './registrationRules'
import { useRegistrationReview } from './useRegistrationReview'

/** Staff decisions about single sign-ups, some of which need a written reason. */
export function useRegistrationDecisions(page: LessonApplicationsState, registration: RegistrationState) {
  const { center, lessonId } = page
  const review = useRegistrationReview(page)
  const notesOf: typeof admissionNotes = (lesson, registrations, row) =>
    admissionNotes(lesson, registrations, row, page.distinctName)
  return { review, paymentPage, decide }

  function paymentPage({ payment_detail_id }: LessonRegistration) {
    return { name: 'PaymentDetailEdit', params: { code: center, detailId: String(payment_detail_id) } }
  }

  function decide({ id }: LessonRegistration, action: RegistrationAction) {
    const row = page.registrations.value.find((one) => sameKey(one.id, id))
    if (!row) return
    if (action === 'cancel') registration.cancel(row)
    else if (action === 'reject' || action === 'approve_cancel') review.start(row, action)
    else admit(row, action)
  }

  function admit(row: LessonRegistration, action: 'approve' | 'promote') {
    const { id } = row
    const title = action === 'approve' ? '신청 승인' : '수강 확정'
    const notes = notesOf(page.lesson.value!, page.registrations.value, row)
    page.askRegistrationConfirm({
      title,
      message: [...notes, `${page.distinctName(row)} 님의 신청을 확정할까요?`].join(' '),
      confirmText: title,
      task: () =>
        page.runRegistrationAction(async () => {
          await page.checkSignUp(row, (...present) =>
            notesOf(...present).filter((note) => !notes.includes(note)),
          )
          return lessonApplications.action(center, lessonId, id, action)
        }, '신청 상태를 변경했습니다.'),
    })
  }
}
