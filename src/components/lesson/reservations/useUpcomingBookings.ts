import { lessonReservationsApi } from '@/api/lessonReservations'
import { refreshBookings } from '@/composables/refreshBookings'
import { useLoad } from '@/composables/useLoad'
import { comingDays } from '@/utils/dates'

const DAYS = 14

/** A family's bookings of a lesson in the next two weeks, for those who have forgotten the date. */
export function useUpcomingBookings(center: string, lesson: () => string, today: () => string | false) {
  const booked = useLoad({
    key: () => {
      const first = today()
      return first && [lesson(), first]
    },
    read: ([id, first], signal) => lessonReservationsApi.booked(center, id, comingDays(first, DAYS), signal),
    failure: '다가오는 예약을 불러오지 못했습니다.',
  })
  refreshBookings(booked, DAYS)
  return booked
}
