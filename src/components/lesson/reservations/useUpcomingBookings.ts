import { lessonReservationsApi } from '@/api/lessonReservations'
import { useLoad } from '@/composables/useLoad'
import { onPageReturn } from '@/core/pageReturn'
import { comingDays } from '@/utils/dates'

/** What a family has booked of a lesson in the coming two weeks: whoever forgot the day finds it. */
export function useUpcomingBookings(center: string, lesson: () => string, today: () => string | false) {
  const booked = useLoad({
    key: () => {
      const first = today()
      return first && [lesson(), first]
    },
    read: ([id, first], signal) => lessonReservationsApi.booked(center, id, comingDays(first, 14), signal),
    failure: '다가오는 예약을 불러오지 못했습니다.',
  })
  onPageReturn(booked.refresh)
  return booked
}
