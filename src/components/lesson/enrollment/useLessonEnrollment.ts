import { computed, reactive, ref, type ComputedRef } from 'vue'
import {
  changeLessonEnrollments,
  listLessonCandidates,
  type LessonCandidate,
  type LessonEnrollment,
} from '@/api/lessonEnrollment'
import { lessonApplications } from '@/api/lessonApplications'
import { daysOfLesson, timesOfLesson } from '@/api/lessonWeek'
import { listLessonMembers, readLesson, type LessonKey } from '@/api/lessons'
import type { MemberKey } from '@/api/members'
import { askWhomToInclude } from '@/composables/askWhomToInclude'
import { createRecordEdits, readBeforeWrite } from '@/composables/recordEdits'
import { useLoad } from '@/composables/useLoad'
import { useDistinctNames } from '@/composables/useDistinctNames'
import { useWrite } from '@/composables/useWrite'
import { UNCERTAIN_BUT_REPEATABLE } from '@/core/errors'
import { useMemberTitleText } from '@/core/center/memberTitle'
import { useAsk } from '@/core/overlay/ask'
import { useNotifications } from '@/core/overlay/notifications'
import { readIfPossible } from '@/core/readIfPossible'
import type { TableRowKey } from '@/core/tableTypes'
import { briefNames } from '@/utils/briefNames'
import { formatCount } from '@/utils/count'
import { editedFields } from '@/utils/edits'
import { WEEKDAYS } from '@/utils/dates'
import { ClientError } from '@/utils/clientError'
import {
  attendanceOf,
  enrollmentRow,
  isLeftBehind,
  keyOf,
  losesPlace,
  moveAlong,
  restoreFormerDays,
  setDays,
  setHour,
  usedTimes,
  type Attendance,
  type EnrollmentRow,
} from './enrollmentRows'

/** Times by member and weekday, so that edits of different days of one member can be merged. Deleted members have no entries. */
type Roster = Record<string, string>
const AWAY = '-'
const AT_NO_HOUR = '+'
const cellOf = (id: MemberKey, day: string) => `${id} ${day}`
/** Returns the time, or undefined if the member doesn't attend on that day. */
const hourIn = (roster: Roster, cell: string) => {
  const hour = roster[cell] ?? AWAY
  return hour === AWAY ? undefined : hour.replace(AT_NO_HOUR, '')
}

const FAILED = '저장하지 못했습니다. 입력 내용을 확인한 뒤 다시 시도해 주세요.'
const NOT_READ = '최신 수강 명단을 불러오지 못해 저장하지 않았습니다. 다시 시도해 주세요.'

export type LessonEnrollmentState = ReturnType<typeof useLessonEnrollment>

/** Loads and edits the weekdays and times of all members of a lesson, and saves them together. */
export function useLessonEnrollment(center: string, lesson: LessonKey) {
  const selectedIds = ref<TableRowKey[]>([])
  /** Prevents a second save while the next page opens. */
  const isSaved = ref(false)
  const { data, loading, error, reload } = useLoad({
    key: lesson,
    read: async (_lesson, signal) => {
      const answer = await read(signal)
      return { ...answer, before: storedRoster(answer), rows: rowsOf(answer) }
    },
    failure: '수업과 수강 명단을 불러오지 못했습니다. 다시 시도해 주세요.',
  })
  const write = useWrite(FAILED, { uncertain: UNCERTAIN_BUT_REPEATABLE })
  const edits = createRecordEdits<Roster>(NOT_READ, (cell) => {
    const [id, day] = String(cell).split(' ')
    const row = rows.value.find((one) => String(one.id) === id)
    return row && `${distinctName(row)} ${day}요일`
  })
  const ask = useAsk()
  const notify = useNotifications()
  const memberText = useMemberTitleText()
  /** Members and days that the user has already confirmed, so that another save doesn't ask again. */
  const settled = new Set<string>()

  const rows = computed(() => data.value?.rows ?? [])
  const distinctName = useDistinctNames(rows, ({ id, name }) => ({ id, name }))
  const days: ComputedRef<string[]> = computed(() => data.value?.days ?? [])
  const times = computed(() => data.value?.times ?? [])
  const leftBehind = computed(
    () => rows.value.filter((row) => isLeftBehind(row, days.value, times.value)).length,
  )
  /** Number of members who attend on the lesson's days, including unsaved edits. */
  const attending = computed(
    () => rows.value.filter((row) => days.value.some((day) => row.days.includes(day))).length,
  )
  const canSave = computed(() => rows.value.length > 0 && days.value.length > 0 && !isSaved.value)
  return reactive({
    lesson: computed(() => data.value?.lesson),
    days,
    times,
    /** Number of members on days or at times that the lesson no longer has. */
    leftBehind,
    attending,
    used: computed(() => usedTimes(rows.value, days.value, times.value)),
    rows,
    distinctName,
    loading,
    loadError: error,
    reload,
    selectedIds,
    canSave,
    saving: write.busy,
    error: write.error,
    /** Returns whether there are unsaved edits. */
    isEdited: () => !!data.value && editedCells().length > 0,
    apply,
    move: (moves: Record<string, string>) => rows.value.forEach((row) => moveAlong(row, moves, days.value)),
    save,
  })

  async function read(signal?: AbortSignal) {
    const [record, candidates] = await Promise.all([
      readLesson(center, lesson, signal),
      listLessonCandidates(center, lesson, signal),
    ])
    return { lesson: record, days: daysOfLesson(record), times: timesOfLesson(record), candidates }
  }
  type Answer = Awaited<ReturnType<typeof read>>

  function rowsOf({ candidates }: Answer) {
    return candidates.map((one) => enrollmentRow(one, () => days.value))
  }

  function current() {
    return rosterOf(rows.value)
  }

  function editedCells() {
    return editedFields(current(), data.value!.before)
  }

  /**
   * Sets the same days and time for all selected members, including those on other pages of the list. Asks first if some of
   * them don't attend the lesson yet. Returns how many lose a previous day; undefined if cancelled.
   */
  async function apply(chosenDays: string[], time: string) {
    const selected = new Set(selectedIds.value.map(String))
    const chosen = rows.value.filter(({ id }) => selected.has(String(id)))
    const attending = chosen.filter(({ days: own }) => own.length)
    const isMixed = attending.length > 0 && attending.length < chosen.length
    const whom = isMixed
      ? await askWhomToInclude(ask, attending.length, {
          title: '수강하지 않는 사람도 등록할까요?',
          message: `선택한 ${formatCount(chosen.length)}명 중 ${formatCount(chosen.length - attending.length)}명은 아직 이 수업을 듣지 않습니다. 수강 중인 ${formatCount(attending.length)}명도 고른 요일과 시간으로 바뀝니다.`,
          only: `수강 중인 ${formatCount(attending.length)}명만 적용`,
          all: '모두 등록',
        })
      : 'all'
    if (!whom) return undefined
    const isDropped = (day: string) => days.value.includes(day) && !chosenDays.includes(day)
    const meant = whom === 'all' ? chosen : attending
    const dropped = meant.filter((row) => row.days.some(isDropped)).length
    for (const row of meant) setDays(row, chosenDays, time, days.value)
    return dropped
  }

  /** Saves the roster. `saved` receives the number of attending members and a note on the sign-ups of removed ones. */
  async function save(saved: (attending: number, signUpNote: string) => unknown) {
    if (!canSave.value || !(await settleFormerDays())) return
    await write.run(send, async ({ attending: count, left }) => {
      isSaved.value = true
      return saved(count, await noteSignUps(left))
    })
  }

  /**
   * After a lesson has moved, asks about members whom an edit leaves without any current day: they either leave the lesson or
   * keep its former days. Returns false if the user cancels.
   */
  async function settleFormerDays() {
    const before = new Map(data.value!.candidates.map((one) => [keyOf(one), attendanceOf(one)]))
    const stateOf = ({ id, days: own }: EnrollmentRow) => `${id} ${own.join('')}`
    const leaving = rows.value.filter(
      (row) => losesPlace(row, before.get(row.id)!, days.value) && !settled.has(stateOf(row)),
    )
    if (!leaving.length) return true
    const whom = await askWhomToInclude(ask, 1, {
      title: `${formatCount(leaving.length)}명을 이 수업에서 뺄까요?`,
      message: `지금 수업하는 요일에 오지 않습니다: ${briefNames(leaving.map(distinctName))}. 이전 요일을 남기면 수업이 그 요일로 돌아올 때 모두 다시 나옵니다.`,
      only: '이전 요일 남기기',
      all: '수업에서 빼기',
    })
    if (whom === 'all') for (const row of leaving) row.days = []
    if (whom === 'fitting')
      for (const row of rows.value) restoreFormerDays(row, before.get(row.id)!, days.value)
    if (whom) for (const row of leaving) settled.add(stateOf(row))
    return !!whom
  }

  /** Sends the whole roster. Members who weren't edited here are sent with the latest data from the server. */
  async function send() {
    const [latest, attending] = [read(), readAttending()]
    const answer = await readBeforeWrite(latest, NOT_READ)
    const stored = storedRoster(answer)
    keepOut(stored)
    tellMove(answer)
    const merged = await edits.mergeWhole(Promise.resolve(stored), current(), data.value!.before)
    const { candidates, days: lessonDays } = answer
    const roster = candidates.map((candidate): LessonEnrollment => {
      const id = keyOf(candidate)
      const hourOn = (day: string) => hourIn(merged, cellOf(id, day))
      const timed = WEEKDAYS.filter((day) => lessonDays.includes(day) || hourOn(day))
      return {
        member_id: id,
        attendance_days: WEEKDAYS.filter((day) => hourOn(day) !== undefined),
        time_slot_map: Object.fromEntries(timed.map((day) => [day, hourOn(day) ?? ''])),
      }
    })
    const before = await attending
    await changeLessonEnrollments(center, lesson, roster)
    if (before) await tellMissing(before, candidates)
    const left = candidates.filter(
      (one, at) => one.attendance_days?.length && !roster[at]!.attendance_days.length,
    )
    return {
      attending: roster.filter((one) => one.attendance_days.some((day) => lessonDays.includes(day))).length,
      left: left.map((one) => String(keyOf(one))),
    }
  }

  /** Keeps a removed member removed, even if a colleague has added other days meanwhile. */
  function keepOut(stored: Roster) {
    const { before } = data.value!
    for (const row of rows.value) {
      const cells = WEEKDAYS.map((day) => cellOf(row.id, day))
      if (row.days.length || cells.every((cell) => before[cell] === AWAY)) continue
      for (const cell of cells) if (before[cell] === AWAY) before[cell] = stored[cell] ?? AWAY
    }
  }

  /** Returns a note on removed members with a confirmed sign-up: it keeps their place until it is cancelled. */
  async function noteSignUps(left: string[]) {
    const { registration_enabled, has_registrations } = data.value!.lesson
    if (!left.length || !(registration_enabled || has_registrations)) return ''
    const signUps = await readIfPossible((signal) => lessonApplications.registrations(center, lesson, signal))
    const confirmed = signUps?.flatMap(({ member_id, status }) =>
      status === 'confirmed' ? String(member_id) : [],
    )
    const names = rows.value
      .filter(({ id }) => left.includes(String(id)) && (confirmed?.includes(String(id)) ?? true))
      .map(distinctName)
    if (!names.length) return ''
    return confirmed
      ? `${briefNames(names)}의 신청은 아직 수강 확정입니다. 신청 관리에서 취소해야 자리가 비워집니다.`
      : `${briefNames(names)}의 신청이 남아 있는지 확인하지 못했습니다. 신청 관리에서 확인해 주세요.`
  }

  /** Returns the IDs of all members of a lesson with reservations; undefined for other lessons. */
  async function readAttending() {
    const { reservation_enabled, has_reservation_history } = data.value!.lesson
    if (!reservation_enabled && !has_reservation_history) return undefined
    const members = await readIfPossible((signal) => listLessonMembers(center, lesson, signal))
    return members?.map(({ id }) => String(id))
  }

  /**
   * Warns about members without weekdays who are missing after the save. They attend by reservation, and the server may remove
   * them.
   */
  async function tellMissing(before: string[], candidates: LessonCandidate[]) {
    const withoutDays = candidates
      .filter((one) => !attendanceOf(one).days.length)
      .map((one) => String(keyOf(one)))
      .filter((id) => before.includes(id))
    const now = withoutDays.length ? await readAttending() : undefined
    const missing = now && withoutDays.filter((id) => !now.includes(id))
    if (!missing?.length) return
    const names = rows.value.filter(({ id }) => missing.includes(String(id))).map(distinctName)
    const text = `요일 없이 수강하던 회원이 명단에서 빠졌습니다: ${names.join(', ')}. 회원 수정의 ‘수업 설정’에서 다시 추가해 주세요.`
    notify.warning(memberText(text), { timeout: false })
  }

  /**
   * If the lesson has lost days or times since the page was opened, shows its current roster with the user's edits and throws
   * instead of saving: a colleague may have moved the members already.
   */
  function tellMove(answer: Answer) {
    const left = days.value.filter((day) => !answer.days.includes(day)).map((day) => `${day}요일`)
    const gone = [...left, ...times.value.filter((time) => !answer.times.includes(time))]
    if (!gone.length) return
    const [mine, edited, before] = [current(), new Set(editedCells()), storedRoster(answer)]
    const nowRows = rowsOf(answer)
    for (const row of nowRows)
      for (const day of WEEKDAYS) {
        const cell = cellOf(row.id, day)
        if (!edited.has(cell)) continue
        before[cell] = data.value!.before[cell]!
        setHour(row, day, hourIn(mine, cell))
      }
    data.value = { ...answer, before, rows: nowRows }
    throw new ClientError(
      `그사이 이 수업에서 없어진 요일이나 시간이 있습니다: ${gone.join(', ')}. 명단을 확인한 뒤 다시 저장해 주세요.`,
    )
  }
}

const storedRoster = ({ candidates }: { candidates: LessonCandidate[] }) =>
  rosterOf(candidates.map((candidate) => ({ id: keyOf(candidate), ...attendanceOf(candidate) })))
const rosterOf = (rows: (Attendance & { id: MemberKey })[]): Roster =>
  Object.fromEntries(
    rows.flatMap(({ id, days, times }) =>
      WEEKDAYS.map((day) => [cellOf(id, day), days.includes(day) ? times[day] || AT_NO_HOUR : AWAY]),
    ),
  )
