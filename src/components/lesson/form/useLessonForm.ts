/*
 * Holds the state behind the lesson form: the editable input, a copy from before any edit, and the
 * choices for tags, instructors and target lessons. One load brings the sign-up options together
 * with the record of an existing lesson, which then fills both copies; the centre's tags load on
 * their own. Each list of choices combines what is offered with what the lesson already holds, so
 * that a stored value keeps a label. Field errors stay empty until the save code sets
 * `hasTriedToSave`.
 */
import { computed, reactive, ref, watch } from 'vue'
import { lessonApplications } from '@/api/lessonApplications'
import { readLesson, type Lesson, type LessonKey } from '@/api/lessons'
import { isFormerEmployee } from '@/api/staff'
import { listTags } from '@/api/tags'
import { useLoad } from '@/composables/useLoad'
import { useNotifications } from '@/core/overlay/notifications'
import { useLessonOperationSettings } from '../useLessonOperationSettings'
import { blankLesson, isCapacity, lessonFieldErrors, lessonValues } from './lessonForm'

interface Choice {
  value: string
  label: string
}
/** Adds the lesson's own values to the choices: an account with limited rights isn't offered all of them. */
const withUnseen = (offered: Choice[], own: Choice[]) => [
  ...offered,
  ...own.filter(({ value }) => offered.every((one) => one.value !== value)),
]

/**
 * The returned object is reactive, so its refs read as plain values: `editor.ready`, without
 * `.value`.
 */
export type LessonEditor = ReturnType<typeof useLessonForm>

const TAGS_FAILED = '수업 태그를 불러오지 못했습니다.'

/** Loads the input and the choices of the lesson form. */
export function useLessonForm(center: string, id?: LessonKey) {
  const notifications = useNotifications()
  const form = reactive(blankLesson())
  /** The form's input before any edit. */
  const filled = ref(blankLesson())
  const hasTriedToSave = ref(false)
  const errors = computed<Partial<Record<string, string>>>(() =>
    hasTriedToSave.value ? lessonFieldErrors(form) : {},
  )

  const start = useLoad({
    key: id ?? 'new',
    read: readStart,
    failure: '수업 정보를 불러오지 못했습니다.',
    showsServerReason: true,
  })
  const lesson = computed(() => start.data.value?.lesson)
  const options = computed(() => start.data.value?.options ?? {})
  const ready = computed(() => !!start.data.value)
  // Runs synchronously, so that the form is already filled when other code sees `ready` turn true.
  // With the default timing, that code could still meet the blank input.
  watch(lesson, (record) => record && fill(record), { flush: 'sync' })

  const centerTags = useLoad({
    key: center,
    read: (code, signal) => listTags(code, 'lesson', signal),
    failure: TAGS_FAILED,
  })
  watch(centerTags.error, (text) => text && notifications.error(TAGS_FAILED))
  /** Includes the lesson's tags that the centre has deleted: they stay until someone removes them. */
  const tags = computed(() => {
    const known = centerTags.data.value ?? []
    const missing = (lesson.value?.tags ?? []).filter((tag) =>
      known.every(({ id }) => `${id}` !== `${tag.id}`),
    )
    // Until the centre's tags arrive, all the lesson's tags count as missing, so they aren't
    // marked as deleted yet. An unnamed tag 7 reads "7" at first, and "[삭제됨] 태그 7" if the loaded
    // list lacks it.
    return [
      ...known,
      ...missing.map((tag) =>
        centerTags.data.value
          ? { ...tag, name: `[삭제됨] 태그 ${tag.name || tag.id}`, color: '#ccc' }
          : { ...tag, name: tag.name || String(tag.id) },
      ),
    ]
  })
  watch(tags, dropUnknownTags)

  const instructors = computed(() => {
    const own = new Set((lesson.value?.instructors ?? []).map(({ id }) => String(id)))
    const offered = (options.value.instructors ?? [])
      .filter((person) => !isFormerEmployee(person) || own.has(String(person.id)))
      .map((person) => ({
        value: String(person.id),
        label: isFormerEmployee(person) ? `${person.name} (퇴사)` : person.name,
      }))
    const colleagues = (lesson.value?.instructors ?? []).map((person) => ({
      value: String(person.id),
      label: person.name || '이름을 볼 수 없는 직원',
    }))
    // Offered entries win over the lesson's own with the same ID, which keeps the "(퇴사)" mark on a
    // former employee.
    return withUnseen(offered, colleagues)
  })
  const targets = computed(() => {
    const offered = (options.value.lessons ?? [])
      .filter((one) => String(one.id) !== String(id ?? ''))
      .map((one) => ({ value: String(one.id), label: one.title }))
    const known = (lesson.value?.target_lesson_ids ?? []).map((one) => ({
      value: String(one),
      label: '목록에 없는 수업',
    }))
    return withUnseen(offered, known)
  })

  const operations = useLessonOperationSettings(
    () => center,
    () => id,
  )
  const isOperationOpen = ref(false)
  watch(isOperationOpen, (isOpen) => {
    // Settings load when the section is first opened. Opening it again starts another load only if
    // there is still no state and none is under way.
    if (isOpen && !operations.state.value && !operations.loading.value) void operations.load()
  })
  const hasReservations = computed(() =>
    operations.state.value ? operations.draft.reservationEnabled : !!lesson.value?.reservation_enabled,
  )
  /** Whether the lesson can be saved as a draft: only while members can't see its sign-up. */
  const canSavePrivately = computed(
    () =>
      form.registration_enabled && (!lesson.value?.registration_enabled || lesson.value.state === 'draft'),
  )

  return reactive({
    center,
    id,
    form,
    filled,
    errors,
    hasTriedToSave,
    start,
    lesson,
    options,
    ready,
    centerTags,
    tags,
    instructors,
    targets,
    operations,
    isOperationOpen,
    hasReservations,
    canSavePrivately,
    capacityError,
  })

  function capacityError(capacity: string | number) {
    return hasTriedToSave.value && !isCapacity(capacity) ? '1 이상의 정수로 입력해 주세요.' : undefined
  }

  async function readStart(_key: LessonKey, signal: AbortSignal) {
    const [choices, record] = await Promise.all([
      lessonApplications.options(center, signal),
      id === undefined ? undefined : readLesson(center, id, signal),
    ])
    return { options: choices, lesson: record }
  }

  // Converts the record twice on purpose: with one result, both copies would share nested arrays,
  // and an edit in place would change `filled` too. `Object.assign` keeps the reactive object that
  // has already been handed out.
  function fill(record: Lesson) {
    filled.value = lessonValues(record)
    Object.assign(form, lessonValues(record))
  }

  function dropUnknownTags() {
    // Before both loads are done, `tags` is incomplete, and filtering by it would discard valid
    // selections.
    if (!centerTags.data.value || !ready.value) return
    form.tags = form.tags.filter((key) => tags.value.some((tag) => String(tag.id) === key))
  }
}
