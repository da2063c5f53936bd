import { computed, ref, watch } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { registrationStatusLabels, timeSlotLabel } from '@/api/lessonApplicationHelpers'
import { lessonApplications, type LessonRegistration } from '@/api/lessonApplications'
import { isFinished, type Lesson, type LessonTimeSlot } from '@/api/lessons'
import type { MemberKey } from '@/api/members'
import { useDistinctNames } from '@/composables/useDistinctNames'
import { useMemberTitleText } from '@/core/center/memberTitle'
import { ClientError } from '@/utils/clientError'
import { sameKey } from '@/utils/sameKey'
import { canCancelRegistration, isFull, submitLabel, timeOptionLabel } from './registrationRules'
import type { LessonApplicationsState } from './useLessonApplications'

const MOVED = '그사이 수업 일정이 바뀌었습니다. 지금 일정을 확인한 뒤 다시 신청해 주세요.'
/** Returns the lesson's schedule as text, to find out whether it has changed since the applicant saw it. */
function offerOf({ lesson_days, dates, start_day, end_day, timeslots }: Lesson, time?: LessonTimeSlot) {
  const slot = timeslots?.find(({ id }) => sameKey(id, time?.id))
  return JSON.stringify([lesson_days, dates, start_day, end_day, slot && timeSlotLabel(slot)])
}

export type RegistrationState = ReturnType<typeof useRegistration>

/** Signs up one member for the lesson on screen, or cancels the sign-up. */
export function useRegistration(page: LessonApplicationsState) {
  const { center, lessonId, lesson, members, askRegistrationConfirm, runRegistrationAction } = page
  const route = useRoute()
  const router = useRouter()
  const memberText = useMemberTitleText()
  // Staff choose among all members, but only in the dialog: the numbers of those who share a name are a long list.
  const distinctName = useDistinctNames(
    () => (lesson.value?.can_attend && !page.dialogs.registration ? [] : members.value),
    (one) => one,
  )
  const member = ref<MemberKey>()
  const timeSlot = ref<LessonTimeSlot['id']>()

  const slots = computed(() => lesson.value?.timeslots ?? [])
  const slot = computed(() => slots.value.find(({ id }) => sameKey(id, timeSlot.value)))
  const needsApproval = computed(() => lesson.value?.approval_mode === 'manual' && !lesson.value.can_manage)
  const isEligible = computed(
    () => !!lesson.value?.eligible_member_ids?.some((id) => sameKey(id, member.value)),
  )
  const current = computed(() => {
    const rows = lesson.value?.can_manage ? page.registrations.value : lesson.value?.my_registrations
    return rows?.find(({ member_id }) => sameKey(member_id, member.value))
  })
  const canApply = computed(
    () => !!lesson.value?.registration_enabled && (!current.value || current.value.status === 'cancelled'),
  )
  const canSubmitRegistration = computed(() => {
    if (!lesson.value || !member.value || !isEligible.value || !canApply.value) return false
    const { registration_open: isOpen, allow_waitlist: canWait } = lesson.value
    const hasTime = slots.value.length <= 1 || !!slot.value
    return (
      !!isOpen && !isFinished(lesson.value) && hasTime && (!isFull(lesson.value, slot.value) || !!canWait)
    )
  })

  watch(page.data, settle, { immediate: true })
  watch(() => route.query.member_id, follow)
  // Remove the member from the URL, so that reloading the page doesn't open the dialog again.
  watch(
    () => page.dialogs.registration,
    (isOpen) => isOpen || setAddress(undefined),
  )

  return {
    /** Props and event handlers of `LessonApplicationFields`. */
    fields: computed(
      () =>
        lesson.value && {
          lesson: lesson.value,
          member: member.value,
          timeSlot: timeSlot.value,
          memberOptions: members.value.map((one) => ({ value: one.id, label: distinctName(one) })),
          timeSlotOptions: slots.value.map((one) => ({
            value: one.id!,
            label: timeOptionLabel(lesson.value!, one),
          })),
          registration: current.value,
          canCancel: !!current.value && canCancelRegistration(lesson.value, current.value),
          eligible: isEligible.value,
          needsApproval: needsApproval.value,
          busy: page.busy.value,
          error: page.errorAt('registration'),
          'onUpdate:member': choose,
          'onUpdate:timeSlot': (id: number | string) => void (timeSlot.value = id),
          onCancelRegistration: () => cancel(current.value!),
        },
    ),
    canApply,
    canSubmitRegistration,
    registrationSubmitLabel: computed(() => (lesson.value ? submitLabel(lesson.value, slot.value) : '')),
    signUp,
    cancel,
  }

  function askedMember() {
    const { member_id: asked } = route.query
    return typeof asked === 'string' ? members.value.find(({ id }) => sameKey(id, asked)) : undefined
  }

  /** Keeps the chosen member and time while they are available. Preselects a single option. */
  function settle() {
    if (!lesson.value) return
    const { can_manage, registration_enabled } = lesson.value
    const asked = member.value === undefined && askedMember()
    if (asked) {
      member.value = asked.id
      if (can_manage && registration_enabled && !isFinished(lesson.value)) page.dialogs.registration = true
    }
    if (!members.value.some(({ id }) => sameKey(id, member.value)))
      member.value = members.value.length === 1 ? members.value[0]!.id : undefined
    if (!slot.value) timeSlot.value = slots.value.length === 1 ? slots.value[0]!.id : undefined
  }

  /** Selects the member in the URL when a notification opens this page for another member. */
  function follow() {
    const asked = askedMember()
    if (!asked || sameKey(asked.id, member.value)) return
    page.withdrawQuestion()
    if (lesson.value?.can_manage) page.open('registration')
    member.value = asked.id
  }

  function choose(id: MemberKey) {
    member.value = id
    page.forgetInputError()
    setAddress(String(id))
  }

  function setAddress(member_id?: string) {
    void router.replace({ query: { ...route.query, member_id } })
  }

  function signUp() {
    if (!canSubmitRegistration.value) return
    const { value: id } = member
    const { value: time } = slot
    const offer = offerOf(lesson.value!, time)
    const waits = isFull(lesson.value!, time)
    const person = members.value.find((one) => sameKey(one.id, id))
    const name = () => (person ? distinctName(person) : memberText('선택한 회원'))
    askRegistrationConfirm({
      title: '수업 신청',
      message: () =>
        [
          waits
            ? `정원이 가득 찼습니다. ${name()} 님을 대기자로 신청할까요?`
            : `${name()} 님의 수업을 신청할까요?`,
          time && `수업 시간은 ${timeSlotLabel(time)}입니다.`,
          needsApproval.value && '직원 승인 후 확정됩니다.',
        ]
          .filter(Boolean)
          .join(' '),
      confirmText: waits ? '대기 신청하기' : '신청하기',
      task: () =>
        runRegistrationAction(
          async () => {
            const [present, signUps] = await Promise.all([page.readCurrent(), page.readSignUps()])
            if (present && offerOf(present, time) !== offer) throw new ClientError(MOVED)
            // Both parents may be waiting for the sign-up to open, or one of them calls the centre.
            const other = (signUps ?? present?.my_registrations)?.find((one) => sameKey(one.member_id, id))
            if (other && other.status !== 'cancelled')
              throw new ClientError(
                `${name()} 님은 그사이 이미 신청되었습니다(${registrationStatusLabels[other.status]}).`,
              )
            return lessonApplications.register(center, lessonId, id!, time?.id)
          },
          '신청을 접수했습니다. 신청 상태를 확인해 주세요.',
          { kind: 'registration', done: () => (page.dialogs.registration = false) },
        ),
    })
  }

  function cancel(row: LessonRegistration) {
    const { id, payment_status, payment_detail_id } = row
    const isPaid = payment_status === 'paid' || payment_detail_id
    const { registration_open: isOpen, can_manage: canReopen } = lesson.value!
    askRegistrationConfirm({
      title: '신청 취소',
      message: `${page.distinctName(row)} 님의 신청을 취소할까요? ${
        isPaid
          ? '납부한 금액은 자동 환불되지 않으며 별도 확인이 필요합니다.'
          : '수납 내역은 별도로 관리됩니다.'
      }${isOpen || canReopen ? '' : ' 지금은 신청을 받지 않아 다시 신청할 수 없습니다.'}`,
      confirmText: '신청 취소',
      type: 'warning',
      task: () =>
        runRegistrationAction(async () => {
          await page.checkSignUp(row)
          return lessonApplications.action(center, lessonId, id, 'cancel')
        }, '신청 상태를 변경했습니다.'),
    })
  }
}
