import { computed, reactive, ref } from 'vue'
import {
  changeLessonEnrollments,
  listLessonCandidates,
  type LessonCandidate,
  type LessonEnrollment,
} from '@/api/lessonEnrollment'
import { daysOfLesson, readLesson, timesOfLesson, type LessonKey } from '@/api/lessons'
import { createRecordEdits } from '@/composables/recordEdits'
import { useLoad } from '@/composables/useLoad'
import { useWrite } from '@/composables/useWrite'
import { UNCERTAIN_BUT_REPEATABLE } from '@/core/errors'
import type { TableRowKey } from '@/core/tableTypes'
import { attendanceOf, enrollmentRow, keyOf, setDays, type Attendance } from './enrollmentRows'

/** By member. */
type Roster = Record<string, Attendance>

const FAILED = '저장하지 못했습니다. 입력 내용을 확인한 뒤 다시 시도해 주세요.'
const NOT_READ = '최신 수강 명단을 불러오지 못해 저장하지 않았습니다. 다시 시도해 주세요.'

/** On which weekdays and at which times members attend one lesson, filled in for all of them and saved in one go. */
export function useLessonEnrollment(center: string, lesson: LessonKey) {
  const selectedIds = ref<TableRowKey[]>([])
  /** What has been saved is not sent again: the way leads on from here. */
  const isSaved = ref(false)
  const { data, loading, error, reload } = useLoad({
    key: lesson,
    read: async (_lesson, signal) => {
      const answer = await read(signal)
      return { ...answer, rows: answer.candidates.map((one) => enrollmentRow(one, answer.days)) }
    },
    failure: '수업과 수강 명단을 불러오지 못했습니다. 다시 시도해 주세요.',
  })
  const write = useWrite(FAILED, { uncertain: UNCERTAIN_BUT_REPEATABLE })
  const edits = createRecordEdits<Roster>(NOT_READ)

  const rows = computed(() => data.value?.rows ?? [])
  const days = computed(() => data.value?.days ?? [])
  const canSave = computed(() => rows.value.length > 0 && days.value.length > 0 && !isSaved.value)
  return reactive({
    lesson: computed(() => data.value?.lesson),
    days,
    times: computed(() => data.value?.times ?? []),
    rows,
    loading,
    loadError: error,
    reload,
    selectedIds,
    canSave,
    saving: write.busy,
    error: write.error,
    current,
    apply,
    save,
  })

  async function read(signal?: AbortSignal) {
    const [record, candidates] = await Promise.all([
      readLesson(center, lesson, signal),
      listLessonCandidates(center, lesson, signal),
    ])
    return { lesson: record, days: daysOfLesson(record), times: timesOfLesson(record), candidates }
  }

  function current(): Roster {
    return Object.fromEntries(rows.value.map(({ id, days: own, times }) => [id, { days: own, times }]))
  }

  /** The same days and time for everybody selected, also on other pages of the list. */
  function apply(chosenDays: string[], time: string) {
    const selected = new Set(selectedIds.value.map(String))
    for (const row of rows.value) if (selected.has(String(row.id))) setDays(row, chosenDays, time)
  }

  /** Hands over how many members attend the lesson now. */
  async function save(saved: (attending: number) => unknown) {
    if (!canSave.value) return
    await write.run(send, (roster) => {
      isSaved.value = true
      return saved(roster.filter(({ attendance_days: own }) => own.length).length)
    })
  }

  /** The whole roster goes out: whoever was not touched here goes as colleagues have them by now, on the present weekdays. */
  async function send() {
    const latest = read()
    const merged = await edits.layOver(latest.then(rosterOf), current(), rosterOf(data.value!))
    const roster = (await latest).candidates.map((candidate): LessonEnrollment => {
      const id = keyOf(candidate)
      const { days: own, times } = merged[id]!
      return { member_id: id, attendance_days: own, time_slot_map: times }
    })
    await changeLessonEnrollments(center, lesson, roster)
    return roster
  }
}

const rosterOf = ({ candidates, days }: { candidates: LessonCandidate[]; days: string[] }): Roster =>
  Object.fromEntries(candidates.map((one) => [keyOf(one), attendanceOf(one, days)]))
