/*
 * Holds the editable values of a room, checks and saves them, and merges in a newer version from
 * the server. Fields work on text and a list of weekdays, so `valuesOf` converts a record for the
 * form and `save` converts it back. `base`, `clean` and `revision` describe the server version on
 * which the edits are based, and `take` must replace them together.
 */
import { computed, reactive, ref, type Ref } from 'vue'
import { useLoad } from '@/composables/useLoad'
import { WEEKDAYS } from '@/utils/dates'
import { mergeRecord, mergeValue, type MergeRules } from '@/utils/mergeRecord'
import { FAILED } from '../shared/texts'
import { useRecordConflict } from '@/composables/useRecordConflict'
import { useIdempotentWrite } from '../shared/useIdempotentWrite'
import { spaceBookingApi as api, type FacilityBody } from './api'
import { conflictsIn, defaultFacilityHours, type OpenHours, type SpaceFacility } from './records'

/** Default opening hours for a weekday on which the room was closed before. */
const USUAL_HOURS: OpenHours = [540, 1260]
const STANDARD = {
  name: '',
  step: 30 as SpaceFacility['step'],
  duration: 60,
  buffer: 0,
  description: '',
  active: true,
  revision: 1,
  hours: defaultFacilityHours(),
}

function valuesOf({ name, step, duration, buffer, description, active, hours }: typeof STANDARD) {
  // A closed day still gets start and end times, so that opening it in the form begins with a
  // usable range. `isOpen` alone records that it is closed.
  const days = WEEKDAYS.map((_, at) => {
    const [start, end] = hours[at] ?? USUAL_HOURS
    return { isOpen: !!hours[at], start, end }
  })
  return { name, step, duration: String(duration), buffer: String(buffer), description, active, days }
}
type Values = ReturnType<typeof valuesOf>

/** Form of a room and its rules. Merges the edits with changes that colleagues have saved meanwhile. */
export function useFacilityForm(options: {
  code: string
  open: Ref<boolean>
  /** Undefined for a new room. */
  facility?: SpaceFacility
  tellOutdated: () => unknown
  done: (saved: SpaceFacility) => unknown
}) {
  const { code, open, facility } = options
  let base: Values = valuesOf(facility ?? STANDARD)
  // Calls `valuesOf` again instead of reusing `base`: with shared day objects, editing the form
  // would also change `base`, and a merge could no longer tell what the user has edited.
  const form = reactive<Values>(valuesOf(facility ?? STANDARD))
  const clean = ref(JSON.stringify(form))
  let revision = facility?.revision ?? 1
  const isChecked = ref(false)

  const write = useIdempotentWrite({
    open,
    send: (body: FacilityBody) => api.saveFacility(code, facility?.id, body),
    failure: FAILED,
    tellOutdated: options.tellOutdated,
  })
  const conflicts = computed(() => conflictsIn(write.refusal.value))
  // A refusal that lists conflicting bookings is about the chosen values, not about an outdated
  // revision, so it doesn't count as stale.
  const isStale = computed(() => !!facility && write.problem.value === 'conflict' && !conflicts.value.length)
  const { data: latest } = useLoad({
    key: facility?.id,
    open,
    read: (id, signal) => api.facility(code, id, signal),
    failure: '',
  })
  const conflict = useRecordConflict<SpaceFacility>(
    {
      ...write,
      problem: computed(() => (isStale.value ? 'conflict' : undefined)) as typeof write.problem,
    },
    { read: () => api.facility(code, facility!.id), take },
  )

  const problems = computed(() => {
    // The digit test comes first because `Number('')` is 0, which would pass as a buffer. It also
    // rejects signs and decimals.
    const isBetween = (text: string, least: number, most: number) =>
      /^\d+$/.test(text.trim()) && Number(text) >= least && Number(text) <= most
    return {
      name: form.name.trim() ? '' : '공간명을 입력해 주세요.',
      duration: isBetween(form.duration, 15, 720) ? '' : '15분에서 720분 사이로 입력해 주세요.',
      buffer: isBetween(form.buffer, 0, 120) ? '' : '0분에서 120분 사이로 입력해 주세요.',
    }
  })
  // Equal times count as wrong too, as they leave no opening time. Closed days are not checked.
  const wrongDays = computed(() => form.days.map(({ isOpen, start, end }) => isOpen && end <= start))

  return {
    form,
    write,
    conflict,
    conflicts,
    isStale,
    changes: computed(() => latest.value?.changes ?? []),
    isDirty: computed(() => JSON.stringify(form) !== clean.value),
    problems: computed(() => (isChecked.value ? problems.value : { name: '', duration: '', buffer: '' })),
    wrongDays: computed(() => wrongDays.value.map((isWrong) => isChecked.value && isWrong)),
    copyFirstDay,
    save,
  }

  /** Copies the hours of the first open day to all other open days. */
  function copyFirstDay() {
    // Without an open day the loop doesn't run, so `open[0]` is never read when it is missing.
    const open = form.days.filter(({ isOpen }) => isOpen)
    for (const day of open) Object.assign(day, { start: open[0]!.start, end: open[0]!.end })
  }

  /** Saves the room if there are no errors or conflicts. An unanswered request is repeated unchanged. */
  async function save() {
    isChecked.value = true
    const isWrong = Object.values(problems.value).some(Boolean) || wrongDays.value.some(Boolean)
    // While the result of a request is unknown, errors and staleness don't block saving, because
    // pressing again is how that request gets settled.
    if (!write.isUnsettled.value && (isWrong || isStale.value)) return
    const { days, duration, buffer, ...values } = form
    // Turns the list back into a record by weekday, with 0 for Monday. A closed day becomes
    // `null`, and the times kept for it in the form are dropped.
    const hours = days.map(({ isOpen, start, end }, at) => [at, isOpen ? [start, end] : null])
    await write.save(
      {
        ...values,
        duration: Number(duration),
        buffer: Number(buffer),
        revision,
        hours: Object.fromEntries(hours),
      },
      options.done,
    )
  }

  function take(record: SpaceFacility) {
    const theirs = valuesOf(record)
    // The merge needs the old `base` to tell the user's edits from a colleague's, so `base` is
    // replaced only afterwards.
    const { merged, contested } = mergeRecord(theirs, { ...form }, base, RULES)
    Object.assign(form, merged)
    base = theirs
    // Uses their values, not the merged ones, so that edits which survive the merge still count as
    // unsaved.
    clean.value = JSON.stringify(theirs)
    revision = record.revision
    latest.value = record
    return contested
  }
}

/** Labels of the fields, and rules for merging two people's changes. The hours of each weekday are merged separately. */
const RULES: MergeRules<Values> = {
  name: '공간명',
  step: '예약 단위',
  duration: '기본 이용시간',
  buffer: '정리시간',
  description: '설명',
  days: (latest, mine, base, contest) =>
    latest.map((day, at) => mergeValue(day, mine[at]!, base[at]!, `${WEEKDAYS[at]}요일 이용시간`, contest)),
}
