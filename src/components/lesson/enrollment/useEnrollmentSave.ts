import { computed, reactive, ref } from 'vue'
import { changeLessonEnrollments, type LessonEnrollment } from '@/api/lessonEnrollment'
import { keptPlaceText } from '@/api/lessonApplicationHelpers'
import { lessonApplications } from '@/api/lessonApplications'
import { listLessonMembers } from '@/api/lessons'
import { askWhomToInclude } from '@/composables/askWhomToInclude'
import { createRecordEdits, readBeforeWrite } from '@/composables/recordEdits'
import { useWrite } from '@/composables/useWrite'
import { UNCERTAIN_BUT_REPEATABLE } from '@/core/errors'
import { useMemberTitleText } from '@/core/center/memberTitle'
import { useAsk } from '@/core/overlay/ask'
import { useNotifications } from '@/core/overlay/notifications'
import { readIfPossible } from '@/core/readIfPossible'
import { briefNames } from '@/utils/briefNames'
import { ClientError } from '@/utils/clientError'
import { formatCount } from '@/utils/count'
import { WEEKDAYS } from '@/utils/dates'
import { editedFields, mergeEdits } from '@/utils/edits'
import { attendanceIn, readRoster, timetableOf, type LessonRoster, type Timetable } from './enrollmentRoster'
import { losesPlace, restoreFormerDays, type EnrollmentRow } from './enrollmentRows'
import type { LessonEnrollmentState } from './useLessonEnrollment'

const FAILED = '저장하지 못했습니다. 입력 내용을 확인한 뒤 다시 시도해 주세요.'
const NOT_READ = '최신 수강 명단을 불러오지 못해 저장하지 않았습니다. 다시 시도해 주세요.'

/** Saves a lesson's roster: puts the edits into the latest one from the server, so that colleagues' changes stay. */
export function useEnrollmentSave(enrollment: LessonEnrollmentState) {
  const { center, lessonId, distinctName } = enrollment
  /** Prevents a second save while the next page opens. */
  const isSaved = ref(false)
  const write = useWrite(FAILED, { uncertain: UNCERTAIN_BUT_REPEATABLE })
  const edits = createRecordEdits<Timetable>(NOT_READ, (entry) => {
    const [id, day] = String(entry).split(' ')
    const row = enrollment.rows.find((one) => String(one.id) === id)
    return row && `${distinctName(row)} ${day}요일`
  })
  const ask = useAsk()
  const notify = useNotifications()
  const memberText = useMemberTitleText()
  /** Members and days that the user has already confirmed, so that another save doesn't ask again. */
  const settled = new Set<string>()

  const canSave = computed(() => enrollment.rows.length > 0 && enrollment.days.length > 0 && !isSaved.value)
  return reactive({
    canSave,
    busy: write.busy,
    error: write.error,
    /** Returns whether there are unsaved edits. */
    isEdited: () => editedDays(enrollment.rows).length > 0,
    submit,
  })

  function editedDays(rows: EnrollmentRow[]) {
    return editedFields(timetableOf(rows), enrollment.data?.before ?? {})
  }

  /** Saves the roster. `saved` receives the number of attending members and a note on the sign-ups of removed ones. */
  async function submit(saved: (attending: number, signUpNote: string) => unknown) {
    if (!canSave.value || !(await settleFormerDays())) return
    await write.run(send, async ({ attending, left }) => {
      isSaved.value = true
      return saved(attending, await noteSignUps(left))
    })
  }

  /**
   * After a lesson has moved, asks about members whom an edit leaves without any current day: they either leave the lesson or
   * keep its former days. Returns false if the user cancels.
   */
  async function settleFormerDays() {
    const { days, rows } = enrollment
    const stateOf = (row: EnrollmentRow) => `${row.id} ${row.days.join('')}`
    const leaving = rows.filter((row) => losesPlace(row, days) && !settled.has(stateOf(row)))
    if (!leaving.length) return true
    const whom = await askWhomToInclude(ask, 1, {
      title: `${formatCount(leaving.length)}명을 이 수업에서 뺄까요?`,
      message: `지금 수업하는 요일에 오지 않습니다: ${briefNames(leaving.map(distinctName))}. 이전 요일을 남기면 수업이 그 요일로 돌아올 때 모두 다시 나옵니다.`,
      only: '이전 요일 남기기',
      all: '수업에서 빼기',
    })
    if (whom === 'all') for (const row of leaving) row.days = []
    if (whom === 'fitting') for (const row of rows) restoreFormerDays(row, days)
    if (whom) for (const row of leaving) settled.add(stateOf(row))
    return !!whom
  }

  /** Sends the whole roster. Members who weren't edited here are sent with the latest data from the server. */
  async function send() {
    const attending = readAttending()
    const latest = await readBeforeWrite(readRoster(center, lessonId), NOT_READ)
    stopIfMoved(latest)
    const { rows, before } = enrollment.data!
    const stored = Promise.resolve(timetableOf(latest.rows))
    const merged = withoutRemoved(await edits.mergeWhole(stored, timetableOf(rows), before))
    const enrollments = latest.rows.map(({ id }): LessonEnrollment => {
      const { days, times } = attendanceIn(merged, id)
      const timed = WEEKDAYS.filter((day) => latest.days.includes(day) || times[day])
      return {
        member_id: id,
        attendance_days: days,
        time_slot_map: Object.fromEntries(timed.map((day) => [day, times[day]!])),
      }
    })
    const attendedBefore = await attending
    await changeLessonEnrollments(center, lessonId, enrollments)
    if (attendedBefore) await tellMissing(latest.rows, attendedBefore)
    return {
      attending: enrollments.filter((one) => one.attendance_days.some((day) => latest.days.includes(day)))
        .length,
      left: latest.rows.filter(({ days }, at) => days.length && !enrollments[at]!.attendance_days.length),
    }
  }

  /** Returns the IDs of all members of a lesson with reservations; undefined for other lessons. */
  async function readAttending() {
    const { reservation_enabled, has_reservation_history } = enrollment.lesson!
    if (!reservation_enabled && !has_reservation_history) return undefined
    const members = await readIfPossible((signal) => listLessonMembers(center, lessonId, signal))
    return members?.map(({ id }) => String(id))
  }

  /**
   * If the lesson has lost days or times since the page was opened, shows its current roster with the user's edits and throws
   * instead of saving: a colleague may have moved the members already.
   */
  function stopIfMoved(latest: LessonRoster) {
    const { days, times, rows, before } = enrollment.data!
    const gone = [
      ...days.filter((day) => !latest.days.includes(day)).map((day) => `${day}요일`),
      ...times.filter((time) => !latest.times.includes(time)),
    ]
    if (!gone.length) return
    const stored = timetableOf(latest.rows)
    const edited = editedDays(rows).filter((entry) => entry in stored)
    const merged = withoutRemoved(mergeEdits(stored, timetableOf(rows), edited))
    for (const row of latest.rows) Object.assign(row, attendanceIn(merged, row.id))
    // Edited days keep their old state, so that the next save still names those that a colleague has changed, too.
    enrollment.data = { ...latest, before: mergeEdits(stored, before, edited) }
    throw new ClientError(
      `그사이 이 수업에서 없어진 요일이나 시간이 있습니다: ${gone.join(', ')}. 명단을 확인한 뒤 다시 저장해 주세요.`,
    )
  }

  /** Takes out the members whom the user has removed, even if a colleague has given them other days meanwhile. */
  function withoutRemoved(timetable: Timetable): Timetable {
    const removed = enrollment.rows.filter((row) => !row.days.length && editedDays([row]).length)
    return { ...timetable, ...timetableOf(removed) }
  }

  /**
   * Warns about members without weekdays who are missing after the save. They attend by reservation, and the server may remove
   * them.
   */
  async function tellMissing(rows: EnrollmentRow[], attendedBefore: string[]) {
    const withoutDays = rows.filter(({ id, days }) => !days.length && attendedBefore.includes(String(id)))
    const now = withoutDays.length ? await readAttending() : undefined
    const missing = now ? withoutDays.filter(({ id }) => !now.includes(String(id))) : []
    if (!missing.length) return
    const text = `요일 없이 수강하던 회원이 명단에서 빠졌습니다: ${missing.map(distinctName).join(', ')}. 회원 수정의 ‘수업 설정’에서 다시 추가해 주세요.`
    notify.warning(memberText(text), { timeout: false })
  }

  /** Returns a note on removed members with a confirmed sign-up: it keeps their place until it is cancelled. */
  async function noteSignUps(left: EnrollmentRow[]) {
    const { registration_enabled, has_registrations } = enrollment.lesson!
    if (!left.length || !(registration_enabled || has_registrations)) return ''
    const signUps = await readIfPossible((signal) =>
      lessonApplications.registrations(center, lessonId, signal),
    )
    const confirmed = signUps?.flatMap(({ member_id, status }) =>
      status === 'confirmed' ? String(member_id) : [],
    )
    const names = left.filter(({ id }) => confirmed?.includes(String(id)) ?? true).map(distinctName)
    if (!names.length) return ''
    return confirmed
      ? keptPlaceText(`${briefNames(names)}의`)
      : `${briefNames(names)}의 신청이 남아 있는지 확인하지 못했습니다. 신청 관리에서 확인해 주세요.`
  }
}
