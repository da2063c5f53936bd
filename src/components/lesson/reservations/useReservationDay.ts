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
 * One date of a lesson's reservations, with the account's rights. The URL stores the date. Without one it is today, which
 * doesn't change while `isInUse`.
 */
export function useReservationDay(center: string, id: () => string, isInUse: () => boolean) {
  const route = useRoute()
  const router = useRouter()
  const user = useUserStore()
  const access = useStaffAccess(center)
  const lesson = computed(id)
  const role = computed(() => user.role || user.activeRole)
  /** Identifies the centre, lesson and role on screen. When it changes, open dialogs close. */
  const viewKey = computed(() => [center, lesson.value, role.value].join(':'))

  const today = useToday(isInUse)
  // Update the date as soon as the page is no longer in use: its link to the attendance contains the date.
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
    showsServerReason: true,
  })
  onPageReturn(() => isInUse() || load.refresh())
  const error = computed(() => (isDay.value ? load.error.value : '조회 날짜를 선택해 주세요.'))
  /** The bookings of the date. Kept while the same date loads again, cleared if that fails. */
  const day = shallowRef<ReservationDay>()
  watch(load.data, (data) => (day.value = data), { flush: 'sync' })
  watch(error, (text) => text && (day.value = undefined), { flush: 'sync' })

  /** The lesson's title. Kept while another date loads. */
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
