import { computed, ref, shallowRef } from 'vue'
import {
  lessonReservationsApi,
  type ReservationBooking,
  type ReservationDay,
  type ReservationSlot,
} from '@/api/lessonReservations'
import type { LessonKey } from '@/api/lessons'
import { useLoad } from '@/composables/useLoad'
import { useWrite } from '@/composables/useWrite'
import { sameKey } from '@/utils/sameKey'
import { useReservationWrite } from './useReservationWrite'

const NOT_READ = '요청을 처리하지 못했습니다. 다시 시도해 주세요.'
const FIXED = '이 예약은 더 이상 취소할 수 없습니다. 기관에 현재 상태를 확인해 주세요.'

/** Cancels one booking, or a time with all its bookings. Create it again for each opening of the dialog. */
export function useReservationCancel(options: {
  center: string
  lesson: LessonKey
  record: ReservationBooking | ReservationSlot
  isSlot: boolean
  needsReason: () => boolean
  isOpen: () => boolean
  tellOutdated: () => void
  /** Called after cancelling, also if a colleague has already cancelled it. */
  done: () => void
}) {
  const { center, lesson, isSlot, needsReason, isOpen, tellOutdated, done } = options
  /** The booking or time as last loaded. */
  const record = shallowRef(options.record)
  const reason = ref('')
  const reading = useWrite(NOT_READ, { owner: isOpen, uncertain: NOT_READ })
  const isBlocked = ref(false)
  const write = useReservationWrite(options)
  /** The current bookings that are cancelled along with a time. */
  const booked = useLoad({
    key: () => isSlot && [lesson, record.value.date, String(record.value.revision)],
    open: isOpen,
    read: async ([id, date], signal) => {
      const { bookings } = await lessonReservationsApi.list(center, id, date, signal)
      return bookings.filter((one) => sameKey(one.slot_id, record.value.id) && one.status !== 'cancelled')
    },
    failure: '누가 예약했는지 불러오지 못했습니다.',
  })
  const busy = computed(() => write.busy.value || reading.busy.value)
  const canCancel = computed(
    () =>
      !busy.value &&
      !write.hasConflict.value &&
      !isBlocked.value &&
      (!isSlot || !!booked.data.value) &&
      (!needsReason() || !!reason.value.trim()),
  )

  return {
    record,
    booked,
    reason,
    busy,
    isLocked: write.isLocked,
    error: computed(() => reading.error.value || write.error.value),
    hasConflict: write.hasConflict,
    isBlocked,
    canCancel,
    cancel,
    reload,
  }

  async function cancel() {
    if (!canCancel.value) return
    reading.reset()
    const { id, revision } = record.value
    const send = isSlot ? lessonReservationsApi.cancelSlot : lessonReservationsApi.change
    await write.save(
      { action: 'cancel' as const, revision, reason: reason.value.trim() },
      (body) => send(center, lesson, id, body),
      done,
    )
  }

  /** Loads the record again after a conflict, to see whether it can still be cancelled. */
  async function reload() {
    if (busy.value) return
    write.reset()
    await reading.run(() => lessonReservationsApi.list(center, lesson, record.value.date), take)
  }

  function take(day: ReservationDay) {
    const slot = day.slots.find(isThis)
    const booking = day.bookings.find(isThis)
    // A booking that is missing on this date isn't necessarily cancelled: it may have been moved.
    if (isSlot ? !slot || slot.state === 'cancelled' : booking?.status === 'cancelled') return done()
    write.hasConflict.value = false
    const mayCancel = isSlot
      ? day.can_manage
      : booking?.status === 'booked' && (day.can_manage || booking.can_cancel)
    if (mayCancel) return void (record.value = (isSlot ? slot : booking)!)
    isBlocked.value = true
    reading.error.value = FIXED
    tellOutdated()
  }

  function isThis({ id }: { id: unknown }) {
    return sameKey(id, record.value.id)
  }
}
