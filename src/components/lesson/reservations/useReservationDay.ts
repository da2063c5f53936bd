import { computed, shallowRef, watch } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { lessonReservationsApi, type ReservationBooking, type ReservationDay } from '@/api/lessonReservations'
import { useLoad } from '@/composables/useLoad'
import { useToday } from '@/composables/useToday'
import { useStaffAccess } from '@/core/center/staffAccess'
import { onPageReturn } from '@/core/pageReturn'
import { useUserStore } from '@/core/session/userStore'
import { todayInSeoul } from '@/utils/dates'
import { isCalendarDay } from '@/utils/pickerValue'

/**
 * One date of a lesson's reservations, and what the account may do there. The address keeps the date; without one it is today,
 * and stays the same day while it is in use.
 */
export function useReservationDay(center: string, id: () => string, isInUse: () => boolean) {
  const route = useRoute()
  const router = useRouter()
  const user = useUserStore()
  const access = useStaffAccess(center)
  const lesson = computed(id)
  const role = computed(() => user.role || user.activeRole)
  /** Whose view it is: in another one nothing stays open. */
  const viewKey = computed(() => [center, lesson.value, role.value].join(':'))

  const today = useToday(isInUse)
  // At once: the page leads to the attendance of its day.
  watch(isInUse, (isOpen) => isOpen || (today.value = todayInSeoul()))
  const date = computed({
    get: () => (typeof route.query.date === 'string' ? route.query.date : today.value),
    set: (day: string | null) => void router.replace({ query: { ...route.query, date: day ?? '' } }),
  })
  const isDay = computed(() => isCalendarDay(date.value))
  const load = useLoad({
    key: () => isDay.value && [lesson.value, role.value, date.value],
    read: ([id, , day], signal) => lessonReservationsApi.list(center, id, day, signal),
    failure: '예약을 불러오지 못했습니다.',
    tellsReason: true,
  })
  onPageReturn(() => isInUse() || load.refresh())
  const error = computed(() => (isDay.value ? load.error.value : '조회 날짜를 선택해 주세요.'))
  /** Stays while the same date is read again, but not once that has failed. */
  const day = shallowRef<ReservationDay>()
  watch(load.data, (data) => (day.value = data), { flush: 'sync' })
  watch(error, (text) => text && (day.value = undefined), { flush: 'sync' })

  /** Stays while another date of the lesson loads. */
  const title = shallowRef('')
  watch(viewKey, () => (title.value = ''))
  watch(day, (now) => now && (title.value = now.lesson.title))

  const isMember = computed(() => role.value === 'member')
  const manages = computed(() => !!day.value?.can_manage && access.can('lessons', 'manage'))
  const books = computed(() => isMember.value || manages.value)
  const takesAttendance = computed(() => !!day.value?.can_attend && access.can('attendance', 'manage'))

  return {
    lesson,
    viewKey,
    today,
    date,
    title,
    day,
    loading: load.loading,
    error,
    reload: load.reload,
    isMember,
    manages,
    books,
    takesAttendance,
    isChangeable,
  }

  function isChangeable({ status, can_cancel }: ReservationBooking) {
    return status === 'booked' && (manages.value || (isMember.value && can_cancel))
  }
}
