import { computed, onScopeDispose, reactive, ref, shallowRef, watch } from 'vue'
import { lessonErrorMessage } from '@/api/lessonApplications'
import {
  lessonMakeupsApi as api,
  MAKEUP_PAGE_SIZE,
  type Makeup,
  type MakeupAbsence,
  type MakeupAction,
  type MakeupKey,
  type MakeupLesson,
} from '@/api/lessonMakeups'
import type { LessonKey } from '@/api/lessons'
import type { MemberKey } from '@/api/members'
import { createIdempotentWrite } from '@/composables/idempotentWrite'
import { useWrite } from '@/composables/useWrite'
import { createLatestReads } from '@/utils/latestReads'
import { instructorChoices, lessonChoices, makeupForm } from './makeupForm'

export interface MakeupTarget {
  code: string
  lessonId: LessonKey
  /** Leave it out to register a new make-up class. */
  recordId?: MakeupKey
  /** The absence to preselect for a new make-up class. */
  prefill?: { member_id?: MemberKey; memberId?: MemberKey; date: string } | null
  canManage?: boolean
}
export type MakeupEditor = ReturnType<typeof useMakeup>
/** Loaded independently of each other. */
type Part = 'record' | 'history' | 'absences'

const FAILED = '요청을 처리하지 못했습니다. 다시 시도해 주세요.'

/** Registers or shows one make-up class. Staff can set its time, record whether the member came, cancel and reopen it. */
export function useMakeup(
  target: Readonly<MakeupTarget>,
  { saved, outdated }: { saved: () => unknown; outdated: () => unknown },
) {
  const reads = createLatestReads()
  onScopeDispose(reads.dispose)
  /** What is being loaded. */
  const running = reactive(new Set<Part>())
  const isLoaded = ref(false)
  /** Why the last load has failed, or what is missing for a save. */
  const problem = ref('')

  const record = shallowRef<Makeup>()
  let historyPage = 1
  const lessons = shallowRef<MakeupLesson[]>([])
  const mode = ref<'view' | MakeupAction>('view')
  const form = reactive(makeupForm(undefined, target.lessonId))

  const search = ref('')
  const found = shallowRef({ results: [] as MakeupAbsence[], count: 0, page: 1 })
  /** True only after a successful search without results. */
  const hasNoAbsence = ref(false)
  /** Whether the search is limited to `prefill`; false after the first manual search. */
  let isPrefilled = true

  /** Number of the current load. Results of saves that began before it are ignored. */
  let load = 0
  /** Repeats a save without a response unchanged: with changed input, the class could be registered twice. */
  const settled = createIdempotentWrite(
    (body: ReturnType<typeof bodyOf>, operation_id) =>
      api.save(target.code, target.lessonId, record.value?.id, { ...body, operation_id }),
    { contentOf: ({ revision: _revision, ...content }) => content },
  )
  const write = useWrite(FAILED, {
    owner: () => load,
    tell: (_text, kind) => ['conflict', 'uncertain'].includes(kind) && outdated(),
  })

  const busy = computed(() => write.busy.value || running.has('history'))
  const isSearching = computed(() => running.has('absences'))
  /** A colleague's change prevented the save. The next one needs the latest data. */
  const hasConflict = computed(() => write.problem.value === 'conflict')
  const takesSchedule = computed(() => ['save', 'reopen'].includes(mode.value))
  /** Cancelling, reopening and correcting recorded attendance need a reason. */
  const needsReason = computed(() => {
    const isRecorded = ['completed', 'missed'].includes(record.value?.status ?? '')
    return ['cancel', 'reopen'].includes(mode.value) || (mode.value === 'attendance' && isRecorded)
  })
  const offeredLessons = computed(() => lessonChoices(lessons.value, record.value))
  const instructors = computed(() =>
    instructorChoices(offeredLessons.value, form.target_lesson_id, record.value),
  )

  watch([() => target.code, () => target.lessonId, () => target.recordId], start, { immediate: true })

  return reactive({
    lesson: computed(() => target.lessonId),
    record,
    mode,
    form,
    lessons: offeredLessons,
    instructors,
    loading: computed(() => running.has('record')),
    isLoaded,
    busy,
    saving: write.busy,
    hasConflict,
    message: computed(() => problem.value || write.error.value),
    isLocked: computed(() => busy.value || settled.isUnsettled.value || !target.canManage),
    takesSchedule,
    needsReason,
    search,
    absences: computed(() => found.value.results),
    absencePage: computed(() => found.value.page),
    absencePages: computed(() => Math.ceil(found.value.count / MAKEUP_PAGE_SIZE)),
    hasNoAbsence,
    isSearching,
    start,
    stop,
    turnHistory,
    choose,
    view,
    searchAbsences,
    findAbsences,
    submit,
  })

  async function start() {
    stop()
    settled.forget()
    isLoaded.value = false
    const { code, lessonId, recordId: id } = target
    if (id !== undefined) return ask('record', (signal) => api.detail(code, lessonId, id, 1, signal), begin)
    return ask(
      'record',
      (signal) => api.options(code, lessonId, signal),
      (options) => {
        lessons.value = options.lessons
        mode.value = 'save'
        if (options.enabled !== true)
          return void (problem.value = '수업에서 보강 관리를 켠 뒤 등록해 주세요.')
        begin()
        void findAbsences()
      },
    )
  }

  /** Cancels running loads and ignores the result of a running save. */
  function stop() {
    load++
    reads.cancelAll()
    running.clear()
    forgetFailure()
  }

  function begin(answer?: Makeup) {
    record.value = answer
    mode.value = answer ? 'view' : 'save'
    historyPage = 1
    fill()
    isLoaded.value = true
  }

  function fill() {
    Object.assign(form, makeupForm(record.value, target.lessonId))
  }

  function forgetFailure() {
    problem.value = ''
    write.reset()
  }

  async function ask<Answer>(
    part: Part,
    read: (signal: AbortSignal) => Promise<Answer>,
    take: (answer: Answer) => unknown,
  ) {
    const signal = reads.start(part)
    running.add(part)
    problem.value = ''
    try {
      const answer = await read(signal)
      if (!signal.aborted) take(answer)
    } catch (cause) {
      const text = await lessonErrorMessage(cause, FAILED)
      if (!signal.aborted) problem.value = text
    } finally {
      if (!signal.aborted) running.delete(part)
    }
  }

  async function turnHistory(step: 1 | -1) {
    if (busy.value || !record.value) return
    const { id } = record.value
    const page = historyPage + step
    await ask(
      'history',
      (signal) => api.detail(target.code, target.lessonId, id, page, signal),
      (answer) => {
        record.value = answer
        historyPage = page
      },
    )
  }

  async function choose(action: MakeupAction) {
    if (busy.value || running.has('record') || !target.canManage) return
    forgetFailure()
    fill()
    if (action === 'attendance' || action === 'cancel') return void (mode.value = action)
    await ask(
      'record',
      (signal) => api.options(target.code, target.lessonId, signal),
      (options) => {
        lessons.value = options.lessons
        mode.value = action
      },
    )
  }

  /** Returns from an action to the record. Loads it again if that has failed, or if the action's result is unknown. */
  function view() {
    if (!isLoaded.value || settled.note.value) return void start()
    forgetFailure()
    mode.value = 'view'
  }

  /** Searches by the typed name, no longer limited to `prefill`. */
  function searchAbsences() {
    isPrefilled = false
    return findAbsences()
  }

  async function findAbsences(page = 1) {
    hasNoAbsence.value = false
    const { code, lessonId, prefill } = target
    const given = isPrefilled ? prefill : undefined
    const narrowed = given && { member_id: given.memberId ?? given.member_id, date: given.date }
    await ask(
      'absences',
      (signal) => api.absences(code, lessonId, { page, q: search.value, ...narrowed }, signal),
      ({ results, count }) => {
        found.value = { results, count, page }
        hasNoAbsence.value = !results.length
        form.source_id = narrowed && results.length === 1 ? String(results[0]!.id) : ''
      },
    )
  }

  async function submit() {
    if (busy.value || hasConflict.value || isSearching.value || !target.canManage) return
    forgetFailure()
    problem.value = findProblem()
    if (problem.value) return
    await write.run(() => settled.attempt(bodyOf), saved)
  }

  function findProblem() {
    if (needsReason.value && !form.reason.trim()) return '변경 사유를 입력해 주세요.'
    if (!takesSchedule.value) return ''
    if (!record.value && !form.source_id) return '원래 결석을 선택해 주세요.'
    if (!form.date !== !form.start_time) return '보강 날짜와 시작 시간을 함께 입력해 주세요.'
    const isBackwards = form.end_time && (!form.start_time || form.end_time <= form.start_time)
    return isBackwards ? '종료 시간은 시작 시간 이후로 입력해 주세요.' : ''
  }

  function bodyOf() {
    const { source_id: source, attendance_status, note } = form
    const instructor = instructors.value.find(({ id }) => String(id) === form.instructor_id)
    return {
      action: mode.value as MakeupAction,
      revision: record.value?.revision,
      ...(!record.value && { source_id: Number(source) }),
      ...(takesSchedule.value && {
        target_lesson_id: Number(form.target_lesson_id),
        date: form.date || null,
        start_time: form.start_time || null,
        end_time: form.end_time || null,
        instructor_id: instructor?.id ?? null,
        due_date: form.due_date || null,
        note,
      }),
      ...(mode.value === 'attendance' && { attendance_status }),
      ...(needsReason.value && { reason: form.reason.trim() }),
    }
  }
}
