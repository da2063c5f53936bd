/*
 * Loads the times of the chosen date and books one, or moves an existing booking to it. Opening
 * the dialog or changing the date starts `load`, which fills `day` and, after a conflict, renews
 * `own`. The choices, the deadline and `canConfirm` are computed from these two, the form and a
 * clock. `confirm` then sends either a new booking or a change with the revision from `own`.
 */
import { computed, onScopeDispose, reactive, ref, shallowRef, watch } from 'vue'
import { useNow } from '@vueuse/core'
import { lessonErrorMessage } from '@/api/lessonApplications'
import { lessonReservationsApi, type ReservationBooking, type ReservationDay } from '@/api/lessonReservations'
import type { LessonKey } from '@/api/lessons'
import type { MemberKey } from '@/api/members'
import { isCancelled, isAccessLostOrGone } from '@/core/errors'
import { timestampOf, todayInSeoul } from '@/utils/dates'
import { createLatestReads } from '@/utils/latestReads'
import { isCalendarDay } from '@/utils/pickerValue'
import { sameKey } from '@/utils/sameKey'
import { memberDeadline, offeredTimes } from './reservationTimes'
import { useReservationWrite } from './useReservationWrite'

const NO_DATE = '예약 날짜를 선택해 주세요.'
const FIXED = '이 예약은 더 이상 변경할 수 없습니다.'
const HALF_MINUTE = 30_000

/** Books a time for a member, or moves a booking to another one. Create it again for each opening of the dialog. */
export function useReservationBooking(options: {
  center: string
  lesson: LessonKey
  /** The booking to move. */
  booking?: ReservationBooking
  startDate?: string
  canBook: () => boolean
  isOpen: () => boolean
  tellOutdated: () => void
}) {
  const { center, lesson, booking, startDate, canBook, isOpen } = options
  // An empty date falls through to the next source: the booking's date, then `startDate`, then
  // today in Seoul.
  const form = reactive({
    date: (booking?.date || startDate || todayInSeoul()) as string | null,
    member: booking?.member_id as MemberKey | undefined,
    slot: undefined as string | undefined,
    reason: '',
  })
  const day = shallowRef<ReservationDay>()
  /** The booking as last loaded: a colleague may have moved it since. */
  const own = shallowRef(booking)
  const loading = ref(false)
  /** Error that prevents a booking, for example because the times couldn't be loaded. */
  const loadError = ref('')
  const write = useReservationWrite(options)
  const reads = createLatestReads()
  // The clock moves on every 30 seconds, so times that begin and deadlines that pass take effect
  // while the dialog is open.
  const now = useNow({ interval: HALF_MINUTE })

  const isBookable = computed(() => canBook() && !!day.value?.enabled)
  // When a booking is moved, its own member is the only choice.
  const members = computed(() =>
    (day.value?.members ?? []).filter(({ id }) => !booking || sameKey(id, form.member)),
  )
  const member = computed(() => members.value.find(({ id }) => sameKey(id, form.member)))
  const times = computed(() =>
    day.value ? offeredTimes(day.value, form.date, now.value.getTime(), own.value?.slot_id) : [],
  )
  // Looked up among the offered times, so a chosen time that is no longer offered becomes
  // undefined and blocks `canConfirm`.
  const slot = computed(() => times.value.find(({ id }) => sameKey(id, form.slot)))
  // Belongs to the newly chosen time: with a start at 16:00 and 24 cancel hours, it is 16:00 the
  // day before. Without cancel hours it is the start itself.
  const deadline = computed(() => slot.value && memberDeadline(slot.value, day.value?.cancel_hours))
  const isPastDeadline = computed(() => !!deadline.value && deadline.value <= now.value.getTime())
  // Depends on the deadline of the existing booking, not on that of the new time. A new booking
  // has no `own` and never needs a reason.
  const needsReason = computed(
    () =>
      !!day.value?.can_manage &&
      !!own.value?.cancel_until &&
      timestampOf(own.value.cancel_until) <= now.value.getTime(),
  )
  // Also blocks `canConfirm`, so a failed load or a conflict has to be cleared by loading again
  // first.
  const canReload = computed(() => !!loadError.value || write.hasConflict.value)
  const canConfirm = computed(
    () =>
      !write.busy.value &&
      !loading.value &&
      !canReload.value &&
      isBookable.value &&
      !!member.value &&
      !!slot.value &&
      (!needsReason.value || !!form.reason.trim()),
  )

  watch(isOpen, (open) => (open ? load() : reads.cancelAll()), { immediate: true })
  watch(
    () => form.date,
    () => {
      // Slot IDs belong to the old date, so the choice is dropped before the new times arrive.
      form.slot = undefined
      void load()
    },
  )
  onScopeDispose(reads.dispose)

  return {
    form,
    day,
    members,
    member,
    times,
    slot,
    deadline,
    isPastDeadline,
    isBookable,
    needsReason,
    loading,
    busy: write.busy,
    isLocked: write.isLocked,
    error: computed(() => loadError.value || write.error.value),
    canReload,
    canConfirm,
    load,
    confirm,
  }

  async function load() {
    const signal = reads.start()
    const { date } = form
    // Keep the message about an unknown result when the date changes.
    if (write.problem.value !== 'uncertain') write.reset()
    // Stays false without a valid date, because the early return below never reaches the `finally`
    // that would end it.
    loading.value = isCalendarDay(date)
    loadError.value = ''
    if (!isCalendarDay(date)) {
      day.value = undefined
      loadError.value = NO_DATE
      return
    }
    try {
      const answer = await lessonReservationsApi.list(center, lesson, date, signal)
      // Only a conflict makes the booking worth looking up again; otherwise `own` is kept as it
      // is.
      const present = booking && write.hasConflict.value ? await findBooking(answer, date, signal) : own.value
      if (signal.aborted) return
      day.value = answer
      // Keeps the last known booking if it can't be moved any more. With `own` undefined,
      // `confirm` would register a new booking instead.
      own.value = present ?? own.value
      if (booking && !present) loadError.value = FIXED
      // Cleared only after the lookup has succeeded, so a load that fails leaves the conflict in
      // place and the next one looks again.
      write.hasConflict.value = false
      if (form.member === undefined && answer.members.length === 1) form.member = answer.members[0]!.id
      // `slot` is recomputed from the new `day` here, so a time that has filled up since is
      // deselected.
      if (!slot.value) form.slot = undefined
    } catch (cause) {
      // Read before the check below, because the load may be cancelled during this wait too.
      const text = await lessonErrorMessage(cause)
      if (signal.aborted || isCancelled(cause)) return
      loadError.value = text
      // Empties the members and times as well. After other errors the last loaded day stays
      // visible.
      if (isAccessLostOrGone(cause)) day.value = undefined
    } finally {
      if (!signal.aborted) loading.value = false
    }
  }

  /** Loads the booking's current state. Returns undefined if the account can no longer move it. */
  async function findBooking(answer: ReservationDay, date: string, signal: AbortSignal) {
    const its = booking!.date
    // Bookings are listed by date, so the answer is reused if the booking is on the chosen date;
    // otherwise its date is requested separately.
    const { bookings } = its === date ? answer : await lessonReservationsApi.list(center, lesson, its, signal)
    const found = bookings.find(({ id }) => sameKey(id, booking!.id))
    return found?.status === 'booked' && (answer.can_manage || found.can_cancel) ? found : undefined
  }

  /** Saves the booking. `done` receives its date. */
  async function confirm(done: (date: string) => unknown) {
    if (!canConfirm.value) return
    // Taken before the save, so `done` receives the date that was sent even if the form changes
    // meanwhile.
    const { date, reason } = form
    const { id: slot_id } = slot.value!
    const finish = () => done(date!)
    if (!own.value) {
      const body = { member_id: member.value!.id, slot_id }
      return void write.save(body, (sent) => lessonReservationsApi.book(center, lesson, sent), finish)
    }
    // After a conflict, `own` holds the reloaded booking, so its newer revision is sent and not
    // the one the dialog was opened with.
    const { id, revision } = own.value
    const body = {
      action: 'reschedule' as const,
      revision,
      slot_id,
      reason: needsReason.value ? reason.trim() : '',
    }
    await write.save(body, (sent) => lessonReservationsApi.change(center, lesson, id, sent), finish)
  }
}
