import { computed, reactive, ref } from 'vue'
import type { RouteLocationNamedRaw } from 'vue-router'
import {
  changeLesson,
  createLesson,
  listLessons,
  readLesson,
  type Lesson,
  type LessonBody,
  type LessonKey,
} from '@/api/lessons'
import { lessonErrorMessage } from '@/api/lessonApplications'
import { lessonMakeupsApi } from '@/api/lessonMakeups'
import { createRecordEdits } from '@/composables/recordEdits'
import { useCreateOnce } from '@/composables/useCreateOnce'
import type { useFormLeaveGuard } from '@/composables/useFormLeaveGuard'
import { useSavedRecord } from '@/composables/useSavedRecord'
import { useWrite } from '@/composables/useWrite'
import { useStaffAccess } from '@/core/center/staffAccess'
import { failureKind, isCancelled, isConflict, isInvalid } from '@/core/errors'
import { useAsk } from '@/core/overlay/ask'
import { useNotifications } from '@/core/overlay/notifications'
import { readIfPossible } from '@/core/readIfPossible'
import { answerFields } from '@/core/refusal'
import {
  lessonBody,
  lessonFieldErrors,
  lessonProblem,
  lessonValues,
  newUnlimitedTimes,
  withoutHiddenFields,
  type LessonForm,
} from './lessonForm'
import type { LessonEditor } from './useLessonForm'
import { ClientError } from '@/utils/clientError'
import { copyOf } from '@/utils/copyOf'
import { todayInSeoul } from '@/utils/dates'
import { sameKey } from '@/utils/sameKey'

export type SaveKind = 'save' | 'draft'
/** All fields of a new lesson; of an existing one, only those that the account can see or has edited. */
export type SentBody = Partial<LessonBody>

const FAILED = '수업을 저장하지 못했습니다. 수업 목록에서 반영 여부를 확인해 주세요.'
const NOT_READ = '최신 수업 정보를 불러오지 못해 저장하지 않았습니다. 다시 시도해 주세요.'
/** Labels of the fields in which a colleague's changes must not be overwritten silently. */
const FIELD_LABELS = {
  memo: '메모',
  tags: '태그',
  instructors: '담당자',
  days: '수업 요일',
  dates: '진행 날짜',
  times: '수업 시간',
  targets: '대상 수업',
}
const OLD_MAKEUPS = '이 수업에 잡아 둔 보강은 이전 일정 그대로입니다. 출결 내역의 ‘보강’에서 확인해 주세요.'
const WRONG_OPERATIONS = '수업 운영 설정을 확인해 주세요.'

interface SaveOptions {
  /** Returns the page to open after saving. */
  next: (id: LessonKey, body: SentBody, kind: SaveKind) => RouteLocationNamedRaw
  /** Returns the edit page of a lesson that an earlier request without a response has created. */
  edit: (id: LessonKey) => RouteLocationNamedRaw
  guard: () => Pick<ReturnType<typeof useFormLeaveGuard>, 'canLeave' | 'markSaved'>
}

/** Validates and saves a lesson, keeping the changes that colleagues have made meanwhile. */
export function useLessonSave(editor: LessonEditor, { next, edit, guard }: SaveOptions) {
  const { center, id } = editor
  const notifications = useNotifications()
  const problem = ref('')
  const edits = createRecordEdits<LessonForm>(NOT_READ, FIELD_LABELS)
  const write = useWrite(FAILED, { uncertain: FAILED, tell: (text) => notifications.error(text) })
  const ask = useAsk()
  const access = useStaffAccess(center)
  let lastKind: SaveKind = 'save'

  const saved = useSavedRecord<RouteLocationNamedRaw>({
    markSaved: () => guard().markSaved(),
    page: (to) => ({ replace: false, ...to }),
  })
  const creation = useCreateOnce<ReturnType<typeof attemptOf>, Lesson>({
    // Search only if the account can see all lessons: otherwise the created one may be missing from the list.
    find: async () => (access.scope('lessons') === 'all' ? listLessons(center) : undefined),
    valuesOf(lesson, { hasReservations, operations, publish_registration }) {
      // If the list doesn't tell whether the lesson is a draft, assume that it is as requested.
      const isKnown = lesson.state && lesson.registration_enabled
      const publishes = isKnown ? lesson.state !== 'draft' : publish_registration
      const body = lessonBody(lessonValues(lesson), { center, hasReservations, publishes })
      return { ...attemptOf(body, hasReservations), operations }
    },
    async show({ id: made }, isComplete) {
      if (isComplete || (await guard().canLeave())) await write.run(async () => edit(made), saved.show)
    },
    repeat: () => submit(lastKind),
  })

  return reactive({
    busy: write.busy,
    isSaved: saved.isSaved,
    error: computed(() => problem.value || write.error.value),
    submit,
  })

  async function submit(kind: SaveKind) {
    if (write.busy.value || !editor.ready || editor.operations.loading) return
    if (saved.isSaved.value) return void write.run(saved.again, saved.show)
    if (kind === 'draft' && !editor.canSavePrivately) return
    lastKind = kind
    problem.value = ''
    write.reset()
    editor.hasTriedToSave = true
    const wrongFields = lessonFieldErrors(editor.form)
    if (wrongFields.capacity) editor.isOperationOpen = true
    if (Object.keys(wrongFields).length) return

    let operations: LessonBody['operation_settings']
    await editor.operations.settle()
    try {
      operations = editor.operations.buildPayload()
    } catch (refusal) {
      editor.isOperationOpen = true
      if (!editor.operations.error) problem.value = (refusal as Error).message || WRONG_OPERATIONS
      return
    }
    const wrong = lessonProblem(editor.form, editor.hasReservations)
    if (wrong) {
      if (wrong.inOperation) editor.isOperationOpen = true
      problem.value = wrong.text
      return
    }
    const unlimited = newUnlimitedTimes(editor.form, editor.filled)
    if (unlimited.length && !editor.isOperationOpen) {
      editor.isOperationOpen = true
      problem.value = `새 수업 시간에 정원이 없습니다: ${unlimited.join(', ')}. 정원을 입력하거나, 제한 없이 받으려면 다시 저장해 주세요.`
      return
    }
    const isChanged = Object.keys(operations).length > 0
    const complete = (form: LessonForm) => ({
      ...bodyOf(form, kind),
      ...(isChanged && { operation_settings: operations }),
    })
    await send(kind, async () => {
      const now = copyOf(editor.form)
      if (id === undefined) return complete(now)
      const record = readLesson(center, id)
      const merged = await edits.mergeWhole(record.then(lessonValues), now, editor.filled)
      return withoutHiddenFields(complete(merged), await record, merged)
    })
  }

  /** Asks the user to confirm a schedule change that affects members who have signed up, then sends the same body again. */
  async function confirmSchedule(message: string, body: SentBody, kind: SaveKind) {
    const isAgreed = await ask({
      title: '일정 변경을 적용할까요?',
      message,
      confirmText: '일정 변경 적용',
    })
    if (isAgreed) await send(kind, async () => ({ ...body, confirm_schedule_change: true }))
  }

  async function send(kind: SaveKind, prepare: () => Promise<SentBody>) {
    let body: SentBody | undefined
    await write.run(
      async () => {
        body = await prepare()
        return await (id === undefined ? create(body as LessonBody) : changeLesson(center, id, body)).catch(
          (cause) => takeUp(cause, body!, kind),
        )
      },
      (answer) => {
        if (!answer) return undefined
        notifications.success(successText(body!, kind))
        void tellOldMakeups()
        const key = answer.id ?? id
        return key !== undefined && saved.show(next(key, body!, kind))
      },
    )
    const areUnsure = write.problem.value === 'uncertain' && id !== undefined && body?.operation_settings
    if (areUnsure) await editor.operations.refresh()
  }

  /** Tells the user that coming make-up classes keep their old time. Past ones stay scheduled if nobody recorded them. */
  async function tellOldMakeups() {
    const { filled, form, lesson } = editor
    if (id === undefined || !lesson?.makeup_enabled || hoursOf(filled) === hoursOf(form)) return
    const scheduled = await readIfPossible((signal) =>
      lessonMakeupsApi.list(center, id, { page: 1, q: '', status: 'scheduled' }, signal),
    )
    const areHere = scheduled?.results.some(
      ({ target_lesson_id: target, date }) => sameKey(target, id) && date && date >= todayInSeoul(),
    )
    if (areHere) notifications.info(OLD_MAKEUPS, { timeout: false })
  }

  function create(body: LessonBody) {
    return creation.create(attemptOf(body, editor.hasReservations), () => createLesson(center, body))
  }

  /** Handles an error if the server asks for a confirmation, or if a colleague has changed the settings. Throws all others. */
  async function takeUp(cause: unknown, body: SentBody, kind: SaveKind) {
    const question = answerFields(cause).confirm_schedule_change
    if (isInvalid(cause) && question && !body.confirm_schedule_change) {
      void confirmSchedule([question].flat().join(' '), body, kind)
      return undefined
    }
    if (isConflict(cause) && body.operation_settings) {
      await editor.operations.markConflict(cause)
      editor.isOperationOpen = true
      notifications.error(editor.operations.error)
      return undefined
    }
    if (isCancelled(cause) || failureKind(cause) === 'uncertain') throw cause
    throw new ClientError(await lessonErrorMessage(cause, FAILED))
  }

  function bodyOf(form: LessonForm, kind: SaveKind) {
    const publishes = editor.canSavePrivately && kind === 'save'
    return lessonBody(form, { center, hasReservations: editor.hasReservations, publishes })
  }

  function successText(body: SentBody, kind: SaveKind) {
    if (body.publish_registration) return '수업을 저장했습니다. 신청 기간에 맞춰 접수합니다.'
    if (kind === 'draft') return '수업을 임시 저장했습니다.'
    return id === undefined ? '수업을 등록했습니다.' : '수업을 수정했습니다.'
  }
}

const hoursOf = ({ schedule_mode, days, dates, times }: LessonForm) =>
  JSON.stringify([schedule_mode, days, dates, times.map(({ start, end }) => [start, end])])

/** Converts the values of a new lesson, so that they can be compared with those of a lesson in the list. */
function attemptOf(
  {
    center_code: _center,
    operation_settings: operations,
    slot_end_times: ends,
    slot_capacities: capacities,
    ...body
  }: LessonBody,
  /** Kept with the values: `valuesOf` needs it to convert a lesson of the list in the same way. */
  hasReservations: boolean,
) {
  return {
    ...body,
    hasReservations,
    operations: JSON.stringify(operations) ?? '',
    slot_end_times: JSON.stringify(ends),
    slot_capacities: JSON.stringify(capacities),
  }
}
