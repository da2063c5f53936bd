import { computed, onScopeDispose, reactive, ref, shallowRef, watch, type Ref } from 'vue'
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

const FAILED = '요청을 처리하지 못했습니다. 다시 시도해 주세요.'

/** Registers or shows one make-up class. Staff can set its time, record whether the member came, cancel and reopen it. */
export function useMakeup(
  target: Readonly<MakeupTarget>,
  { saved, outdated }: { saved: () => unknown; outdated: () => unknown },
) {
  const reads = createLatestReads()
  onScopeDispose(reads.dispose)
  const loading = ref(false)
  const isLoaded = ref(false)
  const isTurning = ref(false)
  const isSearching = ref(false)
  const problem = ref('')
  const hasConflict = ref(false)

  const record = shallowRef<Makeup>()
  const lessons = shallowRef<MakeupLesson[]>([])
  const mode = ref<'view' | MakeupAction>('view')
  const form = reactive(makeupForm(undefined, target.lessonId))
  const historyPage = ref(1)

  const search = ref('')
  const absences = shallowRef<MakeupAbsence[]>([])
  const absencePage = ref(1)
  const absenceCount = ref(0)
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
    tell: takeFailure,
  })

  const busy = computed(() => write.busy.value || isTurning.value)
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
    historyPage,
    loading,
    isLoaded,
    busy,
    saving: write.busy,
    hasConflict,
    message: computed(() => problem.value || write.error.value),
    isLocked: computed(() => busy.value || settled.isUnsettled.value || !target.canManage),
    takesSchedule,
    needsReason,
    search,
    absences,
    absencePage,
    hasNoAbsence,
    absencePages: computed(() => Math.ceil(absenceCount.value / MAKEUP_PAGE_SIZE)),
    isSearching,
    start,
    stop,
    turnHistory,
    choose,
    view,
    findAbsences,
    submit,
  })

  async function start() {
    stop()
    settled.forget()
    isLoaded.value = false
    const { code, lessonId, recordId: id } = target
    if (id !== undefined)
      return ask('record', loading, (signal) => api.detail(code, lessonId, id, 1, signal), begin)
    return ask(
      'record',
      loading,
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
    for (const flag of [loading, isTurning, isSearching]) flag.value = false
    forgetFailure()
  }

  function begin(answer?: Makeup) {
    record.value = answer
    mode.value = answer ? 'view' : 'save'
    historyPage.value = 1
    fill()
    isLoaded.value = true
  }

  function fill() {
    Object.assign(form, makeupForm(record.value, target.lessonId))
  }

  function forgetFailure() {
    problem.value = ''
    hasConflict.value = false
    write.reset()
  }

  async function ask<Answer>(
    kind: string,
    running: Ref<boolean>,
    read: (signal: AbortSignal) => Promise<Answer>,
    take: (answer: Answer) => unknown,
  ) {
    const signal = reads.start(kind)
    running.value = true
    problem.value = ''
    try {
      const answer = await read(signal)
      if (!signal.aborted) take(answer)
    } catch (cause) {
      const text = await lessonErrorMessage(cause, FAILED)
      if (!signal.aborted) problem.value = text
    } finally {
      if (!signal.aborted) running.value = false
    }
  }

  async function turnHistory(step: 1 | -1) {
    if (busy.value || !record.value) return
    const { id } = record.value
    const page = historyPage.value + step
    await ask(
      'history',
      isTurning,
      (signal) => api.detail(target.code, target.lessonId, id, page, signal),
      (answer) => {
        record.value = answer
        historyPage.value = page
      },
    )
  }

  async function choose(action: MakeupAction) {
    if (busy.value || loading.value || !target.canManage) return
    forgetFailure()
    fill()
    if (action === 'attendance' || action === 'cancel') return void (mode.value = action)
    await ask(
      'options',
      loading,
      (signal) => api.options(target.code, target.lessonId, signal),
      (options) => {
        lessons.value = options.lessons
        mode.value = action
      },
    )
  }

  /** Returns from an action to the record. Loads it again if the action's result is unknown. */
  function view() {
    if (settled.note.value) return void start()
    forgetFailure()
    mode.value = 'view'
  }

  async function findAbsences(page = 1, allowsPrefill = true) {
    isPrefilled &&= allowsPrefill
    hasNoAbsence.value = false
    const { code, lessonId, prefill } = target
    const given = isPrefilled && prefill ? prefill : undefined
    const narrowed = given && { member_id: given.memberId ?? given.member_id, date: given.date }
    await ask(
      'absences',
      isSearching,
      (signal) => api.absences(code, lessonId, { page, q: search.value, ...narrowed }, signal),
      ({ results, count }) => {
        absences.value = results
        absencePage.value = page
        absenceCount.value = count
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

  function takeFailure(_text: string, kind: string) {
    hasConflict.value = kind === 'conflict'
    if (kind === 'uncertain' || kind === 'conflict') outdated()
  }
}
