import { registrationStateLabel, timeSlotLabel } from '@/api/lessonApplicationHelpers'
import type {
  LessonApplicationView,
  LessonRegistration,
  RegistrationAction,
  RegistrationStatus,
} from '@/api/lessonApplications'
import { isFinished, type LessonTimeSlot } from '@/api/lessons'
import { briefNames } from '@/utils/briefNames'
import { timestampOf } from '@/utils/dates'

export const statusColor = (status: RegistrationStatus) =>
  status === 'confirmed'
    ? 'primary'
    : status === 'pending' || status === 'cancel_requested'
      ? 'warning'
      : 'neutral'

/** Returns the label of a start time, with its remaining places if capacity is set per time. */
export function timeOptionLabel({ capacity_mode }: LessonApplicationView, slot: LessonTimeSlot) {
  const { capacity, remaining_places } = slot
  const places =
    capacity_mode === 'time_slot' && capacity
      ? ` · 잔여 ${remaining_places ?? capacity}명 / ${capacity}명`
      : ''
  return timeSlotLabel(slot) + places
}

/** Only 0 means full; without a number there is no limit. */
export const isFull = (lesson: LessonApplicationView, slot?: LessonTimeSlot) =>
  (lesson.capacity_mode === 'time_slot' ? slot?.remaining_places : lesson.remaining_places) === 0

/** Returns warnings for accepting a sign-up: no free place, or others who applied earlier. */
export function admissionNotes(
  lesson: LessonApplicationView,
  registrations: readonly LessonRegistration[],
  { status, time_label = '', created_at }: LessonRegistration,
  distinctName = ({ member_name }: LessonRegistration) => member_name,
) {
  const slots = lesson.timeslots ?? []
  const slotAt = (label = '') => slots.find(({ time }) => label.startsWith(time.slice(0, 5)))
  const hasGone = (label = '') => !slotAt(label) && /^\d\d:\d\d/.test(label) && slots.length > 0
  const slot = slotAt(time_label)
  const isGone = hasGone(time_label)
  const hasNoPlace = isGone ? slots.every((one) => isFull(lesson, one)) : isFull(lesson, slot)
  const earlier = registrations.filter(
    (one) =>
      one.status === status &&
      // A sign-up for a time that no longer exists competes for all current times.
      (isGone || hasGone(one.time_label) || (one.time_label ?? '') === time_label) &&
      timestampOf(one.created_at) < timestampOf(created_at),
  )
  return [
    ...(isGone ? [`신청한 시간은 이제 없습니다(${time_label}).`] : []),
    ...(hasNoPlace ? ['정원이 이미 찼습니다.'] : []),
    ...(earlier.length
      ? [`먼저 신청해 기다리는 사람이 있습니다: ${briefNames(earlier.map(distinctName))}.`]
      : []),
  ]
}

export function submitLabel(lesson: LessonApplicationView, slot?: LessonTimeSlot) {
  if (!lesson.registration_open) return registrationStateLabel(lesson)
  if (!isFull(lesson, slot)) return '신청하기'
  return lesson.allow_waitlist ? '대기 신청하기' : '정원 마감'
}

const CANCELLABLE: RegistrationStatus[] = ['pending', 'confirmed', 'waitlisted']

export function canCancelRegistration(
  lesson: LessonApplicationView | undefined,
  { status, source }: LessonRegistration,
) {
  if (!lesson || isFinished(lesson) || !CANCELLABLE.includes(status)) return false
  if (lesson.can_manage) return true
  return source !== 'existing' && (!lesson.cancel_until || Date.now() <= timestampOf(lesson.cancel_until))
}

/** Members can only request the cancellation of a paid sign-up; the centre decides. */
export const cancelLabel = ({ payment_detail_id }: LessonRegistration) =>
  payment_detail_id ? '취소 요청' : '신청 취소'

interface RegistrationRowAction {
  action: RegistrationAction | 'payment'
  label: string
}

/** Returns the actions that a manager can take on a sign-up, in display order. */
export function registrationRowActions(lesson: LessonApplicationView, registration: LessonRegistration) {
  const { status, payment_detail_id } = registration
  const isOpen = !isFinished(lesson)
  const actions: (RegistrationRowAction & { isOffered: unknown })[] = [
    { action: 'approve', label: '승인', isOffered: isOpen && status === 'pending' },
    { action: 'reject', label: '반려', isOffered: isOpen && status === 'pending' },
    { action: 'promote', label: '수강 확정', isOffered: isOpen && status === 'waitlisted' },
    { action: 'approve_cancel', label: '취소 처리', isOffered: status === 'cancel_requested' },
    { action: 'payment', label: '수납 확인', isOffered: payment_detail_id },
    { action: 'cancel', label: '신청 취소', isOffered: canCancelRegistration(lesson, registration) },
  ]
  return actions.filter(({ isOffered }) => isOffered)
}
