import { lessonReservationsApi } from '@/api/lessonReservations'
import { useLoad } from '@/composables/useLoad'
import { daysLater } from '@/utils/dates'

const DAYS_AHEAD = 14

/** What a family has booked in the coming two weeks: whoever forgot the day finds it. The server tells one day at a time. */
export function useUpcomingBookings(center: string, lesson: () => string, today: () => string | false) {
  return useLoad({
    key: () => {
      const first = today()
      return first && [lesson(), first]
    },
    async read([id, first], signal) {
      const days = Array.from({ length: DAYS_AHEAD }, (_, at) => daysLater(first, at))
      const answers = await Promise.all(
        days.map((day) => lessonReservationsApi.list(center, id, day, signal)),
      )
      return answers.flatMap(({ bookings }) => bookings.filter(({ status }) => status === 'booked'))
    },
    failure: '다가오는 예약을 불러오지 못했습니다.',
  })
}
