import { lessonReservationsApi } from '@/api/lessonReservations'
import { listLessons } from '@/api/lessons'
import type { ScheduleEvent } from '@/api/schedule'
import { NO_COLOR } from '@/utils/namedColors'
import { useMemberNavigation } from '@/core/center/memberNavigation'
import { isHiddenOrGone } from '@/core/errors'
import { comingDays } from '@/utils/dates'
import { refreshBookings } from './refreshBookings'
import { useLoad } from './useLoad'

/** A lesson time that a family has reserved, shown as a schedule event. */
interface BookedEvent extends ScheduleEvent {
  booked: { lesson: number; member: string; date: string }
}

/** Loads the lesson times that a family has reserved from today on. Sends no request if the centre takes no reservations. */
export function useBookedEvents(center: () => string, today: () => string, days: number) {
  const { mayHaveReservations } = useMemberNavigation(center)
  const booked = useLoad({
    key: () => mayHaveReservations.value && [center(), today()],
    async read([of, first], signal) {
      const lessons = (await listLessons(of, signal)).filter(
        (lesson) =>
          lesson.reservation_available && (lesson.reservation_enabled || lesson.has_reservation_history),
      )
      const found = await Promise.all(
        lessons.map(async ({ id }) => {
          const bookings = await lessonReservationsApi
            .booked(of, id, comingDays(first, days), signal)
            .catch((cause) => {
              // If the family has no access to a lesson's reservations, list its other events anyway.
              if (isHiddenOrGone(cause)) return []
              throw cause
            })
          return bookings.map((booking) => ({ ...booking, lesson: id }))
        }),
      )
      return found
        .flat()
        .map(({ lesson, title, member_id, member_name, date, start_time, end_time }, at): BookedEvent => ({
          // Negative, so that it never equals the id of a real event.
          id: -1 - at,
          title: `${title} 예약`,
          content: member_name,
          start: `${date}T${start_time}`,
          end: `${date}T${end_time}`,
          all_day: false,
          color: NO_COLOR,
          visibility: 'private',
          booked: { lesson, member: String(member_id), date },
        }))
    },
    failure: '예약한 시간을 불러오지 못했습니다.',
  })
  refreshBookings(booked, days)
  return booked
}
