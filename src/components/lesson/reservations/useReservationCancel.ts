import { computed, ref, shallowRef } from 'vue'
import { lessonErrorMessage } from '@/api/lessonApplications'
import {
  lessonReservationsApi,
  type ReservationBooking,
  type ReservationDay,
  type ReservationSlot,
} from '@/api/lessonReservations'
import type { LessonKey } from '@/api/lessons'
import { useReservationWrite } from './useReservationWrite'

const FIXED = '이 예약은 더 이상 취소할 수 없습니다. 기관에 현재 상태를 확인해 주세요.'

/** Cancels one booking, or a time with all its bookings. Every opening of the dialog is a new one. */
export function useReservationCancel(options: {
  center: string
  lesson: LessonKey
  record: ReservationBooking | ReservationSlot
  isSlot: boolean
  needsReason: () => boolean
  isOpen: () => boolean
  tellOutdated: () => void
  /** Also when somebody else has cancelled it. */
  done: () => void
}) {
  const { center, lesson, isSlot, needsReason, isOpen, tellOutdated, done } = options
  /** As last read. */
  const record = shallowRef(options.record)
  const reason = ref('')
  const isReading = ref(false)
  const readError = ref('')
  const isBlocked = ref(false)
  const write = useReservationWrite(options)
  const busy = computed(() => write.busy.value || isReading.value)
  const canCancel = computed(
    () =>
      !busy.value &&
      !write.hasConflict.value &&
      !isBlocked.value &&
      (!needsReason() || !!reason.value.trim()),
  )

  return {
    record,
    reason,
    busy,
    error: computed(() => readError.value || write.error.value),
    hasConflict: write.hasConflict,
    isBlocked,
    canCancel,
    cancel,
    reload,
  }

  async function cancel() {
    if (!canCancel.value) return
    readError.value = ''
    const { id, revision } = record.value
    const body = write.stamp({ action: 'cancel' as const, revision, reason: reason.value.trim() })
    const send = isSlot ? lessonReservationsApi.cancelSlot : lessonReservationsApi.change
    await write.run(() => send(center, lesson, id, body), done)
  }

  /** After a conflict: what has become of the record decides what can still be done. */
  async function reload() {
    if (busy.value) return
    isReading.value = true
    readError.value = ''
    write.reset()
    try {
      const day = await lessonReservationsApi.list(center, lesson, record.value.date)
      if (isOpen()) take(day)
    } catch (cause) {
      readError.value = await lessonErrorMessage(cause)
    } finally {
      isReading.value = false
    }
  }

  function take(day: ReservationDay) {
    const slot = day.slots.find(isThis)
    const booking = day.bookings.find(isThis)
    // A booking that has left the date may have been moved: it stands, and holds a use of the pass.
    if (isSlot ? !slot || slot.state === 'cancelled' : booking?.status === 'cancelled') return done()
    write.hasConflict.value = false
    const mayCancel = isSlot
      ? day.can_manage
      : booking?.status === 'booked' && (day.can_manage || booking.can_cancel)
    if (mayCancel) return void (record.value = (isSlot ? slot : booking)!)
    isBlocked.value = true
    readError.value = FIXED
    tellOutdated()
  }

  function isThis({ id }: { id: unknown }) {
    return String(id) === String(record.value.id)
  }
}
