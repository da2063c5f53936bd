import { computed, reactive, ref, watch, type Ref } from 'vue'
import { useLoad } from '@/composables/useLoad'
import { useAsk } from '@/core/overlay/ask'
import { daysLater } from '@/utils/dates'
import { joined } from '@/utils/joined'
import { FAILED } from '../shared/texts'
import { useIdempotentWrite } from '../shared/useIdempotentWrite'
import { spaceBookingApi as api, type BookingBody, type BookingScope } from './api'
import {
  bookingTimeText,
  conflictsIn,
  type BookerKind,
  type BookingConflict,
  type BookingEntry,
  type BookingKind,
  type BookingOccurrence,
  type BookingSaveResult,
  type SpaceFacility,
} from './records'
import {
  bookingEndChoices,
  formatMinutes,
  freeSlotStarts,
  MIDNIGHT,
  parseMinutes,
  defaultEnd,
  weekdayIndex,
} from './times'

/** Room and time at which the user clicked to create a booking. */
export interface BookingSeed {
  facility?: SpaceFacility
  start?: number
}
interface BookingFormOptions {
  code: string
  open: Ref<boolean>
  facilities: () => SpaceFacility[]
  /** The date shown on the page. */
  date: string
  seed?: BookingSeed
  /** Undefined for a new booking. */
  entry?: BookingEntry
  /** Called when the page must load its data again. */
  tellOutdated: () => unknown
  done: (answer: BookingSaveResult) => unknown
}
export type BookingForm = ReturnType<typeof useBookingForm>

const USUAL_WEEKS = 28
const END_OF_DAY = formatMinutes(MIDNIGHT)
const NO_TIME = '예약 가능한 시작·종료 시간을 선택해 주세요.'
/** Values of a booking that isn't repeated. */
const ONCE = { repeat_days: [], repeat_until: null, exclude_dates: [] }

/** Form to create, change or cancel a booking or a blocked time. Offers available times only. */
export function useBookingForm({
  code,
  open,
  facilities,
  date,
  seed,
  entry,
  ...options
}: BookingFormOptions) {
  const ask = useAsk()
  const form = reactive(entry ? valuesOf(entry) : newValues())
  const scope = ref<BookingScope>('one')
  /** Whether a new booking is repeated every week. */
  const repeats = ref(false)
  const written = () => JSON.stringify([form, scope.value, repeats.value])
  const clean = ref(written())
  const isChecked = ref(false)

  const write = useIdempotentWrite({
    open,
    send: (body: BookingBody) => api.saveBooking(code, entry?.id, body),
    failure: FAILED,
    tellOutdated: options.tellOutdated,
  })
  const refused = computed(() => conflictsIn(write.refusal.value))
  /** Conflicting dates of a new series, which the user can exclude. Excluded ones stay in the list. */
  const skippable = ref<BookingConflict[]>([])
  const skippableNow = computed(() => (repeats.value ? skippable.value : []))

  // Load the bookings of the chosen day, so that only available times are offered.
  const {
    data: day,
    loading,
    error: dayError,
    reload,
  } = useLoad({
    key: () => [form.date, form.facility_id],
    open,
    read: ([onDay, facility], signal) => api.calendar(code, { date: onDay, facility }, { signal }),
    failure: FAILED,
    showsServerReason: true,
  })
  const now = computed(() => day.value?.now ?? '')
  const facility = computed(() =>
    [...(day.value?.rooms ?? []), ...facilities()].find(({ id }) => id === form.facility_id),
  )
  const others = computed(() => (day.value?.results ?? []).filter((one) => !isEdited(one)))
  const starts = computed(() => {
    const free = facility.value ? freeSlotStarts(facility.value, form.date, others.value, now.value) : []
    return isInPlace.value ? withOwn(free, entry!.start) : free
  })
  /**
   * A booking that keeps its room and date may also keep its time, even if that has begun or no longer fits the room's interval.
   */
  const isInPlace = computed(
    () => entry?.kind === 'booking' && entry.facility_id === form.facility_id && entry.date === form.date,
  )
  const ends = computed(() => {
    const start = parseMinutes(form.start)
    const free = bookingEndChoices(facility.value, form.date, start, starts.value, others.value, now.value)
    return isInPlace.value && start === entry!.start ? withOwn(free, entry!.end) : free
  })
  /**
   * A new booking moves to an available time, unless the user has chosen one. This automatic change doesn't count as an edit.
   * Only the first response for a room and date may cause it.
   */
  let mayCorrect = true
  let isHourChosen = seed?.start !== undefined
  /** Length in minutes that the user has chosen; undefined for the room's default length. */
  let wishedLength = entry && entry.end - entry.start
  watch(day, (answer) => {
    if (!answer || !mayCorrect) return
    mayCorrect = false
    if (entry || form.kind !== 'booking') return
    const isClean = written() === clean.value
    const isTaken = !starts.value.includes(parseMinutes(form.start))
    if (isTaken && !isHourChosen && starts.value.length) moveTo(formatMinutes(starts.value[0]!))
    else if (!ends.value.includes(parseMinutes(form.end))) moveTo(form.start)
    if (isClean) clean.value = written()
  })
  watch(
    [() => form.date, () => form.facility_id],
    () => {
      mayCorrect = true
      forgetTaken()
    },
    { flush: 'sync' },
  )
  /** Repeats a series on the weekday of its first date until the user chooses other days. */
  watch(
    () => form.date,
    (now, before) => {
      if (form.repeat_days.join() === String(weekdayIndex(before)))
        form.repeat_days = [String(weekdayIndex(now))]
    },
    { flush: 'sync' },
  )
  watch([() => form.start, () => form.end], forgetTaken, { flush: 'sync' })

  /** Later dates of the series whose time or room differs from the opened entry. */
  const elsewhere = computed(() => {
    if (!entry || scope.value !== 'following') return []
    const placeOf = (one: BookingOccurrence) => joined(bookingTimeText(one), one.facility_name)
    return (entry.occurrences ?? []).filter(
      (one) =>
        one.date > entry.date &&
        ['upcoming', 'ongoing'].includes(one.state) &&
        placeOf(one) !== placeOf(entry),
    )
  })

  /** What the user has to correct, by field. */
  const problems = computed(() => {
    const found: Partial<Record<keyof typeof form | 'person', string>> = {}
    const [start, end] = [parseMinutes(form.start), parseMinutes(form.end)]
    if (form.kind === 'booking') {
      const isAvailable = starts.value.includes(start)
      // The first date of a series can be excluded like any other, and then needs no available time.
      const isExcluded = repeats.value && form.exclude_dates.includes(form.date)
      if (!isAvailable && !isExcluded) found.start = NO_TIME
      if (isAvailable && !ends.value.includes(end)) found.end = NO_TIME
    } else if (!form.all_day) {
      if (Number.isNaN(start)) found.start = '시작 시간을 입력해 주세요.'
      if (!(end > start)) found.end = '종료 시간은 시작 시간보다 늦어야 합니다.'
    }
    if (form.kind === 'booking' && form.person_kind !== 'custom') {
      if (!form.person_id) found.person = '예약자를 선택해 주세요.'
    } else if (!form.name.trim()) found.name = '예약자·사용명 또는 사용 불가 사유를 입력해 주세요.'
    if (repeats.value) {
      if (!form.repeat_days.length) found.repeat_days = '반복할 요일을 선택해 주세요.'
      if (form.repeat_until < form.date) found.repeat_until = '반복 종료일은 예약 날짜보다 빠를 수 없습니다.'
    }
    return found
  })

  return {
    form,
    scope,
    repeats,
    write,
    facility,
    starts,
    ends,
    skippable: skippableNow,
    calendar: { loading, error: dayError, retry },
    isDirty: computed(() => written() !== clean.value),
    /** A colleague has changed the entry, so it can't be saved from this form. */
    isStale: computed(() => !!entry && write.problem.value === 'conflict' && !refused.value.length),
    conflicts: computed(() => (skippableNow.value.length ? [] : refused.value)),
    problems: computed<typeof problems.value>(() => (isChecked.value ? problems.value : {})),
    markClean: () => void (clean.value = written()),
    chooseStart,
    chooseEnd,
    chooseKind,
    chooseBooker,
    chooseScope,
    save,
    cancel: () => send({ ...seen(), action: 'cancel' }),
  }

  function newValues() {
    const room = seed?.facility ?? facilities().find(({ active }) => active)
    const start = seed?.start ?? room?.hours[weekdayIndex(date)]?.[0] ?? 540
    return {
      facility_id: room?.id ?? '',
      date,
      start: formatMinutes(start),
      end: formatMinutes(start + (room?.duration ?? 60)),
      kind: 'booking' as BookingKind,
      all_day: false,
      person_kind: 'custom' as BookerKind,
      person_id: '' as number | string,
      name: '',
      note: '',
      // Strings, because the checkbox group supports no numbers.
      repeat_days: [String(weekdayIndex(date))],
      repeat_until: daysLater(date, USUAL_WEEKS),
      exclude_dates: [] as string[],
    }
  }

  function valuesOf(one: BookingEntry): ReturnType<typeof newValues> {
    const { facility_id, kind, all_day, person_id, person_kind, name, note } = one
    return {
      ...newValues(),
      facility_id: facilities().some(({ id }) => id === facility_id) ? facility_id : newValues().facility_id,
      date: one.date,
      start: formatMinutes(one.start),
      end: formatMinutes(one.end),
      kind,
      all_day,
      person_kind: person_id ? person_kind : 'custom',
      person_id,
      name,
      note,
    }
  }

  function isEdited(one: BookingEntry) {
    if (!entry) return false
    const isLater = !!entry.series && one.series === entry.series && one.date >= entry.date
    return one.id === entry.id || (scope.value === 'following' && isLater)
  }

  /** Clears the conflicts, which no longer apply after a change of room, date or time. */
  function forgetTaken() {
    form.exclude_dates = []
    skippable.value = []
    if (refused.value.length) write.reset()
  }

  function retry() {
    mayCorrect = false
    return reload()
  }

  /** Changes the start time and keeps the chosen length, if it fits. */
  function moveTo(start: string) {
    form.start = start
    const duration = wishedLength ?? facility.value?.duration ?? 0
    const end = defaultEnd(ends.value, parseMinutes(start), { duration })
    if (end) form.end = formatMinutes(end)
  }

  function chooseStart(start: string) {
    isHourChosen = true
    moveTo(start)
  }

  function chooseEnd(end: string) {
    form.end = end
    wishedLength = parseMinutes(end) - parseMinutes(form.start)
  }

  function chooseKind(kind: BookingKind) {
    form.kind = kind
    if (kind === 'booking') form.all_day = false
    // Clear the chosen member: the reason for blocking the room would otherwise be saved as the member's name.
    else if (form.person_kind !== 'custom') chooseBooker('custom')
  }

  function chooseBooker(kind: BookerKind) {
    Object.assign(form, { person_kind: kind, person_id: '', name: '' })
  }

  /** Changing the whole series doesn't move its dates, so the date is reset. */
  function chooseScope(chosen: BookingScope) {
    scope.value = chosen
    if (chosen === 'following' && entry) form.date = entry.date
  }

  function seen() {
    const { revision, series_revision } = entry!
    return { revision, series_revision, scope: scope.value }
  }

  function body(): BookingBody {
    const { kind, all_day, start, end, repeat_days } = form
    return {
      ...form,
      start: all_day ? 0 : parseMinutes(start),
      end: all_day ? MIDNIGHT : parseMinutes(end),
      ...(kind === 'block' && { person_kind: 'custom', person_id: '' }),
      ...(repeats.value ? { repeat_days: repeat_days.map(Number) } : ONCE),
      ...(entry && seen()),
    }
  }

  async function save() {
    if (write.isUnsettled.value) return send(body())
    isChecked.value = true
    if (loading.value || dayError.value || Object.keys(problems.value).length) return
    if (elsewhere.value.length && !(await mayMoveBack())) return
    await send(body())
  }

  /** Warns that saving a series also moves later dates that were changed individually. */
  function mayMoveBack() {
    const moved = elsewhere.value.map((one) => joined(one.date, bookingTimeText(one), one.facility_name))
    return ask({
      title: '따로 옮긴 일정이 있습니다',
      message: `저장하면 아래 일정의 공간과 시간도 이번 일정과 같아질 수 있습니다.\n\n${moved.join('\n')}`,
      confirmText: '저장',
      cancelText: '더 고치기',
      type: 'warning',
    })
  }

  async function send(sent: BookingBody) {
    await write.save(sent, options.done)
    if (!write.problem.value) return
    if (repeats.value && refused.value.length) {
      const left = skippable.value.filter(({ date: day }) => form.exclude_dates.includes(day))
      skippable.value = [...left, ...refused.value].sort((one, other) => one.date.localeCompare(other.date))
    }
    options.tellOutdated()
    // Skip this while the result of a request is unknown: its booking may exist, and would be shown as a conflict with itself.
    if (!write.isUnsettled.value) void retry()
  }
}

const withOwn = (times: number[], own: number) =>
  times.includes(own) ? times : [...times, own].sort((one, other) => one - other)

/** Converts the end time for the field, which can't show "24:00" and uses 00:00 instead. */
export const endField = {
  show: (end: string) => (end === END_OF_DAY ? '00:00' : end),
  read: (shown: string | null) => (shown === '00:00' ? END_OF_DAY : (shown ?? '')),
}
